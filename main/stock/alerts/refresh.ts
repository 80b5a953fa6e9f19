import type { stockAlerts } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { boughtGoods, globalLowStockThreshold, thresholdOfRow } from './threshold'

export type LowStockAlertRow = RowOf<typeof stockAlerts> & { name: string; barcode: string | null; sku: string | null }

export const lowStockAlertsEnabled = (): boolean => getSetting('low_stock_alert_enabled') !== '0'

/** The alerts as they stand: what is gone first, then what lacks most. */
export const currentLowStockAlertRows = (): LowStockAlertRow[] =>
  statement<LowStockAlertRow>(
    state.db,
    `SELECT a.*, products.name, products.barcode, products.sku
     FROM stock_alerts a CROSS JOIN products ON products.id = a.product_id
     WHERE a.status IN ('open', 'seen') AND ${boughtGoods}
     ORDER BY a.current_stock > 0, a.threshold - a.current_stock DESC, products.natural_sort_key, a.id`,
  ).all()

/** Opens and closes the low-stock alerts of the whole catalog, and answers with those that are open. */
export function refreshLowStockAlerts(): LowStockAlertRow[] {
  if (!state.databaseOpen) return []
  refresh('TRUE', null)
  return lowStockAlertsEnabled() ? currentLowStockAlertRows() : []
}

/** The same for products whose stock moved. Nobody there looks at the others. */
export function refreshLowStockAlertsForProducts(productIds: readonly number[]): void {
  if (state.databaseOpen && productIds.length)
    refresh('products.id IN (SELECT value FROM json_each(@ids))', JSON.stringify(productIds))
}

/**
 * Writes only what changed: a list that is read again and again costs the disk nothing. An alert that somebody has seen
 * stays seen for as long as the product is low. No index knows which products are low, and reading the table in its own
 * order takes half the time. The plus has the few alerts read first, and not every product.
 */
function refresh(among: string, ids: string | null): void {
  const { db } = state
  const stamp = now()
  const visible = `status IN ('open', 'seen')`
  const ofThem = ids === null ? 'TRUE' : 'product_id IN (SELECT value FROM json_each(@ids))'
  if (!lowStockAlertsEnabled()) {
    statement(
      db,
      `UPDATE stock_alerts SET status = 'disabled', updated_at = @stamp WHERE ${visible} AND ${ofThem}`,
    ).run({ stamp, ids })
    return
  }
  const values = { stamp, ids, threshold: globalLowStockThreshold() }
  db.transaction(() => {
    statement(
      db,
      `UPDATE stock_alerts SET status = 'resolved', threshold = ${thresholdOfRow}, current_stock = products.stock,
         replenished_at = @stamp, updated_at = @stamp
       FROM products WHERE products.id = +product_id AND ${ids === null ? visible : "status <> 'resolved'"} AND ${ofThem}
         AND NOT (${boughtGoods} AND products.stock <= ${thresholdOfRow})`,
    ).run(values)
    statement(
      db,
      `INSERT INTO stock_alerts (product_id, threshold, current_stock, unit, created_at, updated_at)
       SELECT products.id, ${thresholdOfRow}, products.stock, COALESCE(NULLIF(products.unit, ''), 'UN'), @stamp, @stamp
       FROM products NOT INDEXED WHERE products.stock <= ${thresholdOfRow} AND ${boughtGoods} AND ${among}
       ON CONFLICT (product_id) DO UPDATE SET threshold = excluded.threshold, current_stock = excluded.current_stock,
         unit = excluded.unit, status = iif(status = 'seen', 'seen', 'open'), replenished_at = NULL,
         updated_at = excluded.updated_at
       WHERE status NOT IN ('open', 'seen') OR threshold <> excluded.threshold
         OR current_stock <> excluded.current_stock OR unit IS NOT excluded.unit`,
    ).run(values)
  })()
}
