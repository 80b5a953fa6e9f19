import { randomUUID } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import type { OperatorView } from '../../../common/people/operator'
import { calculatePaymentMethodFee } from '../../../common/pricing/method-fees'
import type { ToGiveBack } from '../../../common/selling/money-back'
import { recountClosed } from '../../cash/recount'
import { settlingCash } from '../../cash/sale-cash'
import { salePayments, sales } from '../../database/schema/sales'
import { tablePartialPayments } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { businessDate, businessTime, businessTimezone } from '../../frame/clock'
import { state } from '../../frame/state'
import type { PaymentMethod } from '../../payments/methods'
import { receivedOutside } from '../../payments/received-outside'
import { feeColumns } from '../../sale/store/payment-rows'
import { netColumns } from '../../sale/store/sale-row'
import type { SaleRow } from '../../sale/store/store-sale'
import type { TablePartial } from '../types'

/*
 * Money that a guest pays ahead is a sale of its own, without goods: so it lies in the drawer of whoever received it, from
 * that moment on. The table's final sale repeats it among its payments, marked, for the drawer to count it once.
 */

export type Received = Pick<TablePartial, 'amount' | 'received_amount' | 'change_amount' | 'payer_name'> & {
  tableId: number
  sessionId: number
  method: PaymentMethod
  provider: string
  externalId: string
  operator: OperatorView
}

const payerOr = (name: string | null) => name || 'Pagamento parcial da mesa'

/** What the amount brings in, in the columns of a sale. */
function moneyColumns(amount: number, fee: number) {
  const costs = { payment_fee_total: fee, product_cost_total: 0, tax_total: 0, additional_cost_total: 0 }
  return { subtotal: amount, total: amount, gross_total: amount, ...costs, ...netColumns(amount, costs) }
}

export function storePartialSale(received: Received, stamp: string): number {
  const { db } = state
  const { tableId, method, amount, received_amount, change_amount, payer_name, provider, externalId, operator } =
    received
  const fee = calculatePaymentMethodFee(method, amount)
  const saleId = insertRow(db, sales, {
    ...{ number: freeNumber(tableId, Date.parse(stamp)), cash_session_id: received.sessionId, table_id: tableId },
    ...{ status: 'table_partial', sale_type: 'table_partial', fulfillment_type: 'table' },
    ...moneyColumns(amount, fee.feeAmount),
    ...{ payment_method: method.code, external_payment_id: externalId || null, sync_uuid: randomUUID() },
    ...{ created_at: stamp, updated_at: stamp, business_date: businessDate(stamp), business_time: businessTime(stamp) },
    ...{ business_timezone: businessTimezone(), customer_name: payerOr(payer_name) },
    ...{ operator_id: operator.id, operator_name: operator.name },
    ...{ operator_username: operator.username, operator_role: operator.role },
  })
  insertRow(db, salePayments, {
    ...{ sale_id: saleId, payment_method_id: method.id, method_code: method.code, method_name: method.name },
    ...{ amount, received_amount, change_amount, ...feeColumns(fee), provider, external_payment_id: externalId },
    ...{ created_at: stamp, payer_name },
  })
  return saleId
}

function freeNumber(tableId: number, from: number): string {
  const taken = statement(state.db, 'SELECT 1 FROM sales WHERE number = ?')
  let at = from
  while (taken.get(`MPARC-${tableId}-${at}`)) at++
  return `MPARC-${tableId}-${at}`
}

/** Another amount was received than was written down. A part that is no longer open stays as it is. */
export function correctPartialSale(
  saleId: number | null,
  { amount, payer_name, method }: Pick<Received, 'amount' | 'payer_name'> & { method: PaymentMethod | undefined },
  stamp: string,
): void {
  const fee = calculatePaymentMethodFee(method ?? { fee_mode: 'none' }, amount)
  const columns = (row: object) => Object.keys(row).map(column => `${column} = @${column}`)
  const sale = { ...moneyColumns(amount, fee.feeAmount), customer_name: payerOr(payer_name), updated_at: stamp }
  const { changes } = statement(
    state.db,
    `UPDATE sales SET ${columns(sale)}, synced_at = NULL WHERE id = @saleId AND status = 'table_partial'`,
  ).run({ ...sale, saleId })
  if (!changes) return
  const payment = {
    amount,
    received_amount: amount,
    change_amount: 0,
    ...feeColumns(fee),
    payer_name,
    status: 'approved',
  }
  statement(state.db, `UPDATE sale_payments SET ${columns(payment)} WHERE sale_id = @saleId`).run({
    ...payment,
    saleId,
  })
  if (saleId) recountClosed([saleId])
}

/** A part counts for the table no more. Its money stays in the drawer. */
export function endPartial(partial: TablePartial, why: string, stamp: string): void {
  const notes = [textOf(partial.notes), why].filter(Boolean).join(' • ').slice(0, 400)
  updateRow(state.db, tablePartialPayments, partial.id, { status: 'cancelled', notes, updated_at: stamp })
}

/** The same, and the money has left the drawer. */
export function cancelPartial(partial: TablePartial, why: string, stamp: string): void {
  endPartial(partial, why, stamp)
  cancelPartialSale(partial.partial_sale_id, stamp)
}

/**
 * A bill was paid twice, and the sale that had these parts is taken back: they pay the other one, as far as it lacks money.
 * Answers which ones do.
 */
export function movePartials(
  partials: readonly TablePartial[],
  from: SaleRow,
  to: SaleRow,
  stamp: string,
): TablePartial[] {
  const { db } = state
  const paid = statement<number>(db, 'SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = ?')
  let lacks = toCents(to.total) - toCents(paid.pluck().get(to.id)!)
  const moved = partials.filter(({ amount }) => {
    const fits = toCents(amount) <= lacks
    if (fits) lacks -= toCents(amount)
    return fits
  })
  for (const { id } of moved) {
    updateRow(db, tablePartialPayments, id, { final_sale_id: to.id, updated_at: stamp })
    statement(db, 'UPDATE sale_payments SET sale_id = ? WHERE sale_id = ? AND table_partial_id = ?').run(
      to.id,
      from.id,
      id,
    )
  }
  const changed = { synced_at: null, updated_at: stamp }
  updateRow(db, sales, to.id, { table_id: from.table_id, fulfillment_type: 'table', ...changed })
  // The card terminal may keep the money of the first one, which then stands without them.
  for (const sale of moved.length ? [from, to] : [])
    updateRow(db, sales, sale.id, { ...paymentColumns(sale), ...changed })
  return moved
}

/** What a sale's payments say of it. */
function paymentColumns(sale: SaleRow) {
  const { ahead, fees, ways, way } = statement<{ ahead: number; fees: number; ways: number; way: string | null }>(
    state.db,
    `SELECT TOTAL(amount) FILTER (WHERE table_partial_id IS NOT NULL) AS ahead, TOTAL(fee_amount) AS fees,
       count(*) AS ways, min(method_code) AS way FROM sale_payments WHERE sale_id = ?`,
  ).get(sale.id)!
  const payment_fee_total = roundCurrency(fees)
  return {
    table_partial_paid_total: roundCurrency(ahead),
    payment_method: ways > 1 ? 'mixed' : (way ?? sale.payment_method),
    payment_fee_total,
    ...netColumns(sale.total, { ...sale, payment_fee_total }),
  }
}

/** All that guests get back who had paid these parts: the card terminal has been asked already. */
export function givingPartsBack(
  partials: readonly TablePartial[],
  { approver, stamp }: { approver: { id: number; name: string }; stamp: string },
  cancel: () => void,
): ToGiveBack {
  const saleIds = partials.flatMap(({ partial_sale_id }) => partial_sale_id ?? [])
  // A former Host's drawer has it: here the part alone tells of it.
  const elsewhere = partials.filter(({ partial_sale_id }) => !partial_sale_id)
  const received = [
    ...saleIds.flatMap(receivedOutside),
    ...elsewhere.map(({ method_name, amount }) => ({ name: method_name || 'Dinheiro', amount })),
  ]
  const { cash } = settlingCash(saleIds, { why: 'cancelled', atTill: true, approver, stamp }, cancel)
  return { received, cash }
}

/** The money went back, or never came. */
export function cancelPartialSale(saleId: number | null, stamp: string): void {
  const { changes } = statement(
    state.db,
    `UPDATE sales SET status = 'cancelled', payment_status = 'cancelled', cancelled_at = @stamp, synced_at = NULL,
       updated_at = @stamp WHERE id = @saleId AND status = 'table_partial'`,
  ).run({ saleId, stamp })
  if (changes) statement(state.db, "UPDATE sale_payments SET status = 'cancelled' WHERE sale_id = ?").run(saleId)
}
