import { toCents } from '../../../common/money'
import { eachRow } from '../../database/each-row'
import { state } from '../../frame/state'
import { saleSql } from '../reading/scope'
import { reportSaleRecognitionSql } from '../recognition'

export type CostPeriod = { dateFrom: string; dateTo: string }

/** Lines that were sold in the same way at the same cost. One decision serves them all. */
export type SoldAlike = {
  product_id: number | null
  description: string
  variant_id: number | null
  variant_name: string
  unit: string
  cost: number
  /** How much one of it took from the stock; 0 or nothing where it isn't known. */
  stock_each: number | null
  /** How many lines there are, what they cost together, and the lowest price of one piece. */
  lines: number
  costCents: number
  lowestPrice: number
}

export type SoldLine = { itemId: number; saleId: number; quantity: number; unitPrice: number }

/** The sold goods of a period, without their single lines: to keep a month's takes five times as long as to read them. */
export type SoldGoods = {
  period: CostPeriod
  alike: SoldAlike[]
  /** By product. What was sold without one goes by its name. */
  ways: Map<number | string, SoldAlike[]>
}

export const countedSales = `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @dateFrom AND @dateTo`

const from = `FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${countedSales}`
const columns = `i.product_id, i.description, i.variant_id, COALESCE(i.variant_name, ''), COALESCE(i.unit, ''),
  MAX(0, i.cost), i.stock_quantity / i.quantity, MAX(0, i.quantity), i.unit_price`

const wayOf = (
  { ways }: SoldGoods,
  product_id: number | null,
  description: string,
  variant_id: number | null,
  variant_name: string,
  unit: string,
  cost: number,
  stock_each: number | null,
): SoldAlike | undefined =>
  ways
    .get(product_id ?? description)
    ?.find(
      way =>
        way.cost === cost &&
        way.stock_each === stock_each &&
        way.variant_id === variant_id &&
        way.description === description &&
        way.unit === unit &&
        way.variant_name === variant_name,
    )

/** What the sales of a period that count hold, as it is stored. Each column by itself: a list of them is made anew for each line. */
export function soldGoods(period: CostPeriod): SoldGoods {
  const sold: SoldGoods = { period, alike: [], ways: new Map() }
  const take = (
    product_id: number | null,
    description: string,
    variant_id: number | null,
    variant_name: string,
    unit: string,
    cost: number,
    stock_each: number | null,
    quantity: number,
    price: number,
  ) => {
    let alike = wayOf(sold, product_id, description, variant_id, variant_name, unit, cost, stock_each)
    if (!alike) {
      const sums = { lines: 0, costCents: 0, lowestPrice: price }
      alike = { product_id, description, variant_id, variant_name, unit, cost, stock_each, ...sums }
      const key = product_id ?? description
      sold.alike.push(alike)
      sold.ways.set(key, [...(sold.ways.get(key) ?? []), alike])
    }
    alike.lines += 1
    alike.costCents += toCents(cost * quantity)
    if (price < alike.lowestPrice) alike.lowestPrice = price
  }
  eachRow(state.db, columns, from, period, take)
  return sold
}

/** Hands over each line of those about which something was decided, with that. */
export function eachLineOf<Decision>(
  sold: SoldGoods,
  decisions: ReadonlyMap<SoldAlike, Decision>,
  take: (line: SoldLine, decision: Decision) => void,
): void {
  if (!decisions.size) return
  const find = (
    product_id: number | null,
    description: string,
    variant_id: number | null,
    variant_name: string,
    unit: string,
    cost: number,
    stock_each: number | null,
    quantity: number,
    unitPrice: number,
    itemId: number,
    saleId: number,
  ) => {
    const alike = wayOf(sold, product_id, description, variant_id, variant_name, unit, cost, stock_each)
    const decision = alike && decisions.get(alike)
    if (decision) take({ itemId, saleId, quantity, unitPrice }, decision)
  }
  eachRow(state.db, `${columns}, i.id, s.id`, from, sold.period, find)
}
