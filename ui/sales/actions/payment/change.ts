import { type Fields, textOf } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { isConfirmedOutside } from '../../../../common/selling/confirmed-payment'
import { changeablePayments, confirmedText } from '../../../../common/selling/edited-payments'
import type { ResultOf } from '../../../../main/program/channels'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { saleCreditName } from '../../../shell/words/sale/labels'
import { paymentLabel504 } from './payment-label'

export type Method = ResultOf<'payment-methods:list'>[number]

const lower = (value: unknown) => textOf(value).toLowerCase()

type Owed = Pick<SaleDetailAnswer, 'credit'>

/** A debt that was cancelled is how the sale was paid once. */
const debtOf = ({ credit }: Owed): Fields | null => (credit?.status === 'cancelled' ? null : credit)

/**
 * How a sale may have been paid. Only one that is owed already can be owed in another way: a new debt needs its terms.
 * Credit from returns is taken at the till alone.
 */
export const offeredMethods = (sale: Owed, methods: readonly Method[]): Method[] =>
  methods.filter(
    ({ active, code, kind }) =>
      active && lower(code) !== 'customer_credit' && (debtOf(sale) || lower(kind) !== 'credit'),
  )

/** A provider has confirmed all that was paid: nobody here can say that it came in another way. */
export function confirmedObstacle({ payments }: SaleDetailAnswer): string {
  const shown = payments.filter(({ status }) => lower(status) !== 'cancelled')
  return shown.length && shown.every(isConfirmedOutside) ? `${confirmedText(shown)}. Cancele a venda e refaça.` : ''
}

/** The first that it is not paid by: somebody is here to change it. */
export const likelyMethod = ({ sale }: SaleDetailAnswer, offered: readonly Method[]): Method | undefined =>
  offered.find(({ code }) => lower(code) !== lower(sale.payment_method)) ?? offered[0]

/** What the new method is for: what a provider confirmed, or guests paid ahead at their table, stays as it came in. */
export function amountOf(method: Method, { sale, payments }: SaleDetailAnswer): number {
  const paid = payments.filter(({ status }) => lower(status) === 'approved')
  const stays = lower(method.kind) === 'credit' ? paid : changeablePayments(paid).kept
  return stays.reduce((left, { amount }) => roundCurrency(left - amount), roundCurrency(sale.total))
}

/** How the sale is paid now: in a word, and payment by payment. */
export function currentPayment(details: SaleDetailAnswer): { method: string; parts: string[] } {
  const { sale, payments } = details
  const debt = debtOf(details)
  const shown = payments.filter(({ status }) => lower(status) !== 'cancelled')
  const nameOf = ({ method_code, method_name }: (typeof payments)[number]) =>
    debt && method_code === 'credit_store' ? saleCreditName(debt) : paymentLabel504(method_name || method_code)
  return {
    method: debt ? saleCreditName(debt) : paymentLabel504((sale as Fields).payment_label || sale.payment_method),
    // Each stays on its line.
    parts: shown.map(payment => `${nameOf(payment)}: ${currency(payment.amount)}`.replaceAll(' ', '\u00a0')),
  }
}
