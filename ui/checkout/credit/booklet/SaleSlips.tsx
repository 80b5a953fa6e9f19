import { textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import type { SlipAction } from '../../../../main/credit/slips/types'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { formatIsoDate } from '../../../shell/tables/dates'
import { useRun } from '../../../shell/use-run'
import { closeBooklet, type SaleBooklet } from './booklet'

type Slip = ResultOf<'credit:boleto:list'>[number]

const actions: readonly [SlipAction, string][] = [
  ['open', 'Ver boleto'],
  ['save', 'Salvar PDF'],
  ['print', 'Imprimir'],
  ['whatsapp', 'WhatsApp'],
]

/** The bank slips of a sale that has just been stored, each as its bank wrote it. */
export function SaleSlips({ booklet: { creditSaleId, customerName, generationError } }: { booklet: SaleBooklet }) {
  const slips = useRequest('credit:boleto:list', { creditSaleId })
  const { busy, run } = useRun()
  const hand = (slip: Slip, action: SlipAction) =>
    run(`${slip.id} ${action}`, async () => {
      const answer = await rendererApi.invoke('credit:boleto:document', {
        creditSaleId,
        installmentId: slip.id,
        action,
      })
      if (answer.ok && answer.hint) notify(answer.hint)
    })

  return (
    <Modal
      title="Boletos da venda"
      extraWide
      topLayer
      onClose={closeBooklet}
      footer={
        <Button look="primary" onClick={closeBooklet}>
          Concluir
        </Button>
      }
    >
      <Head
        above="VENDA CONCLUÍDA"
        title={customerName}
        below="O valor fica em Contas a receber até a confirmação do pagamento."
      />
      <Notice type="warning">
        {generationError && `A venda já está salva; não repita a venda. ${generationError}`}
      </Notice>
      {slips.error && <RequestFailed error={slips.error} onRetry={slips.reload} />}
      <ul className="bill sale-slips">
        {/* The latest comes first in the answer. */}
        {slips.data?.toReversed().map(slip => (
          <li key={slip.id}>
            <span className="two">
              Parcela {slip.installment_number}/{slip.installments}
              <small className="quiet">{formatIsoDate(slip.due_date)}</small>
            </span>
            {isReady(slip) ? (
              actions.map(([action, label]) => (
                <Button
                  key={action}
                  busy={busy === `${slip.id} ${action}`}
                  disabled={!!busy}
                  onClick={() => hand(slip, action)}
                >
                  {label}
                </Button>
              ))
            ) : (
              <Tag type="warning">
                {slip.booklet_payment_status === 'scheduled' ? 'Emissão programada' : 'Emissão pendente'}
              </Tag>
            )}
            <b>{currency(slip.amount)}</b>
          </li>
        ))}
      </ul>
    </Modal>
  )
}

const isReady = (slip: Slip): boolean =>
  textOf(slip.booklet_payment_id) !== '' && textOf(slip.booklet_payment_url) !== ''
