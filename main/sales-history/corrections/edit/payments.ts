/*
 * Brings a sale's stored payments into line with a new total and reports what money has to change
 * hands. A sale with a live debt puts the whole difference on its credit payment, while any other
 * sale spreads the new total over the payments that may still change. Both paths run inside the
 * cash settlement, with the money received outside the till read before and after it.
 */
import { roundCurrency } from '../../../../common/money'
import {
  changeablePayments,
  obstacleToTotal,
  type PaidAmounts,
  sharedPayments,
} from '../../../../common/selling/edited-payments'
import type { MoneyOutside, ToGiveBack } from '../../../../common/selling/money-back'
import { settlingCash } from '../../../cash/sale-cash'
import { belowReceived, resizeCredit } from '../../../credit/status/resize'
import { salePayments } from '../../../database/schema/sales'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { receivedOutside } from '../../../payments/received-outside'
import { isSecondPayment } from '../../../sale/store/second-payment'
import { type Debt, debtOf } from '../debt'

type Payment = RowOf<typeof salePayments> & { kind: string | null }

/** What was paid at once stays; the customer owes the difference, or owes less by it. */
function chargeCredit(payments: readonly Payment[], debt: Debt, change: number): PaidAmounts[] {
  // The method may be gone, which leaves kind null, so the stored name of the payment also
  // identifies credit.
  const credit = payments.find(
    ({ kind, method_name }) => kind === 'credit' || /fiado|conv[êe]nio|carnê/i.test(method_name),
  )
  if (!credit) throw new Error('Forma de crediário não encontrada na venda.')
  const charged = {
    amount: roundCurrency(credit.amount + change),
    net_amount: roundCurrency(credit.net_amount + change),
    received_amount: 0,
  }
  // With 20 owed and 10 paid at once, a new total of 9 is a change of -21 and would leave -1 on
  // credit. The check comes before the debt and the payment row are written.
  if (charged.amount < 0) throw new Error(belowReceived)
  resizeCredit(debt, change)
  updateRow(state.db, salePayments, credit.id, charged)
  return payments.map(payment => (payment === credit ? { ...payment, ...charged } : payment))
}

type Approved = { approver?: { id: number; name: string }; stamp?: string }

/** Fits what was paid or is owed for a sale to its new total, and says what somebody has to hand over or ask for. */
export function settlePayments(
  sale: { id: number; total: number },
  total: number,
  by: Approved = {},
): ToGiveBack & { payments: PaidAmounts[] } {
  // Has to be read before the payments are rewritten, since the difference to the second reading
  // is the answer.
  const before = receivedOutside(sale.id)
  const settling = { ...by, why: 'corrected', atTill: true } as const
  const { done: payments, cash } = settlingCash([sale.id], settling, () => spreadPayments(sale, total))
  return { payments, cash, received: less(before, receivedOutside(sale.id)) }
}

/** By name, what is less than before; below 0 what is more. */
function less(before: readonly MoneyOutside[], now: readonly MoneyOutside[]): MoneyOutside[] {
  const sums = new Map(before.map(({ name, amount }) => [name, amount]))
  // A name that had 100 and now has 60 leaves 40 to give back; a name that is new now starts from
  // 0 and ends negative.
  for (const { name, amount } of now) sums.set(name, roundCurrency((sums.get(name) ?? 0) - amount))
  return [...sums].map(([name, amount]) => ({ name, amount })).filter(({ amount }) => amount)
}

/** Of a table's bill that was paid twice, what guests paid ahead belongs to the other sale. */
const paidElsewhere = ({ id, total }: { id: number; total: number }, payments: readonly Payment[]): number =>
  isSecondPayment(id) ? Math.max(0, roundCurrency(payments.reduce((left, { amount }) => left - amount, total))) : 0

function spreadPayments(sale: { id: number; total: number }, total: number): PaidAmounts[] {
  const { db } = state
  // A payment without a status counts as approved, and one whose method no longer exists still
  // comes back, with a null kind.
  const payments = statement<Payment>(
    db,
    `SELECT p.*, m.kind FROM sale_payments p LEFT JOIN payment_methods m ON m.id = p.payment_method_id
     WHERE p.sale_id = ? AND lower(COALESCE(p.status, 'approved')) <> 'cancelled' ORDER BY p.id`,
  ).all(sale.id)
  if (!payments.length) throw new Error('A venda não possui forma de pagamento registrada.')
  const debt = debtOf(sale.id)
  // Credit takes the difference between the totals, not the new total, and skips the spreading
  // below.
  if (debt) return chargeCredit(payments, debt, total - sale.total)
  const ahead = paidElsewhere(sale, payments)
  const left = roundCurrency(total - ahead)
  const obstacle = obstacleToTotal(payments, left)
  if (obstacle) throw new Error(obstacle)
  if (left < 0) throw new Error(belowReceived)
  const { kept, changeable, paid } = changeablePayments(payments)
  // What is kept comes off both the old and the new total. With 30 kept, a sale going from 100 to
  // 150 scales the other payments from 70 to 120.
  const shares = sharedPayments(changeable, roundCurrency(sale.total - ahead - paid), roundCurrency(left - paid))
  for (const [index, share] of shares.entries()) updateRow(db, salePayments, changeable[index]!.id, share)
  return [...kept, ...shares]
}
