import { storedList } from '../../../common/json'
import { statement } from '../../database/statements'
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
  lines: number
  /** Of all lines together. */
  costCents: number
  lowestPrice: number
  itemIds: string
  saleIds: string
  quantities: string
  prices: string
}

export type SoldLine = { itemId: number; saleId: number; quantity: number; unitPrice: number }

export const countedSales = `${reportSaleRecognitionSql()} AND ${saleSql.day} BETWEEN @dateFrom AND @dateTo`

/**
 * Every line of the sales that count, as they are stored. A year has hundreds of thousands: lists of numbers reach the
 * program in a fraction of the time that as many rows would take, and most are never looked into.
 */
export const soldLines = (period: CostPeriod): SoldAlike[] =>
  statement<SoldAlike>(
    state.db,
    `SELECT i.product_id, i.description, i.variant_id, COALESCE(i.variant_name, '') AS variant_name,
       COALESCE(i.unit, '') AS unit, MAX(0, i.cost) AS cost, i.stock_quantity / i.quantity AS stock_each,
       COUNT(*) AS lines, SUM(CAST(MAX(0, i.cost) * MAX(0, i.quantity) * 100 + 0.5 AS INTEGER)) AS costCents,
       MIN(i.unit_price) AS lowestPrice, json_group_array(i.id) AS itemIds, json_group_array(s.id) AS saleIds,
       json_group_array(MAX(0, i.quantity)) AS quantities, json_group_array(i.unit_price) AS prices
     FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${countedSales} GROUP BY 1, 2, 3, 4, 5, 6, 7`,
  ).all(period)

export function linesOf({ itemIds, saleIds, quantities, prices }: SoldAlike): SoldLine[] {
  const [sales, amounts, each] = [saleIds, quantities, prices].map(list => storedList<number>(list)) as number[][]
  return storedList<number>(itemIds).map((itemId, at) => ({
    itemId,
    saleId: sales![at]!,
    quantity: amounts![at]!,
    unitPrice: each![at]!,
  }))
}
