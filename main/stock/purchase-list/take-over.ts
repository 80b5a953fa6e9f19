import { type Fields, numberOf, textOf } from '../../../common/fields'
import { hostIdMap, localIdOf } from '../../computer/host-ids'
import { purchaseListItems } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { resolveSourceItem } from '../../tables/source-items'
import { listed, untouched } from './automatic'

/**
 * What the former Host had planned to buy is this one's list now. What had only run low is found anew from the stock, and
 * what this computer had once planned itself was bought or given up since.
 */
export function takeOverList(rows: readonly Fields[]): void {
  const { db } = state
  const stamp = now()
  statement(db, `UPDATE purchase_list_items SET status = 'cancelled', updated_at = ? WHERE ${listed}`).run(stamp)
  const suppliers = hostIdMap()
  for (const row of rows) {
    const planned = {
      source: textOf(row.source) || 'manual',
      status: textOf(row.status) || 'open',
      received_quantity: numberOf(row.received_quantity),
    }
    const goods = untouched(planned) ? null : goodsOf(row)
    if (!goods) continue
    insertRow(db, purchaseListItems, {
      ...planned,
      ...goods,
      supplier_id: localIdOf(suppliers, 'suppliers', row.supplier_id),
      requested_quantity: numberOf(row.requested_quantity),
      unit_cost: numberOf(row.unit_cost),
      note: textOf(row.note),
      created_at: textOf(row.created_at) || stamp,
      updated_at: stamp,
    })
  }
}

/** Here they have other numbers. */
function goodsOf({ product_name: name, cloud_sync_key, barcode, sku, variant_name }: Fields) {
  const { product } = resolveSourceItem({ name, cloud_sync_key, barcode, sku })
  if (!product) return null
  const size = textOf(variant_name)
  if (!size) return { product_id: product.id, variant_id: null }
  const variant_id = statement<number>(
    state.db,
    'SELECT id FROM product_variants WHERE product_id = ? AND name = ? AND active = 1',
  )
    .pluck()
    .get(product.id, size)
  return variant_id ? { product_id: product.id, variant_id } : null
}
