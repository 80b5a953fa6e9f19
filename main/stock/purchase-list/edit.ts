/*
 * Every change to the purchase list passes through these functions: adding, changing one item or
 * several, taking off, and working the recommendations out anew. Input is checked first or inside
 * the transaction, where an error undoes all that was written. What has been written is then
 * followed by answer, which schedules the sync and returns the list read afresh, so callers get
 * the whole list and not only the changed item. The source column carries the state between calls:
 * it tells planned, recommended, adjusted and dismissed rows apart.
 */
import { scheduleOperationalSync } from '../../changes/schedule'
import { purchaseListItems } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { shortText } from '../entry/lines'
import { knownSupplier } from '../lots/receive'
import { followStock, listed, type PurchaseListItem } from './automatic'
import { assertWhole, costOf, exact, purchaseGoods, purchaseListOptions, quantityOf } from './goods'
import { purchaseListData } from './list'
import type { PurchaseListData } from './types'

type Typed = number | string
type SupplierChoice = Typed | null

/** Whole ids, each once. */
export const itemIds = (ids: unknown): number[] => [
  ...new Set(
    [ids]
      .flat()
      .map(Number)
      .filter(id => Number.isSafeInteger(id) && id > 0),
  ),
]

/**
 * Zero counts as given, so a cost of 0 can be set on purpose, while an empty field cannot.
 */
const isGiven = (value: unknown): boolean => value !== undefined && value !== null && value !== ''

/**
 * Null, an empty field and "none" all give no supplier; any other choice is checked by
 * knownSupplier, which refuses an id such as 99 that no supplier has.
 */
const supplierOf = (choice: unknown): number | null =>
  isGiven(choice) && choice !== 'none' ? knownSupplier(Number(choice) || null) : null

/**
 * Runs after the write is committed. Reading the list also follows the stock, so more may differ
 * than the caller asked for.
 */
function answer(): PurchaseListData {
  scheduleOperationalSync('da lista de compras')
  return purchaseListData()
}

export type PurchaseListAddition = {
  productId: number
  variantId?: number | null
  /**
   * What is still to be bought, not counting what has already arrived.
   */
  quantity: Typed
  supplierId?: SupplierChoice
  note?: string
}

/** Plans a purchase. What is on the list already is planned anew, and what was taken off may come back by itself again. */
export function addToPurchaseList(addition: PurchaseListAddition): PurchaseListData {
  const { db } = state
  const goods = purchaseGoods(addition.productId, addition.variantId)
  const { product, size } = goods
  const quantity = quantityOf(addition.quantity)
  assertWhole(quantity, goods)
  const note = shortText(addition.note)
  const updated_at = now()
  const same = { product: product.id, size: size?.id ?? 0, stamp: updated_at }
  // NULL never equals NULL in SQL, so a product without sizes is compared as size 0.
  const isSame = 'product_id = @product AND COALESCE(variant_id, 0) = @size'
  // An immediate transaction takes the write lock before it reads, so the known item cannot change
  // between its lookup and its update.
  db.transaction(() => {
    statement(
      db,
      `UPDATE purchase_list_items SET source = 'dismissed_replaced500', updated_at = @stamp
       WHERE ${isSame} AND source = 'dismissed500'`,
    ).run(same)
    // If several listed rows match, the newest is planned anew and the others stay as they are.
    const known = statement<PurchaseListItem>(
      db,
      `SELECT * FROM purchase_list_items WHERE ${isSame} AND ${listed} ORDER BY id DESC LIMIT 1`,
    ).get(same)
    // The stored quantity includes what was received: with 3 received, adding 4 stores 7 and
    // leaves 4 pending. The former pending amount is replaced, not increased.
    const planned = {
      requested_quantity: exact(quantity + (known?.received_quantity ?? 0)),
      supplier_id: supplierOf(addition.supplierId) ?? usualSupplier(product.id),
      note,
      source: 'manual',
      updated_at,
    }
    // A known item keeps its unit cost. A new one takes the cost of its size, or that of the
    // product when the size has none or 0.
    if (known) updateRow(db, purchaseListItems, known.id, planned)
    else
      insertRow(db, purchaseListItems, {
        ...planned,
        product_id: product.id,
        variant_id: size?.id ?? null,
        unit_cost: size?.cost || product.cost || 0,
        created_at: updated_at,
      })
  }).immediate()
  return answer()
}

/** From whom a product comes, if the shop still has him. */
const usualSupplier = (productId: number): number | null =>
  statement<{ id: number }>(
    state.db,
    'SELECT suppliers.id FROM products JOIN suppliers ON suppliers.id = supplier_id WHERE products.id = ?',
  ).get(productId)?.id ?? null

/** What is left out stays as it is. */
export type PurchaseListChange = {
  /**
   * The whole planned quantity, received part included, unlike the quantity of an addition.
   */
  quantity?: Typed
  unitCost?: Typed
  /**
   * For a single item, null and an empty field clear the supplier; only undefined leaves him.
   */
  supplierId?: SupplierChoice
  note?: string
  /**
   * Only "ordered" and "cancelled" have an effect.
   */
  status?: string
}

export function changePurchaseListItem({
  listId,
  ...change
}: PurchaseListChange & { listId: number }): PurchaseListData {
  // Looking the item up first makes a vanished one an error; the removal itself would just match
  // no row. Other fields sent along are not applied.
  if (change.status === 'cancelled') return removeFromPurchaseList({ listId: listedItem(listId).id })
  state.db.transaction(() => changeItem(listId, change)).immediate()
  return answer()
}

export type PurchaseListBulkChange = Omit<PurchaseListChange, 'status'> & { listIds: readonly number[] }

/** The same change of many items: of all or of none. Here an empty field is none, and "none" is no supplier. */
export function changePurchaseListItems({ listIds, ...typed }: PurchaseListBulkChange): PurchaseListData {
  const ids = itemIds(listIds)
  if (!ids.length) throw new Error('Selecione ao menos um item.')
  const { quantity, unitCost, supplierId, note } = typed
  // Dropping empty fields here keeps changeItem from clearing suppliers or notes: a quantity of ""
  // with supplier "none" becomes a change of the supplier alone.
  const change = Object.fromEntries(
    Object.entries({ quantity, unitCost, supplierId, note }).filter(([, value]) => isGiven(value)),
  )
  if (!Object.keys(change).length) throw new Error('Informe ao menos uma alteração.')
  state.db
    .transaction(() => {
      for (const id of ids) changeItem(id, change)
    })
    .immediate()
  return answer()
}

function listedItem(listId: number): PurchaseListItem {
  const item = statement<PurchaseListItem>(
    state.db,
    `SELECT * FROM purchase_list_items WHERE id = ? AND ${listed}`,
  ).get(Number(listId))
  if (!item) throw new Error(gone)
  return item
}

function changeItem(listId: number, change: PurchaseListChange): void {
  const item = listedItem(listId)
  const options = purchaseListOptions({ productId: item.product_id })
  const requested_quantity = isGiven(change.quantity) ? quantityOf(change.quantity) : item.requested_quantity
  // Only a new quantity must be whole, so an item that already holds a fraction can still get a
  // note.
  if (requested_quantity !== item.requested_quantity) assertWhole(requested_quantity, options)
  // With 3 received, 3 is refused and 4 leaves 1 to buy.
  if (requested_quantity <= item.received_quantity)
    throw new Error('A quantidade planejada deve ser maior que a quantidade já recebida.')
  // A condition that fails spreads nothing, so its column is not written. A recommendation changed
  // by hand becomes "automatic_custom", which stops the stock from overwriting it.
  updateRow(state.db, purchaseListItems, item.id, {
    requested_quantity,
    ...(isGiven(change.unitCost) && { unit_cost: costOf(change.unitCost) }),
    ...(change.supplierId !== undefined && { supplier_id: supplierOf(change.supplierId) }),
    ...(change.note !== undefined && { note: shortText(change.note) }),
    ...(change.status === 'ordered' && { status: 'ordered' }),
    ...(item.source === 'automatic' && { source: 'automatic_custom' }),
    updated_at: now(),
  })
}

/** Somebody else was faster. */
export const gone = 'Este item já foi recebido ou retirado. Atualize a lista.'

export type PurchaseListRemoval = { listId?: number; listIds?: readonly number[]; all?: boolean }

/** Takes items off the list. Until somebody adds them or recalculates, they don't come back by themselves. */
export function removeFromPurchaseList({ listId, listIds, all }: PurchaseListRemoval): PurchaseListData {
  const { db } = state
  const ids = itemIds(listIds ?? listId)
  if (all !== true && !ids.length) throw new Error('Selecione ao menos um item.')
  // What has run low since the list was shown is on it, too.
  if (all === true) followStock()
  // The ids travel as one JSON text, so the statement is the same for one item or a thousand; the
  // flag is made a number because SQLite binds no booleans.
  statement(
    db,
    `UPDATE purchase_list_items SET status = 'cancelled', source = 'dismissed500', updated_at = @stamp
     WHERE ${listed} AND (@all OR id IN (SELECT value FROM json_each(@ids)))`,
  ).run({ stamp: now(), all: Number(all === true), ids: JSON.stringify(ids) })
  return answer()
}

/** Forgets what was taken off and what was changed of the recommendations, and works them out anew. */
export function recalculatePurchaseList(): PurchaseListData {
  const { db } = state
  const stamp = now()
  db.transaction(() => {
    // Adjusted items that are ordered or partly received keep their figures, and manual ones are
    // not touched. The new quantities come only when answer follows the stock.
    for (const change of [
      "source = 'dismissed_reset500', updated_at = ? WHERE source = 'dismissed500'",
      "source = 'automatic', updated_at = ? WHERE source = 'automatic_custom' AND status = 'open' AND received_quantity = 0",
    ])
      statement(db, `UPDATE purchase_list_items SET ${change}`).run(stamp)
  }).immediate()
  return answer()
}
