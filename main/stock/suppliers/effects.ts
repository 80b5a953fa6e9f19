import { storedRecord } from '../../../common/json'
import { purchases, type supplierProducts } from '../../database/schema/stock'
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
  const { db } = state
  const purchase = statement<{ effects: string }>(
    db,
    'SELECT supplier_effects_json AS effects FROM purchases WHERE id = ?',
  ).get(purchaseId)
  if (!purchase || !productId || !supplierId) return
  const effects = storedRecord<Record<string, SupplierEffect>>(purchase.effects)
  const key = `${supplierId}:${productId}`
  const known = effects[key]
  const effect: SupplierEffect = known
    ? { ...known, stamp }
    : {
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
  updateRow(db, purchases, purchaseId, { supplier_effects_json: JSON.stringify({ ...effects, [key]: effect }) })
}

/**
 * Gives back what these purchases changed between suppliers and products, the newest change first, and answers how many
 * links it gave back. Runs inside the caller's transaction.
 */
export function restoreSupplierEffects(
  _purchases: readonly Pick<RowOf<typeof purchases>, 'id' | 'supplier_effects_json' | 'updated_at'>[],
  _stamp: string,
): number {
  throw new Error('A exclusão da nota de entrada ainda não está disponível.')
}
