import { readCurrent } from '../../database/caches/read-current'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { day, isPaid, matchingSales, saysPaid, withSession } from './local-filter'
import type { SalesFilter } from './query'

/** What was sold on a day: in a session, or online. Totals of each kind of sale are apart. */
export type DayFigures = {
  day: string
  /** 0 for none. */
  session: number
  /** All that the filter matches, whatever its state. */
  rows: number
  count: number
  sold: number
  received: number
  pending: number
  profit: number
}

const completed = "FILTER (WHERE s.status = 'completed')"

export const localFigures = (db: Db, filter: SalesFilter): DayFigures[] =>
  filter.search || filter.paymentMethod || filter.payment !== 'all' ? foundFigures(db, filter) : keptFigures(db, filter)

/** Where only single sales tell whether they belong, all sums come from one pass, and stay until something is written. */
function foundFigures(db: Db, filter: SalesFilter): DayFigures[] {
  return readCurrent(db, `sales-figures ${JSON.stringify(filter)}`, () => {
    const { where, values } = matchingSales(db, filter)
    return statement<DayFigures>(
      db,
      `SELECT ${day} AS day, COALESCE(s.cash_session_id, 0) AS session, count(*) AS rows, count(*) ${completed} AS count,
         COALESCE(sum(s.total) ${completed}, 0) AS sold, COALESCE(sum(s.net_profit) ${completed}, 0) AS profit,
         COALESCE(sum(s.total) FILTER (WHERE s.status = 'completed' AND ${isPaid}), 0) AS received,
         COALESCE(sum(s.total) FILTER (WHERE s.status = 'credit_receivable'), 0) AS pending
       FROM ${withSession('sales')} WHERE ${where} GROUP BY ${day}, s.cash_session_id`,
    ).all(values)
  })
}

function keptFigures(db: Db, filter: SalesFilter): DayFigures[] {
  const { where, values } = matchingSales(db, filter)
  const figures = statement<DayFigures & { open: number }>(
    db,
    `SELECT s.business_date AS day, s.cash_session_id AS session, sum(s.sales) AS rows,
       COALESCE(sum(s.sales) ${completed}, 0) AS count, COALESCE(sum(s.total) ${completed}, 0) AS sold,
       COALESCE(sum(s.net_profit) ${completed}, 0) AS profit,
       COALESCE(sum(s.total) FILTER (WHERE s.status = 'completed' AND ${saysPaid}), 0) AS received,
       COALESCE(sum(s.sales) FILTER (WHERE s.status = 'completed' AND NOT ${saysPaid}), 0) AS open,
       COALESCE(sum(s.total) FILTER (WHERE s.status = 'credit_receivable'), 0) AS pending
     FROM ${withSession('sales_sums')} WHERE ${where} GROUP BY 1, 2`,
  ).all(values)

  // Some sales that say "pending" have payments that cover them all the same.
  const open = figures.filter(row => row.open > 0)
  if (!open.length) return figures
  const covered = statement<{ day: string; session: number; total: number }>(
    db,
    `SELECT ${day} AS day, COALESCE(s.cash_session_id, 0) AS session, s.total FROM ${withSession('sales')}
     WHERE ${day} IN (SELECT value FROM json_each(@days)) AND s.status = 'completed' AND NOT ${saysPaid}
       AND ${where} AND ${isPaid}`,
  ).all({ ...values, days: JSON.stringify(open.map(({ day }) => day)) })
  for (const sale of covered)
    for (const row of open) if (row.day === sale.day && row.session === sale.session) row.received += sale.total
  return figures
}
