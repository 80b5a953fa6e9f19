import { currency } from '../../../common/money'
import { setPos, usePos } from '../../pos/state'
import { Button } from '../../shell/kit/buttons/Button'

/** The charge that is being waited for. */
export function ChargePanel() {
  const charge = usePos(state => state.charge)
  const busy = usePos(state => state.busy)
  if (!charge) return null
  const amount = charge.payments[charge.index]?.amount ?? 0
  return (
    <section className="payment" aria-label="Pagamento em processamento">
      <header>
        <h3>{charge.approved ? 'Recebimento aprovado' : `Aguardando ${currency(amount)}`}</h3>
      </header>
      {/* TODO(payments): QR code, progress, confirmation by hand and the change of method. */}
      {!charge.approved && !charge.type.startsWith('pix') && (
        <div>
          <Button disabled={busy} onClick={() => setPos({ charge: null })}>
            Cancelar espera
          </Button>
        </div>
      )}
    </section>
  )
}
