import { shiftDate } from '../../../common/dates'
import type { StudioInventory } from '../../../common/reports/studio'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { untilWritten } from '../reading/connection'
import type { StudioScope } from './period'

/** What lies in the shop, and what came and went beside the sales. */
export function inventory(
  scope: StudioScope,
  sold: Pick<StudioInventory, 'soldUnits' | 'creditUnits' | 'wasteCost'>,
): StudioInventory {
  // Whatever period is asked for, this is how it stands today.
  return { ...untilWritten('goods in stock', inStock), ...sold, ...boughtAndUsed(scope) }
}

/** All of them, as they lie in the file: an index would lead from one end of it to the other. */
const inStock = () =>
  statement<Pick<StudioInventory, 'skuCount' | 'unitsInStock' | 'stockCost' | 'stockSaleValue'>>(
    state.db,
    `SELECT COUNT(*) AS skuCount, ROUND(TOTAL(stock), 6) AS unitsInStock,
       ROUND(TOTAL(MAX(stock, 0) * cost), 2) AS stockCost, ROUND(TOTAL(MAX(stock, 0) * price), 2) AS stockSaleValue
     FROM products NOT INDEXED WHERE active = 1 AND COALESCE(deleted_at, '') = ''`,
  ).get()!

type BoughtAndUsed = Pick<StudioInventory, 'purchasedUnits' | 'purchasedValue' | 'consumedUnits' | 'consumedCost'>

function boughtAndUsed({ start, end, scoped }: StudioScope): BoughtAndUsed {
  if (scoped) return { purchasedUnits: 0, purchasedValue: 0, consumedUnits: 0, consumedCost: 0 }
  return {
    ...statement<Pick<BoughtAndUsed, 'purchasedUnits' | 'purchasedValue'>>(
      state.db,
      `SELECT ROUND(TOTAL(i.stock_applied_quantity), 6) AS purchasedUnits, ROUND(TOTAL(i.total), 2) AS purchasedValue
       FROM purchases p JOIN purchase_items i ON i.purchase_id = p.id
       WHERE p.status <> 'cancelled' AND SUBSTR(p.entry_date, 1, 10) BETWEEN @start AND @end`,
    ).get({ start, end })!,
    // By the shop's clock, to the minute.
    ...statement<Pick<BoughtAndUsed, 'consumedUnits' | 'consumedCost'>>(
      state.db,
      `SELECT ROUND(TOTAL(i.quantity), 6) AS consumedUnits, ROUND(TOTAL(i.quantity * i.unit_cost), 2) AS consumedCost
       FROM internal_consumptions c JOIN internal_consumption_items i ON i.consumption_id = c.id
       WHERE c.status = 'active' AND c.consumption_at >= @start AND c.consumption_at < @after`,
    ).get({ start, after: shiftDate(end, 1) })!,
  }
}
