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
  /** Of all lines together. */
  costCents: number
  lowestPrice: number
  /** The lines, column by column: as records, a year's would fill the memory. */
  itemIds: number[]
  saleIds: number[]
  quantities: number[]
  prices: number[]
}

export type SoldLine = { itemId: number; saleId: number; quantity: number; unitPrice: number }

export const countedSales = `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @dateFrom AND @dateTo`

const columns = `i.product_id, i.description, i.variant_id, COALESCE(i.variant_name, ''), COALESCE(i.unit, ''),
  MAX(0, i.cost), i.stock_quantity / i.quantity, i.id, s.id, MAX(0, i.quantity), i.unit_price`

/** Every line of the sales that count, as they are stored. */
export function soldLines(period: CostPeriod): SoldAlike[] {
  // What was sold without a product goes by its name.
  const sold = new Map<number | string, SoldAlike[]>()
  const take = (
    product_id: number | null,
    description: string,
    variant_id: number | null,
    variant_name: string,
    unit: string,
    cost: number,
    stock_each: number | null,
    itemId: number,
    saleId: number,
    quantity: number,
    price: number,
  ) => {
    const key = product_id ?? description
    let ways = sold.get(key)
    if (!ways) {
      ways = []
      sold.set(key, ways)
    }
    let alike = ways.find(
      way =>
        way.cost === cost &&
        way.stock_each === stock_each &&
        way.variant_id === variant_id &&
        way.description === description &&
        way.unit === unit &&
        way.variant_name === variant_name,
    )
    if (!alike) {
      const lines = { itemIds: [], saleIds: [], quantities: [], prices: [] }
      const way = { product_id, description, variant_id, variant_name, unit, cost, stock_each }
      alike = { ...way, costCents: 0, lowestPrice: price, ...lines }
      ways.push(alike)
    }
    alike.costCents += toCents(cost * quantity)
    if (price < alike.lowestPrice) alike.lowestPrice = price
    alike.itemIds.push(itemId)
    alike.saleIds.push(saleId)
    alike.quantities.push(quantity)
    alike.prices.push(price)
  }
  eachRow(
    state.db,
    columns,
    `FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${countedSales}`,
    period,
    take,
  )
  return [...sold.values()].flat()
}

export const linesOf = ({ itemIds, saleIds, quantities, prices }: SoldAlike): SoldLine[] =>
  itemIds.map((itemId, at) => ({
    itemId,
    saleId: saleIds[at]!,
    quantity: quantities[at]!,
    unitPrice: prices[at]!,
  }))
