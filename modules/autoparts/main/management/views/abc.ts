import { roundCurrency } from '../../../../../common/money'
import { products } from '../../../../../main/database/schema/catalog'
import { statement } from '../../../../../main/database/statements'
import { lastId } from '../../../../../main/database/write-row'
import { untilWritten } from '../../../../../main/reports/reading/reader'
import { reportScope } from '../../../../../main/reports/reading/scope'
import { eachSale } from '../../../../../main/reports/types/net-sales'
import { reportDb } from '../../../../../main/returns/report-db'
import type { AbcRow } from '../records'
import type { Period } from './asked'

/** By the product's number: hundreds of thousands of lines are added up here. */
type Sold = Record<'units' | 'revenue' | 'cost' | 'last' | 'newest', Float64Array>

/** What each product brought in these days. */
export const soldIn = ({ start, end }: Period): Sold =>
  untilWritten(`parts sold ${start} ${end}`, () => {
    const sums = () => new Float64Array(lastId(reportDb(), products) + 1)
    const [units, revenue, cost, last, newest] = [sums(), sums(), sums(), sums(), sums()]
    const take = (product: number, quantity: number, total: number, each: number, sale: number) => {
      if (quantity <= 0) return
      units[product]! += quantity
      revenue[product]! += total
      cost[product]! += each * quantity
      // Sales are read by their days, and a history that came back has new numbers: one of the two is the last one.
      last[product] = sale
      if (sale > newest[product]!) newest[product] = sale
    }
    const scope = reportScope({ dateFrom: start, dateTo: end })
    eachSale(scope, { columns: 'i.product_id, i.quantity, i.total, i.cost, s.id', lines: 'all' }, take)
    for (const [product, sum] of revenue.entries()) if (sum) revenue[product] = roundCurrency(sum)
    return { units, revenue, cost, last, newest }
  })

/** Goods by what they brought; those that brought nothing keep their order. */
export function byRevenue(ids: readonly number[], { revenue }: Sold): number[] {
  const earning = ids.filter(id => revenue[id]! > 0).sort((one, other) => revenue[other]! - revenue[one]!)
  return [...earning, ...ids.filter(id => !(revenue[id]! > 0))]
}

type SoldColumns = Pick<AbcRow, 'units' | 'revenue' | 'profit' | 'last_sale_at'>

/** What was sold of them, beside their records. */
export function withSales(rows: readonly Omit<AbcRow, keyof SoldColumns>[], sold: Sold): AbcRow[] {
  const sales = rows.flatMap(({ id }) => [sold.last[id]!, sold.newest[id]!])
  const times = new Map(
    statement<{ id: number; created_at: string }>(
      reportDb(),
      'SELECT id, created_at FROM main.sales WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify(sales))
      .map(({ id, created_at }) => [id, created_at]),
  )
  const timeOf = (sale: number | undefined) => times.get(sale ?? 0) ?? ''
  return rows.map(row => ({
    ...row,
    units: Math.round(sold.units[row.id]! * 1000) / 1000,
    revenue: sold.revenue[row.id]!,
    profit: roundCurrency(sold.revenue[row.id]! - sold.cost[row.id]!),
    last_sale_at: [timeOf(sold.last[row.id]), timeOf(sold.newest[row.id])].sort()[1]!,
  }))
}
