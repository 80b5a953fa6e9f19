import { partsOfKits } from '../../../../../main/catalog/kits'
import { partWarranties } from '../../../../../main/database/schema/autoparts'
import { hostCopyOf } from '../../../../../main/database/schema/history-names'
import { statement } from '../../../../../main/database/statements'
import { updateRow } from '../../../../../main/database/write-row'
import { state } from '../../../../../main/frame/state'
import { moveGoods } from '../../../../../main/stock/movement'
import type { ListedWarranty } from './list'

/** By which the other computers know what a claim has moved; the product follows. */
export const movementKey = ({ protocol, created_at }: Pick<ListedWarranty, 'protocol' | 'created_at'>): string =>
  `warranty:${protocol}:${Date.parse(created_at)}:`

/**
 * Puts a part that came back into the stock again, once its claim is approved, and answers the goods that were moved. The
 * movement's key names the claim: a copy of the database that is put back and approved anew tells the other computers
 * nothing that they know. Of a kit its parts lie on the shelf.
 */
export function putBack(claim: ListedWarranty, stamp: string): number[] {
  const { id, protocol, product_id, quantity } = claim
  if (!claim.return_to_stock || claim.status !== 'approved' || claim.stock_returned_at) return []
  const parts = partsOfKits(state.db, [product_id!], { settled: true }).get(product_id!) ?? []
  const goods = parts.length
    ? parts.map(part => ({ productId: part.component_product_id, by: part.quantity * quantity }))
    : [{ productId: product_id!, by: quantity }]
  const variantId = parts.length ? null : soldSize(claim)
  for (const { productId, by } of goods)
    moveGoods(productId, by, {
      variantId,
      reason: `Garantia ${protocol}: peça de volta ao estoque`,
      syncKey: movementKey(claim) + productId,
      stamp,
    })
  updateRow(state.db, partWarranties, id, { stock_returned_at: stamp })
  return goods.map(({ productId }) => productId)
}

/** The receipt knows which size or colour came back. Another register calls it by the name that all of them know. */
function soldSize({ sale_id, other_sale_number, product_id }: ListedWarranty): number | null {
  const sold = sale_id
    ? statement<number>(
        state.db,
        'SELECT variant_id FROM sale_items WHERE sale_id = ? AND product_id = ? AND variant_id > 0 ORDER BY id LIMIT 1',
      )
    : statement<number>(
        state.db,
        `SELECT size.id FROM ${hostCopyOf('sales')} sale JOIN ${hostCopyOf('sale_items')} item ON item.sale_id = sale.id
           JOIN product_variants size ON size.cloud_sync_key = item.variant_cloud_sync_key
         WHERE sale.number = ? AND size.product_id = ? AND size.cloud_sync_key <> '' ORDER BY item.id DESC LIMIT 1`,
      )
  return sold.pluck().get(sale_id ?? other_sale_number, product_id) ?? null
}
