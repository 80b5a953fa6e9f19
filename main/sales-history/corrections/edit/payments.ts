import { positive } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { belowReceived, resizeCredit } from '../../../credit/status/resize'
import { salePayments } from '../../../database/schema/sales'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { type Debt, debtOf } from '../debt'

type Payment = RowOf<typeof salePayments> & { kind: string | null }
type Amounts = Pick<Payment, 'amount' | 'received_amount' | 'change_amount' | 'fee_amount' | 'net_amount'>

/** Each payment keeps its share of the total, in whole cents; the last one takes what is left. */
export function sharedPayments(payments: readonly Payment[], before: number, total: number): Amounts[] {
  let left = total
  return payments.map((payment, index) => {
    const share = roundCurrency((total * payment.amount) / Math.max(before, 0.01))
    const amount = index === payments.length - 1 ? left : Math.min(left, share)
    left = roundCurrency(left - amount)
    const isCash = (payment.kind ?? payment.method_code) === 'cash'
    const approved = payment.status === 'approved'
    // The customer gave a note, and it still lies in the drawer.
    const received = !approved ? payment.received_amount : isCash ? Math.max(payment.received_amount, amount) : amount
    const fee = Math.min(
      amount,
      roundCurrency((amount * positive(payment.fee_percent)) / 100 + positive(payment.fee_fixed)),
    )
    return {
      amount,
      received_amount: received,
      change_amount: isCash ? Math.max(0, roundCurrency(received - amount)) : 0,
      fee_amount: fee,
      net_amount: roundCurrency(amount - fee),
    }
  })
}

/** What was paid at once stays; the customer owes the difference, or owes less by it. */
function chargeCredit(payments: readonly Payment[], debt: Debt, change: number): Amounts[] {
  const credit = payments.find(
    ({ kind, method_name }) => kind === 'credit' || /fiado|conv[êe]nio|carnê/i.test(method_name),
  )
  if (!credit) throw new Error('Forma de crediário não encontrada na venda.')
  const charged = {
    amount: roundCurrency(credit.amount + change),
    net_amount: roundCurrency(credit.net_amount + change),
    received_amount: 0,
  }
  if (charged.amount < 0) throw new Error(belowReceived)
  resizeCredit(debt, change)
  updateRow(state.db, salePayments, credit.id, charged)
  return payments.map(payment => (payment === credit ? { ...payment, ...charged } : payment))
}

/** Fits what was paid or is owed for a sale to its new total. */
export function spreadPayments(sale: { id: number; total: number }, total: number): Amounts[] {
  const { db } = state
  const payments = statement<Payment>(
    db,
    `SELECT p.*, m.kind FROM sale_payments p LEFT JOIN payment_methods m ON m.id = p.payment_method_id
     WHERE p.sale_id = ? AND lower(COALESCE(p.status, 'approved')) <> 'cancelled' ORDER BY p.id`,
  ).all(sale.id)
  if (!payments.length) throw new Error('A venda não possui forma de pagamento registrada.')
  const debt = debtOf(sale.id)
  if (debt) return chargeCredit(payments, debt, total - sale.total)
  // What guests paid ahead at their table was another sale's money.
  const ahead = payments.filter(payment => payment.table_partial_id)
  const others = payments.filter(payment => !payment.table_partial_id)
  const paid = roundCurrency(ahead.reduce((sum, { amount }) => sum + amount, 0))
  if (ahead.length && (others.length ? total < paid : total !== paid))
    throw new Error(
      `Esta conta teve ${currency(paid)} pagos antes, na mesa, e o novo total não combina com eles. Cancele a venda e refaça os itens.`,
    )
  const shares = sharedPayments(others, roundCurrency(sale.total - paid), roundCurrency(total - paid))
  for (const [index, share] of shares.entries()) updateRow(db, salePayments, others[index]!.id, share)
  return [...ahead, ...shares]
}
