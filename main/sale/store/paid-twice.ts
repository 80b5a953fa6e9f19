import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import type { Checkout } from '../checkout/checkout'
import { paidTwice as action, isPaidBesides, type OtherPayment, otherPaymentOf, secondPayments } from './second-payment'
import type { SaleRow } from './store-sale'

const title = 'Dinheiro a devolver'
const noticeOf = (saleId: number) => ({ id: `paid-twice-${saleId}`, title, route: `/vendas?sale=${saleId}` })

type About = Pick<Checkout, 'documentLost' | 'calledOff'> & OtherPayment

/**
 * What a sale has charged was paid by somebody else, too, or was called off, and a customer's money has to go back.
 * `documentLost`: nothing of it was left for this sale. Answers what the till says in the place of its success, in two lines
 * at most.
 */
export function tellPaidTwice(
  { id, number }: Pick<SaleRow, 'id' | 'number'>,
  paid: string,
  about: About | Checkout = { documentLost: true },
): string {
  const { documentLost, calledOff } = about
  const received = calledOff ? 'recebeu o pagamento' : 'também recebeu'
  const body = documentLost ? `${paid} A venda ${number} ${received}: cancele-a e devolva o dinheiro.` : paid
  quietly('Aviso de pagamento em dobro', () => {
    const { document, heldBy } = 'payload' in about ? otherPaymentOf(about) : about
    audit(state.currentOperator?.id, action, { saleId: id, saleNumber: number, body, document, heldBy })
    emitPdvNotification({ ...noticeOf(id), body, type: 'error' })
  })
  if (!documentLost) return paid
  return `${calledOff ? paid : 'Já estava pago.'} Cancele a venda ${number} e devolva o dinheiro.`
}

const monthMs = 30 * 86_400_000

type Told = SaleRow & { details: string; told_at: string }

/** The same for whoever was not there when it was told, until one of the two payments is taken back. */
export function paidTwiceNotices(): ImportantNotice[] {
  const told = statement<Told>(
    state.db,
    `SELECT sales.*, details, audit_logs.created_at AS told_at FROM audit_logs JOIN sales ON sales.id = details ->> 'saleId'
     WHERE action = '${action}' AND audit_logs.created_at >= ? AND sales.status NOT IN ('cancelled', 'refunded')
     ORDER BY audit_logs.id DESC LIMIT 20`,
  ).all(new Date(Date.now() - monthMs).toISOString())
  const payments = told.length ? secondPayments() : []
  return told.flatMap(({ details, told_at, ...sale }) => {
    const { body, ...other } = storedRecord<OtherPayment & { body?: unknown }>(details)
    if (!isPaidBesides(other, sale, payments)) return []
    return {
      ...{ ...noticeOf(sale.id), message: textOf(body), createdAt: told_at },
      ...{ category: 'failure', type: 'error', read: false },
    }
  })
}
