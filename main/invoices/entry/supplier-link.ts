import type { ProductRow } from '../../catalog/product-rows'
import { products } from '../../database/schema/catalog'
import type { supplierProducts } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { linkSupplier } from '../../stock/suppliers/links'
import type { EarlierLine } from './earlier-lines'
import type { Entry } from './entry'
import type { Line } from './line'

/**
 * The product now comes from this supplier, at this price. A line that enters just as it did the last time (`asBefore`)
 * says nothing new: whoever supplies its goods since then goes on doing so.
 */
export function linkLineSupplier(
  { match, unitValue }: Line,
  product: ProductRow,
  asBefore: EarlierLine | undefined,
  { supplier, purchaseId, stamp }: Entry,
): void {
  if (!supplier) return
  const { db } = state
  if (asBefore) {
    const link = statement<Pick<RowOf<typeof supplierProducts>, 'updated_at'>>(
      db,
      'SELECT updated_at FROM supplier_products WHERE supplier_id = ? AND product_id = ?',
    ).get(supplier.id, product.id)
    // Taking the earlier entry back has left alone what was bought or edited since.
    if (link && link.updated_at !== stamp) return
  }
  linkSupplier({
    purchaseId,
    productId: product.id,
    supplierId: supplier.id,
    unitCost: unitValue,
    supplierCode: match.supplierCode,
    note: 'Importado da NF-e',
    stamp,
  })
  if (asBefore && asBefore.usual_supplier_id !== supplier.id)
    updateRow(db, products, product.id, { supplier_id: asBefore.usual_supplier_id })
}
