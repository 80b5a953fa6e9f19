/*
 * Splits the rows of `soldIn` by day, hour, register, operator or table and adds up each part with
 * `summed`. Nothing here reads sales from the database: all work on the same rows, so their totals
 * agree with each other. Whatever the key has in common is taken from a group's first row.
 */
import { grouped } from '../../../../common/grouped'
import type { StudioChannel, StudioGroup, StudioOverview } from '../../../../common/reports/studio'
import { getSetting } from '../../../frame/settings'
import { mostFirst } from '../../dashboard/rankings'
import { type Sold, summed } from './sold'

/** What those sold together who have a key in common. */
const soldTogether = (sold: readonly Sold[], keyOf: (row: Sold) => string) =>
  grouped(sold, keyOf).map(([key, rows]) => ({ key, rows, first: rows[0]!, ...summed(rows) }))

/**
 * A day without sales has no entry; gaps are not filled here.
 */
export const soldByDay = (sold: readonly Sold[]) =>
  soldTogether(sold, ({ day }) => day).map(day => ({
    date: day.key,
    sales: day.sales,
    revenue: day.revenue,
    averageTicket: day.averageTicket,
    productCost: day.productCost,
    fees: day.paymentFees,
    taxes: day.taxes,
    profit: day.profit,
  }))

/**
 * The same hour of all days falls together: sales at 14 on three days make a single '14:00'.
 */
export const peakHours = (sold: readonly Sold[]): StudioOverview['peakHours'] =>
  mostFirst(
    soldTogether(sold, ({ hour }) => hour).map(({ key, sales, revenue }) => ({ hour: `${key}:00`, sales, revenue })),
  )

/**
 * The key is a JSON pair, so that no two different pairs can run together into the same text.
 * Sessions are counted through a set, because one session has rows for many hours. Rows with a
 * null session add none, though their sales still count.
 */
export const cashGroups = (sold: readonly Sold[]): StudioGroup[] =>
  mostFirst(
    soldTogether(sold, ({ device, register_code }) => JSON.stringify([device, register_code])).map(
      ({ first: { device, register_code }, rows, sales, revenue, productCost, profit }) => ({
        device: device || 'local',
        register_code,
        sessions: new Set(rows.flatMap(({ session }) => session ?? [])).size,
        sales,
        revenue,
        cost: productCost,
        profit,
        id: device || 'local',
        name: `Caixa ${register_code}`,
      }),
    ),
  )

/**
 * Grouped by id and name, so an operator whose sales bear two names has an entry for each.
 */
export const operatorGroups = (sold: readonly Sold[]): StudioGroup[] =>
  mostFirst(
    soldTogether(sold, ({ operator_id, operator_name }) => JSON.stringify([operator_id, operator_name])).map(
      ({ first: { operator_id, operator_name }, sales, revenue, productCost, profit }) => ({
        id: operator_id,
        name: operator_name,
        sales,
        revenue,
        cost: productCost,
        profit,
      }),
    ),
  )

/** Over the counter and at the tables. The shop may have no tables any more and still look at what they brought. */
export function orderChannels(sold: readonly Sold[]): StudioOverview['orderChannels'] {
  // Without rows the sums are 0, and so is the average ticket.
  const channel = <Code extends StudioChannel['code']>(code: Code, label: string, rows: readonly Sold[]) => {
    const { sales: orders, gross, revenue, profit, averageTicket } = summed(rows)
    return { code, label, orders, gross, revenue, profit, averageTicket }
  }
  // `available` only tells whether tables are switched on; the figures are worked out either way.
  // Each row is in exactly one of the first two channels, so 30 normal orders and 12 at tables
  // make 42 combined.
  return {
    available: getSetting('tables_commands_enabled') !== '0',
    normal: channel(
      'normal',
      'Vendas normais / balcão',
      sold.filter(row => !row.at_table),
    ),
    tables: channel(
      'tables',
      'Mesas / comandas',
      sold.filter(row => row.at_table),
    ),
    combined: channel('combined', 'Operação total', sold),
  }
}
