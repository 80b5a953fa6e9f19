import { afterCatalogChange } from '../../../../main/catalog/after-change'
import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { shelfGoods } from '../../../../main/stock/away/documents'
import type { ShelfGoods } from '../../../../main/stock/away/taken-from-shelf'
import { moveGoods } from '../../../../main/stock/movement'
import { isCharged } from '../../common/states'
import { partsOf, repairsAway } from './away'
import { orderRow } from './read'

/**
 * No sale takes the parts of a repair that costs nothing. They leave the stock when the device is handed over, and are there
 * again if the order goes on after all. Part of the transaction that changes the order; answers whose stock moved.
 */
export function settleFreeParts(orderId: number, before: string | undefined, stamp: string): number[] {
  const order = orderRow(orderId)!
  const reason = `Peças da ${order.order_number}, entregue sem cobrança`
  const taken = statement<ShelfGoods>(
    state.db,
    `SELECT product_id, COALESCE(variant_id, 0) AS variant_id, -SUM(quantity) AS quantity FROM stock_adjustments
     WHERE reason = ? GROUP BY product_id, variant_id HAVING ABS(SUM(quantity)) > 0.000001`,
  ).all(reason)
  const isGone = order.status === 'delivered' && !isCharged(order)
  // Handed over by a version that left the stock alone: somebody has counted it since.
  if (isGone && before === 'delivered' && !taken.length) return []
  const due = isGone ? shelfGoods(partsOf(order.id).map(part => ({ ...part, document: '' }))) : []
  const moves = new Map<string, ShelfGoods>()
  for (const [sign, list] of [[1, taken] as const, [-1, due] as const])
    for (const { product_id, variant_id, quantity } of list) {
      const key = `${product_id}:${variant_id}`
      moves.set(key, { product_id, variant_id, quantity: (moves.get(key)?.quantity ?? 0) + sign * quantity })
    }
  return [...moves.values()].flatMap(({ product_id, variant_id, quantity }) => {
    if (Math.abs(quantity) < 0.000001) return []
    moveGoods(product_id, quantity, { reason, stamp, variantId: variant_id || null })
    return product_id
  })
}

export function tellFreeParts(ids: readonly number[]): void {
  if (ids.length)
    afterCatalogChange({ ids, reason: 'das peças de um conserto sem cobrança', source: 'repair-parts', images: false })
}

/** Once: an older version held what a count had noted of such a repair for ever. Those parts don't come back. */
export const settleOldFreeParts = (db: Db): void =>
  void db.exec(`DELETE FROM stock_counted_away WHERE document IN (
    SELECT '${repairsAway.kind}:' || id FROM technical_service_orders
    WHERE status = 'delivered' AND COALESCE(paid_at, '') = '')`)
