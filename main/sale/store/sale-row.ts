import { randomUUID } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { CustomerRow } from '../../customers/save'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { businessDate, businessTime, businessTimezone } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { customerColumns } from '../checkout/buyer'
import type { Checkout } from '../checkout/checkout'
import { paidAheadOf } from '../checkout/document'
import type { LineResult } from '../pricing/totals'
import type { SaleLine } from '../sale-line'
import type { PaymentRow } from './payment-rows'
import type { SaleRow } from './store-sale'

const sumOf = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  roundCurrency(rows.reduce((sum, row) => sum + amount(row), 0))

type Costs = Pick<SaleRow, 'product_cost_total' | 'payment_fee_total' | 'tax_total' | 'additional_cost_total'>

/** What a sale leaves after everything that it costs. */
export function netColumns(total: number, costs: Costs): Pick<SaleRow, 'net_revenue' | 'net_profit'> {
  const { payment_fee_total: fees, tax_total: tax, additional_cost_total: extra } = costs
  const revenue = Math.max(0, roundCurrency(total - fees - tax - extra))
  return { net_revenue: revenue, net_profit: roundCurrency(revenue - costs.product_cost_total) }
}

export function resultColumns(
  total: number,
  lines: readonly SaleLine[],
  results: readonly LineResult[],
  payments: readonly { fee_amount: number }[],
) {
  const costs = {
    product_cost_total: sumOf(lines, line => line.cost * line.quantity),
    payment_fee_total: sumOf(payments, payment => payment.fee_amount),
    tax_total: sumOf(results, result => result.tax),
    additional_cost_total: sumOf(results, result => result.extraCosts.total),
  }
  return { ...costs, ...netColumns(total, costs) }
}

export function insertSale(
  number: string,
  checkout: Checkout,
  customer: CustomerRow | null,
  payments: readonly PaymentRow[],
  stamp: string,
): number {
  const { db } = state
  const { payload, operator, requestId, lines, results, surcharge, total, credit, fiscal, document } = checkout
  // A cancelled sale gives its request id free for the one that replaces it.
  if (requestId)
    statement(
      db,
      "UPDATE sales SET request_id = '' WHERE request_id = ? AND COALESCE(request_id, '') <> '' AND +status = 'cancelled'",
    ).run(requestId)

  const codes = payments.map(payment => payment.method_code)
  const { settlement } = fiscal
  return insertRow(db, sales, {
    number,
    customer_id: customer?.id ?? null,
    vendor_id: checkout.vendorId,
    cash_session_id: checkout.session.id,
    subtotal: checkout.gross,
    gross_total: checkout.gross,
    discount: checkout.discount,
    surcharge_percent: surcharge.percent,
    surcharge_amount: surcharge.amount,
    surcharge_mode: surcharge.mode,
    surcharge_value: surcharge.value,
    surcharge_category: surcharge.category,
    surcharge_label: surcharge.label,
    total,
    ...resultColumns(total, lines, results, payments),
    payment_method: codes.length > 1 ? 'mixed' : (codes[0] ?? 'cash'),
    payment_status: credit ? 'pending' : 'approved',
    status: credit ? 'credit_receivable' : 'completed',
    sale_type: credit ? 'credit_origin' : 'sale',
    sale_origin: credit ? 'credit_sale' : 'windows',
    external_payment_id: payments.find(payment => payment.external_payment_id)?.external_payment_id ?? null,
    sync_uuid: randomUUID(),
    created_at: stamp,
    updated_at: stamp,
    business_date: businessDate(stamp),
    business_time: businessTime(stamp),
    business_timezone: businessTimezone(),
    operator_id: operator.id,
    operator_name: operator.name,
    operator_username: operator.username,
    operator_role: operator.role,
    ...customerColumns(payload, customer, !!credit && !fiscal.required),
    sale_channel: textOf(payload.saleChannel) || 'pos',
    fulfillment_type: textOf(payload.fulfillmentType) || 'in_store',
    request_id: requestId,
    receipt_print_requested: printRequested(payload) ? 1 : 0,
    fiscal_requested: fiscal.required ? 1 : 0,
    requested_document_type: fiscal.documentType,
    requested_fiscal_environment: fiscal.required ? 'production' : '',
    fiscal_payment_policy: settlement?.policy ?? '',
    fiscal_payment_document_type: settlement?.documentType ?? '',
    fiscal_payment_environment: settlement?.environment ?? '',
    fiscal_payment_state: settlement ? 'waiting_payment' : '',
    table_partial_paid_total: paidAheadOf(document),
    ...document?.columns,
  })
}

export const printRequested = (payload: { printAfterSale?: boolean }): boolean =>
  payload.printAfterSale ?? getSetting('print_after_sale') !== '0'
