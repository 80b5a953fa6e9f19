import { storedRecord } from '../../../common/json'
import { type purchases, supplierProducts } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'

/** What a purchase changed between a supplier and a product, so that taking it back can undo it. */
export type SupplierEffect = {
  productId: number
  supplierId: number
  /** Who supplied the product before. */
  previousSupplierId: number | null
  /** Their price and code as they were; null where the two had nothing to do with each other. */
  before: RowOf<typeof supplierProducts> | null
  /** The latest change by this purchase. What was edited afterwards is somebody's own and stays. */
  stamp: string
}

/** Keeps what stood there before the purchase touched it; a later line of the same product only moves the stamp. */
export function rememberSupplierEffect(
  purchaseId: number,
  productId: number,
  supplierId: number,
  previousSupplierId: number | null,
  stamp: string,
): void {
  if (!productId || !supplierId) return
  const { db } = state
  // A long invoice has hundreds of them: the database adds one without handing over all the others.
  const effects = "CASE WHEN json_valid(supplier_effects_json) THEN supplier_effects_json ELSE '{}' END"
  const at = { purchaseId, path: `$."${supplierId}:${productId}"` }
  const isKnown = statement(
    db,
    `UPDATE purchases SET supplier_effects_json = json_set(${effects}, @path || '.stamp', @stamp)
     WHERE id = @purchaseId AND json_type(${effects}, @path) IS NOT NULL`,
  ).run({ ...at, stamp }).changes
  if (isKnown) return
  const effect: SupplierEffect = {
    productId,
    supplierId,
    previousSupplierId: previousSupplierId || null,
    before:
      statement<RowOf<typeof supplierProducts>>(
        db,
        'SELECT * FROM supplier_products WHERE supplier_id = ? AND product_id = ?',
      ).get(supplierId, productId) ?? null,
    stamp,
  }
  statement(
    db,
    `UPDATE purchases SET supplier_effects_json = json_insert(${effects}, @path, json(@effect)) WHERE id = @purchaseId`,
  ).run({ ...at, effect: JSON.stringify(effect) })
}

type Changed = Pick<RowOf<typeof purchases>, 'id' | 'supplier_effects_json' | 'updated_at'>

/**
 * Gives back what these purchases changed between suppliers and products, and answers how many links it gave back. A
 * product that was linked to one supplier after another walks the same way back, so the last link comes first. Runs inside
 * the caller's transaction, when the purchases' own lines are gone.
 */
export function restoreSupplierEffects(changed: readonly Changed[], stamp: string): number {
  const newestFirst = [...changed].sort((one, other) => other.id - one.id)
  const effects = newestFirst.flatMap(({ supplier_effects_json, updated_at }) =>
    Object.values(storedRecord<Record<string, SupplierEffect>>(supplier_effects_json))
      .flatMap(effect => (effect ? [{ ...effect, stamp: effect.stamp || updated_at }] : []))
      .reverse(),
  )
  return effects.filter(effect => giveBack(effect, stamp)).length
}

/** Answers whether the two had a link to give back. */
function giveBack({ productId, supplierId, previousSupplierId, before, ...effect }: SupplierEffect, stamp: string) {
  const { db } = state
  const values = { productId, supplierId }
  const boughtAgain = statement(
    db,
    `SELECT 1 FROM purchase_items i JOIN purchases p ON p.id = i.purchase_id
     WHERE i.product_id = @productId AND p.supplier_id = @supplierId LIMIT 1`,
  ).get(values)
  const link = statement<RowOf<typeof supplierProducts>>(
    db,
    'SELECT * FROM supplier_products WHERE supplier_id = @supplierId AND product_id = @productId',
  ).get(values)
  if (boughtAgain || (link && link.updated_at > effect.stamp)) return false

  if (link)
    updateRow(db, supplierProducts, link.id, {
      ...(before
        ? {
            supplier_code: before.supplier_code ?? '',
            unit_cost: before.unit_cost ?? 0,
            min_order_quantity: before.min_order_quantity ?? 1,
            last_purchase_at: before.last_purchase_at ?? null,
            note: before.note ?? '',
            active: before.active ?? 1,
          }
        : { active: 0 }),
      updated_at: stamp,
    })
  // Whoever supplied it before may have left the books since.
  statement(
    db,
    `UPDATE products SET cloud_payload_hash = '', cloud_synced_at = '', updated_at = @stamp,
       supplier_id = (SELECT id FROM suppliers WHERE id = @previous AND COALESCE(deleted_at, '') = '')
     WHERE id = @productId AND supplier_id = @supplierId`,
  ).run({ ...values, previous: previousSupplierId || null, stamp })
  return link !== undefined
}
