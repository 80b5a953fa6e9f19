/*
 * Carries a correction made to a sale over to the delivery order behind it. A payment correction
 * rewrites only the method and the money received and given back; any other also replaces totals,
 * snapshot and lines. The payment fields come from the sale's stored payments, so those must be
 * written before this runs.
 */
import { storedRecord } from '../../../../common/json'
import { toCents } from '../../../../common/money'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { Correction } from '../../../../main/sale/parts'
import { snapshotOf } from '../checkout/snapshot'
import { orderLineOf } from '../checkout/write'
import { writeLines } from '../orders/lines'
import { paidBy } from '../orders/methods'
import { writeOrder } from '../orders/write'
import type { DeliveryCustomer, DeliveryOrderRow } from '../records'

/** The sale's receipt is its order's ticket: it shows what was corrected. Part of the correction's transaction. */
export function rewriteOrder(order: DeliveryOrderRow, correction: Correction): void {
  const { stamp } = correction
  if (correction.what === 'payment') return void writeOrder(methodOf(order), order, stamp)
  const { lines, surchargeAmount: fee, discount, total } = correction
  const subtotal = lines.reduce((sum, line) => sum + line.base_line_gross, 0)
  const priced = { lines, subtotal, fee, discount, total }
  const customer = storedRecord<DeliveryCustomer>(order.customer_json) as DeliveryCustomer
  // The snapshot changes along with the cents because `agreedItems` prefers its items to the
  // order's lines.
  writeOrder(
    {
      ...methodOf(order),
      subtotal_cents: toCents(subtotal),
      fee_cents: toCents(fee),
      discount_cents: toCents(discount),
      total_cents: toCents(total),
      checkout_json: JSON.stringify(snapshotOf(priced, customer, storedRecord(order.checkout_json))),
    },
    order,
    stamp,
  )
  writeLines(order.id, lines.map(orderLineOf))
}

/**
 * Amounts are in currency units here; `methodOf` turns them into cents.
 */
type Paid = { code: string; name: string; amount: number; received: number; change: number }

/** How the sale is paid now, as its payments say. */
function methodOf({ sale_id }: DeliveryOrderRow): Partial<DeliveryOrderRow> {
  // A payment without a status counts as valid, since COALESCE makes it differ from 'cancelled'.
  const payments = statement<Paid>(
    state.db,
    `SELECT method_code AS code, method_name AS name, amount, received_amount AS received, change_amount AS change
     FROM sale_payments WHERE sale_id = ? AND COALESCE(status, '') <> 'cancelled' ORDER BY id`,
  ).all(sale_id)
  // Spread into the update, the empty object leaves the order's method and amounts as they were.
  if (!payments.length) return {}
  // Each amount is rounded to cents before adding, so 0.1 and 0.2 give exactly 30.
  const sum = (amount: (payment: Paid) => number) =>
    payments.reduce((all, payment) => all + toCents(amount(payment)), 0)
  const { code, name } = paidBy(payments)
  return {
    method_code: code,
    method_name: name,
    received_cents: sum(({ received }) => received),
    change_cents: sum(({ change }) => change),
  }
}
