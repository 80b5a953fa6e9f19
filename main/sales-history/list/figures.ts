import { owed } from '../../credit/open-balance'
import { readCurrent } from '../../database/caches/read-current'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { day, isCovered, matchingSales, withSession } from './local-filter'
import type { SalesFilter } from './query'
import { creditStates, isListed, isSettled, paidStates, quoted, settledStates } from './states'

/** What was sold on a day: in a session, or online. */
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

/** Sales of a day that are alike. */
type Alike = {
  day: string
  session: number
  status: string
  payment_status: string
  sales: number
  total: number
  profit: number
}

export function localFigures(db: Db, filter: SalesFilter): DayFigures[] {
  const figures = new Map<string, DayFigures>()
  const of = ({ day, session }: Pick<Alike, 'day' | 'session'>) => {
    const key = `${day} ${session}`
    const known = figures.get(key) ?? { day, session, rows: 0, count: 0, sold: 0, received: 0, pending: 0, profit: 0 }
    figures.set(key, known)
    return known
  }
  const unsettled = new Set<string>()
  const owing = new Set<string>()
  for (const alike of salesAlike(db, filter)) {
    if (!isListed(alike.status, filter)) continue
    const { status, sales, total, profit } = alike
    const sums = of(alike)
    sums.rows += sales
    if (creditStates.includes(status) && !isSettled(alike.payment_status)) {
      sums.pending += total
      owing.add(alike.day)
    }
    if (status !== 'completed') continue
    sums.count += sales
    sums.sold += total
    sums.profit += profit
    if (paidStates.includes(alike.payment_status.toLowerCase())) sums.received += total
    else unsettled.add(alike.day)
  }
  for (const sale of unsettled.size ? coveredSales(db, filter, [...unsettled]) : []) of(sale).received += sale.total
  for (const debt of owing.size ? balancesBesideTotals(db, filter, [...owing]) : []) of(debt).pending += debt.more
  return [...figures.values()]
}

/**
 * Nearly always the sums that are kept answer. Where only single sales tell whether they belong, one pass over them does,
 * and its answer stays until something is written.
 */
function salesAlike(db: Db, filter: SalesFilter): Alike[] {
  const single = filter.search !== '' || filter.paymentMethod !== '' || filter.payment !== 'all'
  const read = () => {
    const { where, values } = matchingSales(db, filter)
    return statement<Alike>(
      db,
      `SELECT ${day} AS day, COALESCE(s.cash_session_id, 0) AS session, s.status, s.payment_status,
         ${single ? 'count(*)' : 'sum(s.sales)'} AS sales, sum(s.total) AS total, sum(s.net_profit) AS profit
       FROM ${withSession(single ? 'sales' : 'sales_sums')} WHERE ${where}
       GROUP BY ${day}, s.cash_session_id, s.status, s.payment_status`,
    ).all(values)
  }
  return single ? readCurrent(db, `sales ${JSON.stringify(filter)}`, read) : read()
}

/** Some sales that say "pending" have payments that cover them all the same. */
function coveredSales(db: Db, filter: SalesFilter, days: readonly string[]) {
  const { where, values } = matchingSales(db, filter, true)
  return statement<Pick<Alike, 'day' | 'session' | 'total'>>(
    db,
    `SELECT ${day} AS day, COALESCE(s.cash_session_id, 0) AS session, s.total FROM ${withSession('sales')}
     WHERE ${day} IN (SELECT value FROM json_each(@days)) AND s.status = 'completed' AND ${isCovered} AND ${where}`,
  ).all({ ...values, days: JSON.stringify(days) })
}

/** What is left of a sale's debt. Of a copied sale its register tells it; nothing where nobody wrote a debt down. */
const balance = `IIF(s.id < 0,
  (SELECT detail ->> '$.payload.creditOpen' FROM host_history544 WHERE id = -s.id),
  (SELECT (SELECT TOTAL(i.amount - i.paid_amount) FROM credit_installments i WHERE i.credit_sale_id = c.id AND ${owed('i.')})
   FROM credit_sales c WHERE c.sale_id = s.id AND c.status <> 'cancelled'))`

/** By how much more, or less, is owed for the sales on credit of these days than they came to. */
const balancesBesideTotals = (db: Db, filter: SalesFilter, days: readonly string[]) =>
  readCurrent(db, `owed for ${JSON.stringify(filter)}`, () => {
    const { where, values } = matchingSales(db, filter, true)
    return statement<Pick<Alike, 'day' | 'session'> & { more: number }>(
      db,
      `SELECT ${day} AS day, COALESCE(s.cash_session_id, 0) AS session, TOTAL(${balance} - s.total) AS more
       FROM ${withSession('sales')}
       WHERE ${day} IN (SELECT value FROM json_each(@days)) AND s.status IN ${quoted(creditStates)}
         AND lower(s.payment_status) NOT IN ${quoted(settledStates)} AND ${where}
       GROUP BY 1, 2`,
    ).all({ ...values, days: JSON.stringify(days) })
  })
