import { idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import type { Checkout } from '../checkout/checkout'
import type { SaleRow } from './store-sale'

const action = 'sale.paid_twice'
const title = 'Dinheiro a devolver'
const noticeOf = (saleId: number) => ({ id: `paid-twice-${saleId}`, title, route: `/vendas?sale=${saleId}` })

/**
 * What a sale has charged was paid by somebody else, too, or was called off, and a customer's money has to go back.
 * `documentLost`: nothing of it was left for this sale. Answers what the till says in the place of its success, in two lines
 * at most.
 */
export function tellPaidTwice(
  { id, number }: Pick<SaleRow, 'id' | 'number'>,
  paid: string,
  { documentLost, calledOff }: Pick<Checkout, 'documentLost' | 'calledOff'> = { documentLost: true },
): string {
  const received = calledOff ? 'recebeu o pagamento' : 'também recebeu'
  const body = documentLost ? `${paid} A venda ${number} ${received}: cancele-a e devolva o dinheiro.` : paid
  quietly('Aviso de pagamento em dobro', () => {
    audit(state.currentOperator?.id, action, { saleId: id, saleNumber: number, body })
    emitPdvNotification({ ...noticeOf(id), body, type: 'error' })
  })
  if (!documentLost) return paid
  return `${calledOff ? paid : 'Já estava pago.'} Cancele a venda ${number} e devolva o dinheiro.`
}

const monthMs = 30 * 86_400_000

/** The same for whoever was not there when it was told, until the sale is taken back. */
export const paidTwiceNotices = (): ImportantNotice[] =>
  statement<{ details: string; created_at: string }>(
    state.db,
    `SELECT details, created_at FROM audit_logs WHERE action = '${action}' AND created_at >= ? AND EXISTS (
       SELECT 1 FROM sales WHERE id = details ->> 'saleId' AND status NOT IN ('cancelled', 'refunded'))
     ORDER BY id DESC LIMIT 20`,
  )
    .all(new Date(Date.now() - monthMs).toISOString())
    .map(({ details, created_at }) => {
      const { saleId, body } = storedRecord(details)
      return {
        ...{ ...noticeOf(idOf(saleId)), message: textOf(body), createdAt: created_at },
        ...{ category: 'failure', type: 'error', read: false },
      }
    })
