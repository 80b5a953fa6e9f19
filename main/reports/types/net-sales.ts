import type { ReportScope } from '../../../common/reports/request'
import { eachRow } from '../../database/each-row'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { lastId } from '../../database/write-row'
import { cameBack } from '../../finance/dashboard/sales'
import { reportDb } from '../../returns/report-db'
import { isNarrowed, saleCompanions } from '../reading/scope'
import { countedSales } from './counted-sales'

export type SalesQuery = {
  /** Of the sale `s`; where `lines` says so, of its lines `i`, which come sale by sale. */
  columns: string
  /** Lines of products: of all, or of these alone. */
  lines?: 'all' | readonly number[]
  where?: string
  values?: object
}

/** Lines of a few products are found by them, all others by their sales: never all over the file. */
function tables(lines: SalesQuery['lines'], companions: string) {
  const ofSale = (prefix: string, which: string) =>
    `${prefix}sales s ${companions} CROSS JOIN ${prefix}sale_items i ON i.sale_id = s.id AND i.product_id ${which}`
  if (!lines) return { stored: `main.sales s ${companions}`, changed: `sales s ${companions}` }
  if (lines === 'all') return { stored: ofSale('main.', '> 0'), changed: ofSale('', '> 0') }
  return {
    stored: `json_each(@products) chosen CROSS JOIN main.sale_items i ON i.product_id = chosen.value
      CROSS JOIN main.sales s ON s.id = i.sale_id ${companions}`,
    changed: ofSale('', 'IN (SELECT value FROM json_each(@products))'),
  }
}

/**
 * The sales that count, where many are read: by far most are as they were made and are read so, for looking up the
 * returns of each takes ten times as long.
 */
function partsOf(scope: ReportScope, { lines, where = 'TRUE', values }: Omit<SalesQuery, 'columns'>) {
  const counted = countedSales(scope)
  const { stored, changed } = tables(lines, isNarrowed(scope) ? saleCompanions : '')
  const condition = `WHERE ${counted.where} AND ${where}`
  return {
    binds: { ...counted.values, ...values, products: JSON.stringify(lines) },
    parts: [`FROM ${stored} ${condition} AND NOT ${cameBack}`, `FROM ${changed} ${condition} AND ${cameBack}`],
  }
}

export function salesRows<Row>(scope: ReportScope, query: SalesQuery): Row[] {
  const { parts, binds } = partsOf(scope, query)
  return parts.flatMap(part => statement<Row>(reportDb(), `SELECT ${query.columns} ${part}`).all(binds))
}

/** Without making a row of each: for hundreds of thousands. */
export function eachSale(scope: ReportScope, query: SalesQuery, take: (...columns: never[]) => void): void {
  const { parts, binds } = partsOf(scope, query)
  for (const part of parts) eachRow(reportDb(), query.columns, part, binds, take)
}

/** A product's line, with the place of its sale among all that count: from the first day to the last. */
type TakeLine = (sale: number, place: number, product: number, quantity: number, total: number, cost: number) => void

/**
 * Every line of a product. Of years they are read in the order in which they lie, after it is known which sales count: to
 * look for the lines of one sale after the other takes twice as long.
 */
export function eachLine(scope: ReportScope, take: TakeLine): void {
  const db = reportDb()
  const places = new Uint32Array(lastId(db, sales) + 1)
  let place = 0
  const ofSales = partsOf(scope, {})
  eachRow(db, 's.id', ofSales.parts[0]!, ofSales.binds, (sale: number) => {
    places[sale] = ++place
  })
  const columns = 'i.sale_id, i.product_id, i.quantity, i.total, i.cost'
  const { parts, binds } = partsOf(scope, { lines: 'all' })
  const ofYears = place * 3 > places.length
  const stored = ofYears ? 'FROM main.sale_items i NOT INDEXED WHERE i.product_id > 0' : parts[0]!
  eachRow(
    db,
    columns,
    stored,
    binds,
    (sale: number, product: number, quantity: number, total: number, cost: number) => {
      const at = places[sale]!
      if (at) take(sale, at, product, quantity, total, cost)
    },
  )
  eachRow(db, columns, parts[1]!, binds, (sale: number, ...line: [number, number, number, number]) =>
    take(sale, ++place, ...line),
  )
}
