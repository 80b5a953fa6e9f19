/*
 * Turns rows of sales into the sums, averages and comparisons that the first page shows. Callers
 * hand in rows they have already read; `during` narrows them to a span of days and `salesFigures`
 * adds up what is left. `compared` does this for two spans, and `orderOverview` does it for
 * orders, joined by two counts that it reads from the database itself.
 */
import { roundCurrency } from '../../../common/money'
import type { OrderOverview, SalesComparison } from '../../../common/reports/dashboard'
import { statement } from '../../database/statements'
import { businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import { changePercent } from '../change-percent'
import { cancelledOrder, inProductionSql, openTableSql, orderChannels } from '../orders'
import type { Days } from './days'
import type { DayOfSales } from './history'
import type { Sold } from './sold'

/* What the parts of the first page are made of. */

type With<Field extends string> = { readonly [field in Field]: number }

/**
 * Rounded once, after adding, so that the remainders of binary fractions don't pile up. No rows
 * give 0.
 */
export const sumOf = <Field extends string>(rows: readonly With<Field>[], field: Field): number =>
  roundCurrency(rows.reduce((sum, row) => sum + row[field], 0))

/**
 * Both ends belong to the span. Days are compared as text, which follows the calendar only while
 * all are written as YYYY-MM-DD.
 */
export const during = <Row extends { day: string }>(rows: readonly Row[], { from, to }: Days): Row[] =>
  rows.filter(({ day }) => from <= day && day <= to)

export const salesFigures = (rows: readonly With<'sale_count' | 'revenue' | 'profit'>[]) => {
  const sale_count = sumOf(rows, 'sale_count')
  const revenue = sumOf(rows, 'revenue')
  // Without sales the average is 0, where the division would give NaN. It isn't rounded here.
  return { sale_count, revenue, profit: sumOf(rows, 'profit'), average_ticket: sale_count && revenue / sale_count }
}

export function compared(history: readonly DayOfSales[], days: { now: Days; before: Days }): SalesComparison {
  const now = salesFigures(during(history, days.now))
  const before = salesFigures(during(history, days.before))
  return {
    revenue: now.revenue,
    saleCount: now.sale_count,
    profit: now.profit,
    averageTicket: now.average_ticket,
    previousRevenue: before.revenue,
    previousSaleCount: before.sale_count,
    revenueChange: changePercent(now.revenue, before.revenue),
    saleCountChange: changePercent(now.sale_count, before.sale_count),
  }
}

/** Sales in whatever state they are, and the tables at which people sit: they will become sales. */
export function orderOverview(sold: readonly Sold[], days: Days): OrderOverview {
  // A SELECT without FROM yields one row whatever the tables hold, hence the `!`.
  const { openTables, inProduction } = statement<Pick<OrderOverview, 'openTables' | 'inProduction'>>(
    state.db,
    `SELECT (SELECT COUNT(*) FROM restaurant_tables WHERE ${openTableSql}) AS openTables,
       (SELECT COUNT(*) FROM preparation_tickets WHERE ${inProductionSql}) AS inProduction`,
  ).get(businessInstants(days.from, days.to))!
  const orders = during(sold, days).filter(({ is_order }) => is_order)
  const recognised = orders.filter(row => row.recognised)
  const { sale_count: completed, revenue, average_ticket: averageTicket } = salesFigures(recognised)
  const recorded = sumOf(orders, 'sale_count')
  const cancelled = sumOf(
    // All of it came back: nothing of such an order is under way.
    orders.filter(({ status }) => status === 'returned' || cancelledOrder.includes(status)),
    'sale_count',
  )
  // With 4 recorded orders, 2 completed, 1 cancelled and 1 open table, the total is 5 and 4 - 2 -
  // 1 + 1 = 2 are in progress.
  return {
    recorded,
    total: recorded + openTables,
    completed,
    cancelled,
    inProgress: recorded - completed - cancelled + openTables,
    openTables,
    inProduction,
    revenue,
    averageTicket,
    channels: Object.entries(orderChannels).map(([code, label]) => {
      // The list follows `orderChannels`, so a channel that sold nothing still has its line, with
      // zeros. Open tables are added to the table channel as they are to the total above.
      const came = (rows: readonly Sold[]) => rows.filter(({ channel }) => channel === code)
      const figures = salesFigures(came(recognised))
      return {
        code: code as keyof typeof orderChannels,
        label,
        total: sumOf(came(orders), 'sale_count') + (code === 'table' ? openTables : 0),
        completed: figures.sale_count,
        revenue: figures.revenue,
      }
    }),
  }
}
