import { type Fields, idOf, listOf } from '../../../common/fields'
import { storedList, storedRecord } from '../../../common/json'
import { orderLine } from '../../../common/selling/order-line'
import { decorateProductRows } from '../../catalog/decorate'
import { productsByIds } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { inboxRow } from '../../online-orders/inbox'
import { goodsOfLine } from '../../online-orders/line-product'
import { chargedOrderIds } from '../../online-orders/sale-of-order'
import { cachedStorefrontProvisioning } from '../provisioning'
import { type Pictures, type StorefrontItem, sizesOf, storefrontItem, withdrawnItem } from './item'

/*
 * The store is told of a product again once it differs from what the store has confirmed: a lost answer or the end of the
 * program in the middle of it leaves nothing behind but work that is still to be done.
 */

/** Differs as soon as the store would show something else of a product. Not all that sells or prices stamps the product. */
const version = `concat_ws('|', p.updated_at, p.price, p.cost, p.stock, p.active, p.storefront_published, p.barcode,
  (SELECT concat_ws(':', sum(active), max(updated_at), sum(stock), sum(price)) FROM product_variants WHERE product_id = p.id),
  CASE p.recipe_enabled WHEN 1 THEN (
    SELECT concat_ws(':', max(part.updated_at), sum(part.stock)) FROM combo_links523
    JOIN products AS part ON part.id = component_id WHERE combo_id = p.id) END)`

/** A product as the store is told of it. Without a version it has left the database. */
export type Goods = {
  id: number
  item: StorefrontItem
  sizes: Fields[]
  version: string | undefined
  /** With its photos: which ones, and how often they had been changed by then. */
  photos?: { signature: string; due: number }
}

/** These products as they are at this moment. */
export function goodsOf(ids: readonly number[], pictures?: Pictures): Goods[] {
  const rows = productsByIds(ids)
  const versions = new Map(
    statement<{ id: number; version: string }>(
      state.db,
      `SELECT id, ${version} AS version FROM products AS p WHERE id IN (SELECT value FROM json_each(?))`,
    )
      .all(JSON.stringify(ids))
      .map(row => [row.id, row.version]),
  )
  const gone = ids.filter(id => !rows.has(id))
  return [
    ...decorateProductRows([...rows.values()]).map(product => {
      const item = storefrontItem(product, pictures)
      return { id: product.id, item, sizes: sizesOf(item, product), version: versions.get(product.id) }
    }),
    ...gone.map(id => ({ id, item: withdrawnItem(id), sizes: [], version: undefined })),
  ]
}

const range = 500

function* ranges(): Generator<{ from: number; to: number }> {
  const last = statement<number>(
    state.db,
    `SELECT max(COALESCE((SELECT max(id) FROM products), 0),
       COALESCE((SELECT max(product_id) FROM storefront_told_products), 0))`,
  )
    .pluck()
    .get()!
  for (let from = 0; from < last; from += range) yield { from, to: from + range }
}

/** The products that the store doesn't have as they are here, some at a time. */
export function* productsToTell(): Generator<number[]> {
  for (const { from, to } of ranges())
    yield statement<number>(
      state.db,
      `SELECT p.id FROM products AS p LEFT JOIN storefront_told_products AS told ON told.product_id = p.id
       WHERE p.id > @from AND p.id <= @to AND told.version IS NOT ${version}
       UNION ALL SELECT product_id FROM storefront_told_products
       WHERE product_id > @from AND product_id <= @to AND NOT EXISTS (SELECT 1 FROM products WHERE id = product_id)
       ORDER BY 1`,
    )
      .pluck()
      .all({ from, to })
}

/** Whatever is for sale is told again: the store may have lost it. */
export function* tellAgain(): Generator<void> {
  setSetting('storefront_told_categories', '')
  for (const { from, to } of ranges()) {
    statement(
      state.db,
      `UPDATE storefront_told_products SET version = '' WHERE product_id > @from AND product_id <= @to AND version <> ''
         AND product_id IN (SELECT id FROM products WHERE id > @from AND id <= @to AND COALESCE(deleted_at, '') = '')`,
    ).run({ from, to })
    yield
  }
}

/** The store has these products as they were then. What was changed meanwhile differs, and goes with the next ones. */
export function noteTold(goods: readonly Goods[]): void {
  const { db } = state
  db.transaction(() => {
    for (const { id, item, version, photos } of goods) {
      if (version === undefined) {
        statement(db, 'DELETE FROM storefront_told_products WHERE product_id = ?').run(id)
        continue
      }
      statement(
        db,
        `INSERT INTO storefront_told_products (product_id, version) VALUES (@id, @version)
         ON CONFLICT (product_id) DO UPDATE SET version = @version, photos = iif(@removed, '', photos)`,
      ).run({ id, version, removed: Number(item.removeImage === true) })
      if (photos) notePhotos(id, photos)
    }
  })()
}

/** The store has these photos. Where others were chosen meanwhile, they are still due. */
export const notePhotos = (id: number, { signature, due }: NonNullable<Goods['photos']>): void =>
  void statement(
    state.db,
    'UPDATE storefront_told_products SET photos = ?, photos_due = iif(photos_due = ?, 0, photos_due) WHERE product_id = ?',
  ).run(signature, due, id)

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
  const before = new Set(storedList<number>(stored))
  const now = new Set(charged)
  const changed = [...before, ...charged].filter(id => !(before.has(id) && now.has(id)))
  const goods = stored ? changed.flatMap(goodsOfOrder) : []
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
  return listOf(order.items)
    .map(item => idOf(goodsOfLine(item, orderLine(item, ''), order).productId))
    .filter(Boolean)
}
