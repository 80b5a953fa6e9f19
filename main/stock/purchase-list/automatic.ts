import { inSizes } from '../../catalog/price-and-stock/sizes'
import { products } from '../../database/schema/catalog'
import { purchaseListItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow, lastId, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { smartPurchaseRecommendation } from '../alerts/recommendation'
import { boughtGoods, globalLowStockThreshold, thresholdOfRow } from '../alerts/threshold'
import { unitOf } from './goods'

export type PurchaseListItem = RowOf<typeof purchaseListItems>

/** What the stock and the product say of a purchase. */
const followed = ['requested_quantity', 'unit_cost', 'supplier_id'] as const

type Planned = Pick<
  PurchaseListItem,
  'id' | 'product_id' | 'variant_id' | 'source' | 'status' | 'received_quantity' | (typeof followed)[number]
>

/** Still to be bought. */
export const listed = "status IN ('open', 'ordered')"

/** Nobody has changed it, ordered it or received any of it: it follows the stock, and costs what the product does. */
export const untouched = ({
  source,
  status,
  received_quantity,
}: Pick<PurchaseListItem, 'source' | 'status' | 'received_quantity'>): boolean =>
  source === 'automatic' && status === 'open' && received_quantity === 0

const keyOf = ({ product_id, variant_id }: Pick<PurchaseListItem, 'product_id' | 'variant_id'>) =>
  `${product_id}:${variant_id || ''}`

/**
 * Brings the list in line with the stock: what has run low is on it with as much as is needed, and goes again when there
 * is enough. What somebody planned stays as it is, and what somebody took off stays away.
 */
export function followStock(): void {
  // A report shows the list as whoever asked for it has brought it up to date.
  if (!state.db.readonly) state.db.transaction(() => [...following(Number.POSITIVE_INFINITY)])()
}

const writtenAtOnce = 500

/** The same for whoever has time: thousands of new goods at once would hold up the till. */
export function* followStockInPieces(): Generator<unknown> {
  const work = following(writtenAtOnce)
  while (!state.db.transaction(() => work.next().done)()) yield
}

function* following(atOnce: number): Generator<unknown> {
  retireGone()
  yield
  const low = new Map<string, LowGoods>()
  const last = lastId(state.db, products)
  for (let from = 0; from < last; from += readAtOnce) {
    for (const goods of lowGoods(from)) low.set(keyOf(goods), goods)
    yield
  }
  // Each time with the list as it is by then: somebody may have changed it between two pieces.
  for (let most = listedItems().length + low.size; most > 0 && followLow(low, atOnce) === atOnce; most -= atOnce) yield
}

const listedItems = () =>
  statement<Planned>(
    state.db,
    `SELECT id, product_id, variant_id, source, status, received_quantity, ${followed.join(', ')}
     FROM purchase_list_items WHERE ${listed} ORDER BY id DESC`,
  ).all()

/** Writes so many of the differences between the list and what has run low, and says how many it wrote. */
function followLow(low: ReadonlyMap<string, LowGoods>, most: number): number {
  const { db } = state
  const stamp = now()
  const planned = new Set<string>()
  let written = 0
  for (const item of listedItems()) {
    const key = keyOf(item)
    const needed = low.get(key)
    const isNewest = !planned.has(key)
    planned.add(key)
    if (written === most || !untouched(item)) continue
    const differs = isNewest && followed.some(column => item[column] !== needed?.[column])
    if (needed && !differs) continue
    const { requested_quantity, unit_cost, supplier_id } = needed ?? item
    const change = needed ? { requested_quantity, unit_cost, supplier_id } : { status: 'cancelled' }
    updateRow(db, purchaseListItems, item.id, { ...change, updated_at: stamp })
    written++
  }
  for (const [key, goods] of low) {
    if (written === most) break
    if (planned.has(key) || wasTakenOff(goods)) continue
    insertRow(db, purchaseListItems, { ...goods, source: 'automatic', created_at: stamp, updated_at: stamp })
    written++
  }
  return written
}

/** Products and sizes that the shop has given up, and sizes of what now shares one stock. */
function retireGone(): void {
  statement(
    state.db,
    `UPDATE purchase_list_items SET status = 'cancelled', updated_at = ?
     WHERE ${listed} AND NOT EXISTS (
       SELECT 1 FROM products WHERE id = product_id AND active = 1 AND COALESCE(deleted_at, '') = ''
         AND COALESCE(product_type, '') <> 'service'
         AND (COALESCE(variant_id, 0) <= 0 OR (fraction_sale_enabled <> 1 AND EXISTS (
           SELECT 1 FROM product_variants size
           WHERE size.id = purchase_list_items.variant_id AND size.product_id = products.id AND size.active = 1))))`,
  ).run(now())
}

type LowGoods = Pick<PurchaseListItem, 'product_id' | 'variant_id' | 'supplier_id' | 'requested_quantity' | 'unit_cost'>

type Stocked = Omit<LowGoods, 'requested_quantity'> & {
  stock: number
  min_stock: number
  max_stock: number
  unit: string | null
  product_type: string | null
  fraction_sale_enabled: number
}

const readAtOnce = 10_000

/** What of the next products has run low, each with how much to buy: products, or the sizes of those that are sold in sizes. */
function lowGoods(from: number): LowGoods[] {
  const threshold = globalLowStockThreshold()
  const ofProduct = 'products.unit, products.product_type, products.fraction_sale_enabled'
  // A supplier whom an older file names and no longer has would keep everything off the list.
  const supplier = '(SELECT id FROM suppliers WHERE id = products.supplier_id) AS supplier_id'
  return statement<Stocked>(
    state.db,
    `SELECT products.id AS product_id, NULL AS variant_id, ${supplier}, products.cost AS unit_cost,
       products.stock, products.min_stock, products.max_stock, ${ofProduct}
     FROM products NOT INDEXED
     WHERE products.id > @from AND products.id <= @from + ${readAtOnce}
       AND products.stock <= ${thresholdOfRow} + 0.000001 AND ${boughtGoods} AND NOT ${inSizes}
     UNION ALL
     SELECT products.id, size.id, ${supplier}, iif(size.cost > 0, size.cost, products.cost),
       size.stock, size.min_stock, 0, ${ofProduct}
     FROM product_variants size CROSS JOIN products ON products.id = size.product_id
     WHERE size.product_id > @from AND size.product_id <= @from + ${readAtOnce}
       AND size.active = 1 AND size.stock <= iif(size.min_stock > 0, size.min_stock, @threshold) + 0.000001
       AND ${boughtGoods} AND products.fraction_sale_enabled <> 1`,
  )
    .all({ threshold, from })
    .map(goods => {
      const { product_id, variant_id, supplier_id, unit_cost, stock, min_stock, max_stock } = goods
      const { fraction_sale_enabled } = goods
      const counted = { stock, min_stock, max_stock, fraction_sale_enabled, unit: unitOf(goods) }
      const requested_quantity = smartPurchaseRecommendation(counted, threshold).suggested_quantity
      return { product_id, variant_id, supplier_id, unit_cost, requested_quantity }
    })
}

/** Taking a product off the list keeps all of its sizes away. */
const wasTakenOff = ({ product_id, variant_id }: LowGoods): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM purchase_list_items
     WHERE product_id = ? AND source = 'dismissed500' AND COALESCE(variant_id, 0) IN (0, ?)`,
  ).get(product_id, variant_id ?? 0) !== undefined
