import { statement } from '../../database/statements'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import type { Checkout } from '../checkout/checkout'
import {
  isPaidBesides,
  noteSecondPayment,
  type OtherPayment,
  readSecondPayment,
  type SecondPaymentRow,
  standingSecondPayments,
} from './second-payment'
import type { SaleRow } from './store-sale'

/** Of a bill that changed while it was paid, some may be missing, too. */
const title = 'Dinheiro a acertar'
const noticeOf = (saleId: number) => ({ id: `paid-twice-${saleId}`, title, route: `/vendas?sale=${saleId}` })

type Sale = Pick<SaleRow, 'id' | 'number'>
/** `documentLost`: nothing of what the sale has charged was left for it. */
type About = Pick<Checkout, 'documentLost' | 'calledOff'>

function bodyOf({ number }: Sale, paid: string, { documentLost, calledOff }: About): string {
  const received = calledOff ? 'recebeu o pagamento' : 'também recebeu'
  return documentLost ? `${paid} A venda ${number} ${received}: cancele-a e devolva o dinheiro.` : paid
}

/**
 * What a sale has charged was paid by somebody else, too, or was called off, and a customer's money has to go back. Part of
 * the transaction that learns of it; told is it afterwards.
 */
export const notePaidTwice = (sale: Sale, paid: string, about: About & OtherPayment): void =>
  noteSecondPayment(sale, bodyOf(sale, paid, about), about)

/** Answers what the till says in the place of its success, in two lines at most. */
export function tellPaidTwice(sale: Sale, paid: string, about: About): string {
  quietly('Aviso de pagamento em dobro', () =>
    emitPdvNotification({ ...noticeOf(sale.id), body: bodyOf(sale, paid, about), type: 'error' }),
  )
  if (!about.documentLost) return paid
  return `${about.calledOff ? paid : 'Já estava pago.'} Cancele a venda ${sale.number} e devolva o dinheiro.`
}

const monthMs = 30 * 86_400_000

/** The same for whoever was not there when it was told, until one of the two payments is taken back. */
export function paidTwiceNotices(): ImportantNotice[] {
  const told = statement<SecondPaymentRow>(
    state.db,
    `SELECT paid.* FROM second_payments paid JOIN sales ON sales.id = paid.sale_id
     WHERE paid.created_at >= ? AND sales.status NOT IN ('cancelled', 'refunded') ORDER BY paid.id DESC LIMIT 20`,
  ).all(new Date(Date.now() - monthMs).toISOString())
  const payments = told.length ? standingSecondPayments() : []
  return told.flatMap(row => {
    const { sale, ...other } = readSecondPayment(row)
    if (!isPaidBesides(other, sale, payments)) return []
    return {
      ...{ ...noticeOf(sale.id), message: row.notice, createdAt: row.created_at },
      ...{ category: 'failure', type: 'error', read: false },
    }
  })
}
