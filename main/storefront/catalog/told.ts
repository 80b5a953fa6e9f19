import { type Fields, idOf, listOf } from '../../../common/fields'
import { parsed, storedRecord } from '../../../common/json'
import { orderLine } from '../../../common/selling/order-line'
import { statement } from '../../database/statements'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { inboxRow } from '../../online-orders/inbox'
import { goodsOfLine } from '../../online-orders/line-product'
import { chargedOrderIds } from '../../online-orders/sale-of-order'
import { cachedStorefrontProvisioning } from '../provisioning'

/*
 * The store is told of a product again once it differs from what the store has confirmed: a lost answer or the end of the
 * program in the middle of it leaves nothing behind but work that is still to be done.
 */

/** Differs as soon as the store would show something else of a product. Not all that sells or prices stamps the product. */
const version = `concat_ws('|', p.updated_at, p.price, p.cost, p.stock, p.active, p.storefront_published, p.barcode,
  (SELECT concat_ws(':', count(*), max(updated_at), sum(stock), sum(price)) FROM product_variants WHERE product_id = p.id),
  CASE p.recipe_enabled WHEN 1 THEN (
    SELECT concat_ws(':', max(part.updated_at), sum(part.stock)) FROM combo_links523
    JOIN products AS part ON part.id = component_id WHERE combo_id = p.id) END)`

export type Versions = ReadonlyMap<number, string>

/** These products as they are now. Those that are gone are not among them. */
export const versionsOf = (ids: readonly number[]): Versions =>
  new Map(
    statement<{ id: number; version: string }>(
      state.db,
      `SELECT id, ${version} AS version FROM products AS p WHERE id IN (SELECT value FROM json_each(?))`,
    )
      .all(JSON.stringify(ids))
      .map(row => [row.id, row.version]),
  )

const range = 500

/** The products that the store is to hear of, some at a time: all that are for sale, or those that differ. */
export function* productsToTell(everything: boolean): Generator<number[]> {
  const { db } = state
  const last = statement<number>(
    db,
    `SELECT max(COALESCE((SELECT max(id) FROM products), 0),
       COALESCE((SELECT max(product_id) FROM storefront_told_products), 0))`,
  )
    .pluck()
    .get()!
  for (let from = 0; from < last; from += range)
    yield statement<number>(
      db,
      `SELECT p.id FROM products AS p LEFT JOIN storefront_told_products AS told ON told.product_id = p.id
       WHERE p.id > @from AND p.id <= @to
         AND (told.version IS NOT ${version} OR (@everything AND COALESCE(p.deleted_at, '') = ''))
       UNION ALL SELECT product_id FROM storefront_told_products
       WHERE product_id > @from AND product_id <= @to AND NOT EXISTS (SELECT 1 FROM products WHERE id = product_id)
       ORDER BY 1`,
    )
      .pluck()
      .all({ from, to: from + range, everything: Number(everything) })
}

/** The store has these products as they were then. */
export function noteTold(ids: readonly number[], versions: Versions): void {
  const { db } = state
  db.transaction(() => {
    for (const id of ids) {
      const version = versions.get(id)
      if (version === undefined) statement(db, 'DELETE FROM storefront_told_products WHERE product_id = ?').run(id)
      else
        statement(
          db,
          `INSERT INTO storefront_told_products (product_id, version) VALUES (?, ?)
           ON CONFLICT (product_id) DO UPDATE SET version = excluded.version WHERE version <> excluded.version`,
        ).run(id, version)
    }
  })()
}

/** Another store knows nothing yet, and after another Host its numbers mean other goods. */
export function forgetOtherStore(): void {
  const { slug = '' } = cachedStorefrontProvisioning()
  const store = JSON.stringify([slug, getSetting('host_device_id'), getSetting('host_assigned_at')])
  if (getSetting('storefront_told_store') === store) return
  state.db
    .transaction(() => {
      state.db.exec('DELETE FROM storefront_told_products')
      setSetting('storefront_told_categories', '')
      setSetting('storefront_told_orders', '')
      setSetting('storefront_told_store', store)
    })
    .immediate()
}

/**
 * The store holds back what is ordered until it hears that a till has charged it, and hears that with the goods. The stock
 * of another till's sale may have come, and gone out, before the sale itself: then the goods go once more.
 */
export function noteChargedOrders(): void {
  const stored = getSetting('storefront_told_orders')
  const charged = chargedOrderIds()
  const text = JSON.stringify(charged)
  if (text === stored) return
  const before = new Set(listOf<number>(parsed(stored)))
  const now = new Set(charged)
  const changed = stored ? [...before.symmetricDifference(now)] : []
  const goods = changed.flatMap(goodsOfOrder)
  state.db
    .transaction(() => {
      statement(
        state.db,
        `UPDATE storefront_told_products SET version = '' WHERE product_id IN (SELECT value FROM json_each(?))`,
      ).run(JSON.stringify(goods))
      setSetting('storefront_told_orders', text)
    })
    .immediate()
}

function goodsOfOrder(orderId: number): number[] {
  const order = storedRecord(inboxRow(orderId)?.order_json)
  return listOf<Fields>(order.items)
    .map(item => idOf(goodsOfLine(item, orderLine(item, ''), order).productId))
    .filter(Boolean)
}
