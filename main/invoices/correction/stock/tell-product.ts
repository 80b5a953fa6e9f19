import { setCost } from '../../../catalog/price-and-stock/cost'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { linkSupplier } from '../../../stock/suppliers/links'
import type { Place } from './line'
import type { Run } from './run'
import type { Item } from './typed'

/** The product now comes from this invoice: what it costs, who supplies it, and where it is listed. */
export function tellProduct(
  { product, size, action }: Place,
  unitCost: number,
  item: Item,
  { invoice, purchase, supplierId, stamp }: Run,
): void {
  const [productId, purchaseId] = [product.id, purchase.id]
  if (unitCost > 0) setCost(productId, size, unitCost, stamp)
  if (supplierId) {
    const note = 'Vinculado pela nota de entrada'
    const supplierCode = item.supplier_product_code
    linkSupplier({ purchaseId, productId, supplierId, unitCost, supplierCode, note, stamp })
  }
  statement(
    state.db,
    `INSERT INTO purchase_invoice_product_links
       (purchase_invoice_id, purchase_id, product_id, effect, linked_at, source_access_key, source_number)
     VALUES (@id, @purchaseId, @productId, @effect, @stamp, @access_key, @number)
     ON CONFLICT (purchase_invoice_id, product_id) DO UPDATE SET linked_at = @stamp,
       effect = CASE WHEN 'created' IN (effect, excluded.effect) THEN 'created' ELSE 'updated' END`,
  ).run({ ...invoice, purchaseId, productId, effect: action === 'created' ? 'created' : 'updated', stamp })
}
