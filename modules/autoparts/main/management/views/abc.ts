import { roundCurrency } from '../../../../../common/money'
import { products } from '../../../../../main/database/schema/catalog'
import { statement } from '../../../../../main/database/statements'
import { lastId } from '../../../../../main/database/write-row'
import { untilWritten } from '../../../../../main/reports/reading/connection'
import { reportScope } from '../../../../../main/reports/reading/scope'
import { eachLine } from '../../../../../main/reports/types/net-sales'
import { reportDb } from '../../../../../main/returns/report-db'
import type { AbcRow } from '../records'
import type { Period } from './asked'

/**
 * What each product brought, six figures after another by the product's number: hundreds of thousands of lines are added
 * up here, and figures that lie together are found together.
 */
type Sold = Float64Array
const [units, revenue, cost, newest, last, lastPlace, width] = [0, 1, 2, 3, 4, 5, 6]

export const soldIn = ({ start, end }: Period): Sold =>
  untilWritten(`parts sold ${start} ${end}`, () => {
    const sold = new Float64Array((lastId(reportDb(), products) + 1) * width)
    eachLine(reportScope({ dateFrom: start, dateTo: end }), (sale, place, product, quantity, total, each) => {
      if (quantity <= 0) return
      const at = product * width
      sold[at + units]! += quantity
      sold[at + revenue]! += total
      sold[at + cost]! += each * quantity
      // A history that came back has new numbers: the last sale is the newest one or that of the latest day.
      if (sale > sold[at + newest]!) sold[at + newest] = sale
      if (place <= sold[at + lastPlace]!) return
      sold[at + last] = sale
      sold[at + lastPlace] = place
    })
    for (let at = revenue; at < sold.length; at += width) if (sold[at]) sold[at] = roundCurrency(sold[at])
    return sold
  })

/**
 * Goods by what they brought; those that brought nothing keep their order. Each is one number, its cents before its place:
 * numbers alone are sorted in a quarter of the time that a comparison of goods takes.
 */
export function byRevenue(ids: readonly number[], sold: Sold): number[] {
  const count = ids.length
  const keys = new Float64Array(count)
  for (const [place, id] of ids.entries()) {
    const cents = Math.round(sold[id * width + revenue]! * 100)
    keys[place] = place - Math.max(0, cents) * count
  }
  keys.sort()
  return ids.map((_, at) => ids[keys[at]! - Math.floor(keys[at]! / count) * count]!)
}

type SoldColumns = Pick<AbcRow, 'units' | 'revenue' | 'profit' | 'last_sale_at'>

/** What was sold of them, beside their records. */
export function withSales(rows: readonly Omit<AbcRow, keyof SoldColumns>[], sold: Sold): AbcRow[] {
  const figure = (id: number, which: number) => sold[id * width + which] ?? 0
  const sales = rows.flatMap(({ id }) => [figure(id, last), figure(id, newest)])
  const times = new Map(
    statement<{ id: number; created_at: string }>(
      reportDb(),
      'SELECT id, created_at FROM main.sales WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify(sales))
      .map(({ id, created_at }) => [id, created_at]),
  )
  return rows.map(row => ({
    ...row,
    units: Math.round(figure(row.id, units) * 1000) / 1000,
    revenue: figure(row.id, revenue),
    profit: roundCurrency(figure(row.id, revenue) - figure(row.id, cost)),
    last_sale_at: [last, newest].map(which => times.get(figure(row.id, which)) ?? '').sort()[1]!,
  }))
}
