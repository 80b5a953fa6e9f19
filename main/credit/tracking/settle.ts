/*
 * Turns a provider's answer about one installment into a stored payment.
 * settleCreditBookletPayment reads the installment, then skips, refuses or books: a settled or
 * already booked payment is skipped, a mismatch is told and thrown, and the rest goes to store.
 * All booking runs in one transaction, and messages go out only after it has returned. The
 * provider's payment id links the steps: it yields the receipt number, which is both what the
 * search for duplicates looks for and what the new row carries.
 */
import { dayText, parseDateOnly } from '../../../common/dates'
import { type Fields, textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { scheduleOperationalSync } from '../../changes/schedule'
import { creditPayments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { push } from '../../frame/push'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import { scheduleCreditPaymentMessage } from '../../whatsapp/credit-payment'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'
import { payInstallment } from '../installment'
import { creditSaleOpenBalance, openBalance } from '../open-balance'
import { recalculateCreditSaleState } from '../recalculate'
import { createCreditReceiptSale } from '../receipt-sale'
import { addAccountNote } from '../receive/carry'
import { standing } from '../receive/details'
import { chargeId, isPaidStatus, statusOf } from './charge-status'
import { tellRefusedPayment } from './refused'
import type { SettledPage, Settlement } from './types'

/**
 * The installment's row as read before anything is booked, with the names that messages need. The
 * sale is joined loosely, so its number may be null.
 */
export type DuePage = BookletInstallment & {
  customer_id: number
  sale_id: number
  customer_name: string
  sale_number: string | null
}

/**
 * Books what a customer paid at the provider: as a receipt of its own, once, and only for exactly what is owed or was when
 * it was asked for. Money that cannot be booked is told, because the customer believes to have paid.
 */
export function settleCreditBookletPayment(installmentId: number, answer: Fields): Settlement {
  // Paid or cancelled installments, unknown ids and installments of a cancelled debt all give no
  // row here, and so all end as 'already_settled'.
  const due = statement<DuePage>(
    state.db,
    `SELECT i.*, c.customer_id, c.sale_id, customers.name AS customer_name, s.number AS sale_number
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
     WHERE i.id = ? AND i.status IN ('open', 'overdue')`,
  ).get(installmentId)
  if (!due) return { skipped: true, reason: 'already_settled' }
  // An answer that is not yet paid throws instead of returning a skip, so a caller that loops over
  // installments has to catch it for each.
  if (!isPaidStatus(statusOf(answer))) throw new Error('A parcela aguarda confirmação de pagamento do provedor.')
  // The id stored with the installment wins. The answer's own id only fills in where none was
  // stored, and refusalOf later compares the two.
  const paymentId = textOf(due.booklet_payment_id) || chargeId(answer)
  if (!paymentId) return { skipped: true, reason: 'missing_payment_id' }
  // Characters other than letters, digits, underscore and hyphen drop out: "12.3/4" becomes
  // "PIX-1234". Slips get the same prefix.
  const receiptNumber = receiptOf(paymentId)
  // A receipt number counts as known on whichever installment it stands. The second half also
  // finds this charge on this installment under another receipt number, limited by standing().
  const known = statement<{ id: number }>(
    state.db,
    `SELECT id FROM credit_payments WHERE receipt_number = ?
     UNION ALL SELECT id FROM credit_payments WHERE installment_id = ? AND charge_id = ? AND ${standing()}`,
  ).get(receiptNumber, due.id, paymentId)
  if (known) return { skipped: true, reason: 'duplicate', paymentId: known.id }

  const refusal = refusalOf(due, paymentId, answer)
  if (refusal) {
    // Told before the throw, which ends the call. Nothing has been written for the payment at this
    // point.
    tellRefusedPayment(due, refusal)
    throw new Error(refusal)
  }
  const provider = providerOf(due)
  // Cents become currency units here, 4000 to 40. A throw anywhere in store undoes all its
  // database writes, so no installment is left paid without its receipt.
  const settled = state.db.transaction(() =>
    store(due, { paymentId, receiptNumber, provider, amount: centsOf(answer) / 100, ...paidAt(answer) }),
  )()
  tellPaid(due, provider, settled)
  return { ok: true, ...settled }
}

/** The number under which a payment at the provider is booked here. There is one for each. */
const receiptOf = (paymentId: string): string => `PIX-${paymentId.replace(/[^\w-]/g, '')}`.slice(0, 90)

/**
 * With neither field present this is NaN, and with null in both it is 0. refusalOf turns both away
 * before an amount is used.
 */
export const centsOf = (answer: Fields): number => Number(answer.amountCents ?? answer.transactionAmountCents)

/**
 * Gives the sentence to show, or an empty string when the payment may be booked. The amount is
 * tested first, so the comparisons below work on a positive whole number.
 */
function refusalOf(due: DuePage, paymentId: string, answer: Fields): string {
  const cents = centsOf(answer)
  if (!Number.isInteger(cents) || cents <= 0)
    return 'O provedor ainda não confirmou o valor recebido. A parcela permanece pendente.'
  if (chargeId(answer) !== paymentId) return 'O pagamento retornado pelo banco não corresponde à parcela.'
  // A missing currency passes as BRL, and case does not matter.
  if (!['', 'BRL'].includes(textOf(answer.currency).toUpperCase())) return 'A moeda recebida não corresponde à parcela.'
  // References are compared only when both sides have one.
  const [reference, answered] = [due.booklet_external_reference, answer.externalReference].map(textOf)
  if (reference && answered && answered !== reference)
    return 'A referência retornada pelo provedor não corresponde à parcela.'
  const owed = toCents(openBalance(due))
  // Interest for delay came on top since the code was made: the customer paid what it asked for, and owes the rest.
  const paysPart = cents === due.booklet_charge_amount_cents && cents < owed
  return cents === owed || paysPart ? '' : `Pagamento ${paymentId} tem valor diferente da parcela.`
}

/**
 * Any other stored value, an empty one included, gets the fallback name in providerOf.
 */
const providerNames: Record<string, string> = { stone: 'Stone', pagbank: 'PagBank' }
const providerOf = (due: DuePage): string => providerNames[textOf(due.booklet_payment_provider)] ?? 'Mercado Pago'

/**
 * The first filled field counts, with the time of the last update as the last resort. The result
 * holds the shop's day and the instant in UTC.
 */
export function paidAt(answer: Fields): { date: string; moment: string } {
  const text = [answer.dateApproved, answer.approvedAt, answer.paidAt, answer.updatedAt].map(textOf).find(Boolean) ?? ''
  const moment = Date.parse(text)
  // A provider's clock stands in a zone of its own: what is paid late in the evening belongs to the shop's day.
  const isMoment = /T.+(Z|[+-]\d\d:?\d\d)$/i.test(text) && !Number.isNaN(moment)
  const date = isMoment ? businessDate(moment) : parseDateOnly(text) || businessDate()
  // Without a readable instant, noon UTC is used, which is still the same day at UTC-3.
  return { date, moment: Number.isNaN(moment) ? `${date}T12:00:00.000Z` : new Date(moment).toISOString() }
}

type Paid = { paymentId: string; receiptNumber: string; provider: string; amount: number; date: string; moment: string }

/**
 * Must run inside the caller's transaction. The debt's state and total are worked out last,
 * because they depend on the payment written before.
 */
function store(due: DuePage, { paymentId, receiptNumber, provider, amount, date, moment }: Paid): SettledPage {
  const { db } = state
  const stamp = now()
  // The base for both balances: with 41.20 open and 40 paid, 1.20 is left.
  const balance = openBalance(due)
  const method = `${due.booklet_payment_kind === 'boleto' ? 'Boleto' : 'Pix'} ${provider}`
  payInstallment(due.id, amount, moment, stamp)
  changeCharge(due, { booklet_paid_at: moment, booklet_payment_status: 'approved' })
  if (due.account_id) {
    statement(db, 'UPDATE accounts SET payment_method = ? WHERE id = ?').run(method, due.account_id)
    addAccountNote(due.account_id, `[BAIXA AUTOMÁTICA] ${provider} ${paymentId}.`)
  }
  // The total of the whole debt is not known yet; it is added to this row after the recalculation.
  const creditPaymentId = insertRow(db, creditPayments, {
    credit_sale_id: due.credit_sale_id,
    installment_id: due.id,
    customer_id: due.customer_id,
    receipt_number: receiptNumber,
    amount,
    payment_date: date,
    payment_method: method,
    note: `Pagamento confirmado automaticamente pela ${provider}: ${paymentId}.`,
    balance_before: balance,
    balance_after: roundCurrency(balance - amount),
    authorized_by_name: `Baixa automática ${provider}`,
    charge_id: paymentId,
    created_at: stamp,
  })
  const posted = createCreditReceiptSale({
    customerId: due.customer_id,
    sourceSaleId: due.sale_id,
    creditSaleId: due.credit_sale_id,
    amount,
    paymentMethod: method,
    paymentDate: date,
    receiptNumber,
    approver: { id: null, name: provider, role: 'system' },
    stamp,
  })
  // Shared by the audit entry and the result, but paymentId differs: the audit gets the provider's
  // id, the result the id of the row stored here.
  const told = {
    receiptNumber,
    installmentId: due.id,
    amount,
    left: roundCurrency(balance - amount),
    paymentDate: date,
    paymentMethod: method,
    creditSaleId: due.credit_sale_id,
    customerId: due.customer_id,
    customerName: due.customer_name,
  }
  audit(null, 'credit.booklet_payment_auto', {
    ...told,
    paymentId,
    provider: due.booklet_payment_provider,
    providerName: provider,
    creditPaymentId,
    saleNumber: due.sale_number,
    postedSaleId: posted?.saleId ?? null,
  })
  const creditState = recalculateCreditSaleState(due.credit_sale_id, due.customer_id, stamp)
  // Read after the recalculation, so that the receipt shows what the whole debt comes to with this
  // payment in it.
  const balanceAfter = creditSaleOpenBalance(due.credit_sale_id)
  updateRow(db, creditPayments, creditPaymentId, { balance_total_after: balanceAfter })
  return {
    ...told,
    paymentId: creditPaymentId,
    postedSaleId: posted?.saleId ?? 0,
    postedSaleNumber: posted?.saleNumber ?? '',
    balanceAfter,
    state: creditState,
  }
}

/** The payment is stored; what fails from here on fails alone. */
function tellPaid(due: DuePage, provider: string, settled: SettledPage): void {
  quietly('WhatsApp da baixa automática', () => scheduleCreditPaymentMessage(settled.paymentId))
  // The sentence about the rest appears only when something is left of the installment.
  quietly('Aviso da baixa automática', () =>
    emitPdvNotification({
      title: due.booklet_payment_kind === 'boleto' ? 'Boleto pago' : 'Parcela de carnê paga',
      body: `${due.customer_name} pagou ${currency(settled.amount)} por ${provider}. A baixa entrou nas vendas de ${dayText(settled.paymentDate)}.${settled.left ? ` Da parcela ainda faltam ${currency(settled.left)}.` : ''}`,
      route: `/fiados?customer=${due.customer_id}`,
      type: 'success',
      category: 'order',
    }),
  )
  push('credit:booklet-paid', settled)
  quietly('Sincronização da baixa automática', () => scheduleOperationalSync('do recebimento automático do carnê'))
}
