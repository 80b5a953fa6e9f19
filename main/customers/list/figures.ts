import { reportSaleRecognitionSql } from '../../reports/recognition'
import { type Among, among, liveInstallments, looseAccounts } from './debts'
import { deliveriesByCustomer } from './deliveries'

const purchases = (whom: Among, calledOff: string) => `
  SELECT customer_id, COUNT(*) AS sale_count, SUM(total) AS sale_total, MAX(created_at) AS sale_at
  FROM sales s WHERE ${reportSaleRecognitionSql()} AND ${among(whom, 'customer_id')} AND NOT ${calledOff}
  GROUP BY customer_id`

const soon = '(NOT overdue AND due_date BETWEEN @today AND @soon)'

const installments = (whom: Among) => {
  // Nobody is chosen, sorted or summed up by the amounts of booklets: they are added up for the rows that are shown.
  const total = (which: string) => (whom === 'ids' ? `SUM(remaining * (${which}))` : '0')
  return `
  SELECT customer_id, SUM(remaining) AS credit_open, SUM(remaining * overdue) AS credit_overdue,
    SUM(booklet) AS booklet_count, ${total('booklet')} AS booklet_total,
    SUM(booklet AND overdue) AS booklet_late, ${total('booklet AND overdue')} AS booklet_late_total,
    SUM(booklet AND ${soon}) AS booklet_soon, ${total(`booklet AND ${soon}`)} AS booklet_soon_total,
    ${whom === 'ids' ? 'MIN(iif(booklet, due_date, NULL))' : 'NULL'} AS booklet_next_due,
    SUM(NOT booklet) AS fiado_count, SUM(NOT booklet AND overdue) AS fiado_late, SUM(NOT booklet AND ${soon}) AS fiado_soon
  FROM (${liveInstallments(whom)}) GROUP BY customer_id`
}

const accounts = (whom: Among) => `
  SELECT customer_id, SUM(remaining) AS loose_open, SUM(remaining * overdue) AS loose_overdue,
    SUM(remaining > 0) AS loose_count, SUM(remaining > 0 AND overdue) AS loose_late,
    SUM(remaining > 0 AND ${soon}) AS loose_soon
  FROM (${looseAccounts(whom)}) GROUP BY customer_id`

const imported = (whom: Among) => `
  SELECT customer_id, COUNT(*) AS imported_count FROM credit_sales
  WHERE source = 'imported' AND status <> 'cancelled' AND ${among(whom, 'customer_id')} GROUP BY customer_id`

const containers = (whom: Among) => {
  const out = 'quantity_expected > quantity_returned'
  return `
  SELECT customer_id, SUM(${out}) AS containers_out, SUM(quantity_expected - quantity_returned) AS containers_quantity,
    SUM(${out} AND due_date <> '' AND due_date < @today) AS containers_late,
    MIN(NULLIF(due_date, '')) AS returnable_next_due
  FROM customer_returnables WHERE status IN ('pending', 'partial') AND ${among(whom, 'customer_id')}
  GROUP BY customer_id`
}

/** Each figure from the parts above, which are missing where a customer has none. Loose accounts count as "fiado". */
const figures = {
  sale_count: ['sale_count'],
  sale_total: ['sale_total'],
  old_count527: ['old_count'],
  old_total527: ['old_total'],
  open_orders: ['open_orders'],
  debt_open: ['credit_open', 'loose_open'],
  debt_overdue: ['credit_overdue', 'loose_overdue'],
  booklet_open_count: ['booklet_count'],
  booklet_open_total: ['booklet_total'],
  booklet_overdue_count: ['booklet_late'],
  booklet_overdue_total: ['booklet_late_total'],
  booklet_due_soon_count: ['booklet_soon'],
  booklet_due_soon_total: ['booklet_soon_total'],
  fiado_open_count: ['fiado_count', 'loose_count'],
  fiado_overdue_count: ['fiado_late', 'loose_late'],
  fiado_due_soon_count: ['fiado_soon', 'loose_soon'],
  imported_debt_count: ['imported_count', 'loose_count'],
  returnable_open_count: ['containers_out'],
  returnable_open_quantity: ['containers_quantity'],
  returnable_overdue_count: ['containers_late'],
}

const money = /_(open|overdue|total|total527)$/

const sums = Object.entries(figures).map(([figure, parts]) => {
  const sum = parts.map(part => `COALESCE(${part}, 0)`).join(' + ')
  return `${money.test(figure) ? `ROUND(${sum}, 2)` : sum} AS ${figure}`
})

/**
 * Customers with their figures as of now, to select from. Binds `today`, `soon` (a week from today) and, for some of the
 * customers only, their `ids`. The purchases are those of the sales alone; older deliveries stand beside them.
 */
export function customersWithFigures(whom: Among): string {
  const { orders, intervals, calledOff } = deliveriesByCustomer()
  const parts = {
    bought: purchases(whom, calledOff('s.id')),
    credit: installments(whom),
    loose: accounts(whom),
    imported: imported(whom),
    container: containers(whom),
    delivery: orders,
    interval: intervals,
  }
  const joins = Object.entries(parts).map(([part, rows]) => `LEFT JOIN (${rows}) ${part} ON ${part}.customer_id = c.id`)
  return `(
  SELECT *, CAST(MAX(0, julianday(@today) - julianday(date(purchase_at527, '-3 hours'))) AS INTEGER) AS days_since_purchase
  FROM (
    SELECT c.*, sale_at, NULLIF(MAX(COALESCE(datetime(sale_at), ''), COALESCE(old_at, '')), '') AS purchase_at527,
      COALESCE(interval_days, 30) AS reminder_days, booklet_next_due, returnable_next_due, ${sums.join(', ')}
    FROM customers c ${joins.join(' ')} WHERE ${among(whom, 'c.id')}))`
}
