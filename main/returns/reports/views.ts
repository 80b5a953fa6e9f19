import type { Db } from '../../database/connection'
import { define } from '../../database/schema/define'

/*
 * Sales, their lines and payments as they stand after what came back with its money. The stored rows stay as they are:
 * drawer, receipts, notes and cancelling need them. What a sale has given back is looked up sale by sale, so that the
 * question for a day costs that day alone.
 */

/** By table: the view in its place. */
export const reportViews = {
  sales: 'report_sales447',
  sale_items: 'report_sale_items447',
  sale_payments: 'report_sale_payments447',
}

const active = "JOIN product_returns r ON r.id = m.return_id AND r.status = 'active'"
const amounts = `SUM(m.amount_cents) / 100.0 AS returned_total FROM sale_return_financials447 m CROSS ${active}`
const quantities = `SUM(m.quantity) AS returned_quantity FROM sale_return_lines447 m CROSS ${active}`
/** What was received for a debt and went back with its goods. */
const refund = `(SELECT SUM(m.amount_cents - m.debt_cents) / 100.0 AS back FROM sale_return_financials447 m CROSS ${active}
    WHERE m.sale_id = s.parent_sale_id)`
/** Spread over the receipts that brought it in. The running sum is rounded, so that no cent is lost on the way. */
const refundedUpTo = (last: string) => `ROUND(back * TOTAL(total) FILTER (WHERE id ${last} s.id) / SUM(total), 2)`
const refunded = `(SELECT COALESCE(${refundedUpTo('<=')} - ${refundedUpTo('<')}, 0)
  FROM ${refund} CROSS JOIN sales WHERE parent_sale_id = s.parent_sale_id AND status = 'completed')`
/** Only a receipt has a parent. */
const bySale = (ofReceipt: string) =>
  `(CASE WHEN s.parent_sale_id IS NULL THEN (SELECT ${amounts} WHERE m.sale_id = s.id) ELSE ${ofReceipt} END)`
const returned = bySale(refunded)
/** Null where nothing came back, as for most: a receipt is told so without adding up the others. */
const cameBack = bySale(refund)
const returnedOfLine = `(SELECT ${quantities} WHERE m.sale_item_id = i.id)`

type Changes = { [column: string]: string }

const total = `ROUND(MAX(0, s.total - ${returned}), 2)`
const share = `(CASE WHEN s.total > 0 THEN MAX(0, s.total - ${returned}) / s.total ELSE 1 END)`
/** Services and charges have cost the shop what they have cost. A receipt has its part of the cost, and no lines of a return. */
const returnedCost = `(CASE WHEN s.parent_sale_id IS NULL
  THEN (SELECT COALESCE(SUM(m.quantity * i.cost), 0) FROM sale_items i
    CROSS JOIN sale_return_lines447 m ON m.sale_item_id = i.id AND m.financial_only = 0 ${active}
    WHERE i.sale_id = s.id)
  ELSE s.product_cost_total * (1 - ${share}) END)`
const cost = `ROUND(MAX(0, s.product_cost_total - ${returnedCost}), 2)`
const shared = [
  'subtotal',
  'gross_total',
  'discount',
  'surcharge_amount',
  'payment_fee_total',
  'tax_total',
  'additional_cost_total',
]
const shareOf = (column: string) => `ROUND(COALESCE(s.${column}, 0) * ${share}, 2)`
/** Less what each of them shows: whoever takes them off the total comes to the same cent. */
const costs = ['payment_fee_total', 'tax_total', 'additional_cost_total']
const revenue = `ROUND(${[total, ...costs.map(shareOf)].join(' - ')}, 2)`
const ofSale: Changes = {
  total,
  ...Object.fromEntries(shared.map(column => [column, shareOf(column)])),
  product_cost_total: cost,
  net_revenue: revenue,
  net_profit: `ROUND(${revenue} - ${cost}, 2)`,
  status: `CASE WHEN ${returned} > 0 AND ${total} <= 0 AND s.status IN ('completed', 'credit_receivable')
    THEN 'returned' ELSE s.status END`,
}

const quantityLeft = `MAX(0, i.quantity - ${returnedOfLine})`
const shareOfLine = `(CASE WHEN i.quantity > 0 THEN ${quantityLeft} / i.quantity ELSE 1 END)`
const sharedOfLine = ['total', 'tax_amount', 'additional_cost_amount', 'gross_profit', 'net_profit', 'stock_quantity']
const ofLine: Changes = {
  quantity: quantityLeft,
  ...Object.fromEntries(sharedOfLine.map(column => [column, `i.${column} * ${shareOfLine}`])),
}

/** The running sum is rounded: however a sale was paid, its payments come to what is left of it. */
const ofPayment: Changes = Object.fromEntries(
  ['amount', 'net_amount', 'fee_amount'].map(column => {
    const upTo = (last: string) =>
      `ROUND((SELECT TOTAL(${column}) FROM sale_payments WHERE sale_id = p.sale_id AND id ${last} p.id) * ${share}, 2)`
    return [column, `ROUND(${upTo('<=')} - ${upTo('<')}, 2)`]
  }),
)

/** Every column that the table has by now, changed only where something came back. */
function columns(db: Db, table: string, alias: string, came: string, changes: Changes): string {
  const names = db.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table)
  return names
    .map(name => {
      const stored = `${alias}."${name.replaceAll('"', '""')}"`
      return changes[name] ? `CASE WHEN ${came} IS NULL THEN ${stored} ELSE ${changes[name]} END AS ${name}` : stored
    })
    .join(',\n')
}

export function installReportViews(db: Db): void {
  const view = (name: string, body: string) => define(db, 'VIEW', name, `AS SELECT ${body}`)
  view('report_return_amounts447', `m.sale_id, ${amounts} GROUP BY m.sale_id`)
  view('report_return_quantities447', `m.sale_item_id, ${quantities} GROUP BY m.sale_item_id`)
  view(
    reportViews.sales,
    `${columns(db, 'sales', 's', cameBack, ofSale)}, s.total AS original_total447,
     COALESCE(${returned}, 0) AS returned_total447, s.status AS original_status447 FROM sales s`,
  )
  view(reportViews.sale_items, `${columns(db, 'sale_items', 'i', returnedOfLine, ofLine)} FROM sale_items i`)
  view(
    reportViews.sale_payments,
    `${columns(db, 'sale_payments', 'p', cameBack, ofPayment)} FROM sale_payments p JOIN sales s ON s.id = p.sale_id`,
  )
}
