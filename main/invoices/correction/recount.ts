import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/**
 * A product is counted in a smaller unit from now on, `factor` of which make one of the old: its earlier lines say the same
 * in the new one. Every correction and removal goes by them, and would move as many bottles as there were boxes.
 */
export const recountLines = (productId: number, factor: number, unit: string): void =>
  void statement(
    state.db,
    `UPDATE purchase_items SET unit = @unit, quantity = ROUND(quantity * @factor, 6),
       stock_applied_quantity = ROUND(stock_applied_quantity * @factor, 6),
       stock_before = ROUND(stock_before * @factor, 6), stock_after = ROUND(stock_after * @factor, 6),
       unit_cost = unit_cost / @factor, original_unit_cost = original_unit_cost / @factor
     WHERE product_id = @productId`,
  ).run({ productId, factor, unit })
