/*
 * Turns the cloud's loosely typed answer into the sums, days, lists and groups that the overview
 * is made of. Each reader looks into the report first, and sums, days and groups can also be read
 * from the older fields. The readers don't depend on one another and share no state. Undefined
 * tells the caller to keep its own figures, whereas an empty list is an answer.
 */
import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { grouped } from '../../../../common/grouped'
import { isRecord, recordOf } from '../../../../common/json'
import { roundCurrency } from '../../../../common/money'
import type { StudioDay, StudioGroup, StudioOverview, StudioProduct } from '../../../../common/reports/studio'
import { mostFirst } from '../../dashboard/rankings'

/* The cloud's answer comes in two forms: a report as this program makes it, and, from an older cloud, the sums of its list
   of sales. Whatever it lacks is undefined here. */

export type ToldSums = Record<
  | 'sales'
  | 'gross'
  | 'discounts'
  | 'revenue'
  | 'productCost'
  | 'paymentFees'
  | 'taxes'
  | 'netRevenue'
  | 'profit'
  | 'averageTicket',
  number
>

export function toldSums({ report, summary }: Fields): ToldSums {
  const told = recordOf(recordOf(report).summary)
  const older = recordOf(summary)
  // The form is chosen by the report's summary as a whole, so a field missing there isn't looked
  // for in the older one; the two are never mixed.
  const field = (name: string, olderName: string) =>
    numberOf(isRecord(recordOf(report).summary) ? told[name] : older[olderName])
  const [sales, revenue] = [field('sales', 'count'), field('revenue', 'sold')]
  // A gross or net revenue of 0 gives way to the revenue. The older form has no average ticket, so
  // it is divided here: 94 over 2 sales is 47, and no sales give 0.
  return {
    sales,
    revenue,
    gross: field('gross', 'gross') || revenue,
    discounts: field('discounts', 'discount'),
    productCost: field('productCost', 'cost'),
    paymentFees: field('paymentFees', 'fees'),
    taxes: field('taxes', 'tax'),
    netRevenue: field('netRevenue', 'net') || revenue,
    profit: field('profit', 'profit'),
    averageTicket: numberOf(told.averageTicket) || (sales && revenue / sales),
  }
}

/**
 * The names of a row's text fields, so that a number can't be listed among the texts by mistake.
 * Without `-?`, an optional field would bring undefined into the union.
 */
type Texts<Row> = { [Key in keyof Row]-?: Row[Key] extends string | undefined ? Key : never }[keyof Row]

/** The rows of a list, each with its texts and numbers as such; what else a row has stays. */
function rows<Row>(list: unknown, texts: Texts<Row>[], numbers: (keyof Row)[]): Row[] | undefined {
  if (!Array.isArray(list)) return undefined
  // The converted fields come after the spread and so replace the raw ones. The cast checks
  // nothing: a field named in neither list, such as a group's `id`, stays just as it was sent.
  return listOf(list).map(row => ({
    ...row,
    ...Object.fromEntries(texts.map(name => [name, textOf(row[name as string])])),
    ...Object.fromEntries(numbers.map(name => [name, numberOf(row[name as string])])),
  })) as Row[]
}

export function toldTrend({ report, series }: Fields): StudioDay[] | undefined {
  const numbers = ['sales', 'revenue', 'productCost', 'fees', 'taxes', 'profit'] as const
  const told = rows<StudioDay>(recordOf(report).trend, ['date'], [...numbers])
  if (told || !Array.isArray(series)) return told
  // The key may be a month, such as "2026-06", instead of a day. A gross of 0 becomes what was
  // sold.
  return listOf(series).map(day => ({
    date: textOf(day.key),
    sales: numberOf(day.count),
    revenue: numberOf(day.sold),
    gross: numberOf(day.gross) || numberOf(day.sold),
    productCost: numberOf(day.cost),
    fees: numberOf(day.fees),
    taxes: numberOf(day.tax),
    profit: numberOf(day.profit),
  }))
}

const sums = ['sales', 'revenue', 'profit'] as const

/**
 * These lists have no older form, so without a report all three are undefined and the local ones
 * remain.
 */
export function toldLists({ report }: Fields) {
  const { payments, topProducts, peakHours } = recordOf(report)
  return {
    payments: rows<StudioOverview['payments'][number]>(payments, ['name'], ['sales', 'amount', 'fees']),
    topProducts: rows<StudioProduct>(topProducts, ['name', 'sku', 'barcode', 'category'], ['quantity', ...sums]),
    peakHours: rows<StudioOverview['peakHours'][number]>(peakHours, ['hour'], ['sales', 'revenue']),
  }
}

/** What each register, or each person, sold. */
export function toldGroups(answer: Fields, by: 'cash' | 'operator'): StudioGroup[] | undefined {
  const { cashGroups, operatorGroups } = recordOf(answer.report)
  const told = rows<StudioGroup>(by === 'cash' ? cashGroups : operatorGroups, ['name'], [...sums, 'cost'])
  // Groups from a report keep the order they were sent in; only those summed below are sorted
  // here.
  if (told) return told
  // A register without an id is known by its name, and without either it is `local`, the id under
  // which reports file sales of no cash session.
  const idOf = (row: Fields) =>
    by === 'cash'
      ? textOf(row.device_id) || textOf(row.device_name) || 'local'
      : textOf(row.operator_name) || 'Sem operador'
  const groups = grouped(listOf(answer.cashBreakdown), idOf).map(([id, rows]): StudioGroup => {
    const { register_code, device_name } = rows[0]!
    const register = `Caixa ${textOf(register_code) || 'Principal'} • ${textOf(device_name) || 'Computador'}`
    // Rounded after adding up, so that 0.1 + 0.2 gives 0.3.
    const sum = (name: string) => roundCurrency(rows.reduce((total, row) => total + numberOf(row[name]), 0))
    const figures = { sales: sum('sale_count'), revenue: sum('sold'), profit: sum('profit'), cost: 0 }
    return { id, name: by === 'cash' ? register : id, ...figures }
  })
  // No breakdown at all gives undefined rather than an empty list, so the caller keeps its own
  // groups.
  return groups.length ? mostFirst(groups) : undefined
}
