import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { currency } from '../../../../common/money'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Line } from '../../../shell/kit/figures/Line'
import { useNow } from '../../../shell/use-now'
import { formatQuantity3 } from '../../../shell/words/formats'

const minutes = (seconds: unknown): number => Math.ceil(numberOf(seconds) / 60)

/** What a courier of iFood costs for this order: an offer that holds for some minutes. */
export function HiredCourierDialog({
  quote,
  busy,
  mayHire,
  onClose,
  onAsk,
  onHire,
}: {
  quote: Fields
  mayHire: boolean
  /** The name of what runs. */
  busy: string
  onClose(): void
  onAsk(): void
  onHire(quoteId: unknown): void
}) {
  const holds = Date.parse(textOf(quote.expirationAt)) > useNow(1000)
  const price = currency(numberOf(recordOf(quote.quote).netValue))
  const { min, max } = recordOf(quote.deliveryTime)
  return (
    <Modal
      title="Entrega do pedido"
      wide
      onClose={busy ? () => {} : onClose}
      footer={
        <>
          <Button disabled={!!busy} busy={busy === 'courier' && 'Consultando…'} onClick={onAsk}>
            Consultar entregador e valor
          </Button>
          <Button
            look="primary"
            disabled={!holds || !!busy || !mayHire}
            busy={busy === 'request_driver'}
            small={mayHire ? undefined : 'Somente o administrador'}
            onClick={event => event.detail < 2 && onHire(quote.id)}
          >
            Confirmar contratação por {price}
          </Button>
        </>
      }
    >
      <dl className="bill">
        <Line name="Entrega iFood" strong>
          {price}
        </Line>
        <Line name="Distância">{formatQuantity3(numberOf(quote.distance) / 1000)} km</Line>
        <Line name="Estimativa">
          {minutes(min)}–{minutes(max)} minutos
        </Line>
      </dl>
      <small className="quiet">
        {holds
          ? 'Ao confirmar, a loja contrata a entrega pelo valor da cotação, conforme as condições do iFood.'
          : 'A cotação venceu. Consulte de novo.'}
      </small>
    </Modal>
  )
}
