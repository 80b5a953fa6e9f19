import { calendarDay } from '../../../../common/dates'
import { type Fields, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { businessInstants } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { isCharged } from '../../common/states'
import { annotate } from '../money/returned'
import type { RepairReport, ReportedOrder } from '../records'

const over = ['paid', 'delivered', 'cancelled']

/** What a line of the report tells. A year of diagnoses would take longer on its way to the page than to be read. */
const shown = [
  ...['id', 'order_number', 'customer_name', 'device_type', 'brand', 'model'],
  ...['status', 'total', 'sale_id', 'removed_sale_id', 'paid_at', 'created_at'],
]

/** The orders that came in on these days of the shop, and what they brought in. */
export function reportData({ from: first, to: last }: Fields = {}): RepairReport {
  const [from, to] = [first, last].map(date => calendarDay(textOf(date).slice(0, 10))) as [string, string]
  const period = businessInstants(from || '1970-01-01', to || '9998-12-31')
  const rows = annotate(
    statement<ReportedOrder>(
      state.db,
      `SELECT ${shown.join(', ')} FROM technical_service_orders
       WHERE created_at >= @from AND created_at < @until ORDER BY created_at DESC`,
    ).all(period),
  )
  const counts = new Map<string, number>()
  for (const { status } of rows) counts.set(status, (counts.get(status) ?? 0) + 1)
  const standing = rows.filter(({ status }) => status !== 'cancelled')
  return {
    rows,
    from,
    to,
    totals: {
      orders: rows.length,
      open: rows.filter(({ status }) => !over.includes(status)).length,
      billed: standing.filter(isCharged).reduce((sum, { net_total, total }) => sum + (net_total ?? total), 0),
      pending: standing.filter(order => !isCharged(order)).reduce((sum, { total }) => sum + total, 0),
    },
    byStatus: [...counts].map(([status, count]) => ({ status, count })),
  }
}
