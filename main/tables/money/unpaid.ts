import { grouped } from '../../../common/grouped'
import { roundCurrency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { openItems } from '../open-bill'
import { inKitchen } from '../tab/kitchen-book'
import type { TableSaveLine } from '../tab/lines'
import type { RestaurantTable, TableItem } from '../types'

/*
 * What guests had and nobody will pay for: so looks a tab whose money went into a pocket. The audit trail names whoever is
 * at this till, whatever name the request brings.
 */

type Dish = Pick<TableItem, 'item_name' | 'quantity' | 'unit_price'>

function note(action: string, { id, code, name }: RestaurantTable, dishes: readonly Dish[], reason?: string): void {
  if (!dishes.length) return
  const total = roundCurrency(dishes.reduce((sum, { quantity, unit_price }) => sum + quantity * unit_price, 0))
  const items = dishes.map(({ quantity, item_name }) => `${quantity} ${item_name}`)
  audit(state.currentOperator?.id, action, { tableId: id, code, name, items, total, reason })
}

/** Asked while the tab still has its dishes. */
export const noteGivenUp = (table: RestaurantTable, reason: string): void =>
  note('delivery.table.given_up', table, openItems(table.id), reason)

/** Of a tab that is saved anew: what the kitchen had of it already, and the tab has no more. */
export function noteTakenOff(
  table: RestaurantTable,
  before: readonly TableItem[],
  after: readonly TableSaveLine[],
): void {
  const sum = (quantities: readonly number[]) => quantities.reduce((all, quantity) => all + quantity, 0)
  const dishes = grouped(
    before.filter(row => !row.returnable_charge),
    ({ product_id, variant_id }) => `${product_id}:${variant_id}`,
  ).map(([, rows]) => {
    const dish = rows[0]!
    // Rows of older versions may not name their only size.
    const left = after.filter(
      ({ productId, variant_id }) =>
        productId === dish.product_id && (dish.variant_id === null || variant_id === dish.variant_id),
    )
    const quantity = decimals(sum(rows.map(inKitchen)) - sum(left.map(line => line.quantity)), 3)
    return { ...dish, quantity }
  })
  note(
    'delivery.table.items_taken_off',
    table,
    dishes.filter(({ quantity }) => quantity > 0),
  )
}
