/*
 * Turns one item of a return told by the cloud into a row of the local table. Callers resolve the
 * product and the containers first and hand them in; the variant is looked up here, and
 * destination, origin and quarantine are derived from whichever fields the item bears. The row
 * records what happened elsewhere and moves no stock.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, textOf } from '../../../../common/fields'
import type { VariantRow } from '../../../catalog/product-rows'
import { productReturnItems } from '../../../database/schema/customers'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { numberIn, textIn } from './fields'
import type { KnownProduct } from './known'

/**
 * The disposition goes before the destination, and an item that names neither counts as restocked.
 */
export const kindOf = (item: Fields): string => textIn(item, 'disposition', 'destination') || 'restock'

/** Where the goods came from and went to, and what became of those that were set apart. */
export function itemState(item: Fields) {
  const kind = kindOf(item)
  const adjustment = kind === 'internal_adjustment'
  // Only the sign matters, and only for an internal adjustment that names no destination. A delta
  // of -3 makes it a 'loss' of 'internal' origin; 3, 0 or no delta makes it a 'restock'.
  const taken = numberIn(item, 'stock_delta_total', 'stock_delta') ?? 0
  const adjusted = taken < 0 ? 'loss' : 'restock'
  return {
    destination: textIn(item, 'local_destination', 'destination') || (adjustment ? adjusted : kind),
    inventory_origin: textIn(item, 'inventory_origin') || (adjustment ? 'internal' : 'customer'),
    quarantine_status: textIn(item, 'quarantine_status'),
    loss_amount: numberIn(item, 'loss_amount') ?? 0,
    resolved_at: textIn(item, 'resolved_at') || null,
    resolved_by_name: textIn(item, 'resolved_by_name'),
    resolution_notes: textIn(item, 'resolution_notes'),
  }
}

/** The containers that an item brought back: null for none, nothing while this computer does not know them. */
export function obligationOf(item: Fields): number | null | undefined {
  // Null and undefined must stay apart: with null the item can be inserted without containers,
  // while undefined means that a uuid was named but has no row yet.
  const uuid = textIn(item, 'returnable_sync_uuid', 'obligation_id')
  if (!uuid) return null
  return statement<{ id: number }>(state.db, 'SELECT id FROM customer_returnables WHERE sync_uuid = ?').get(uuid)?.id
}

export function insertItem(
  { item, product, returnableId }: { item: Fields; product: KnownProduct; returnableId: number | null },
  of: { id: number; reasonCode: string; returnedAt: string; stamp: string },
): void {
  // A variant that is not found does not stop the item: its id stays null and the name told by the
  // cloud is kept.
  const variant = variantOf(product.id, textIn(item, 'variant_key'))
  // The stock delta is 0 and the stock before and after are both the product's present stock,
  // whatever delta the item tells. Texts and costs fall back to the local product, the reason and
  // dates to the return.
  insertRow(state.db, productReturnItems, {
    return_id: of.id,
    item_sync_uuid: textIn(item, 'item_sync_uuid', 'item_key') || randomUUID(),
    returnable_id: returnableId,
    product_id: product.id,
    product_catalog_key: product.cloud_sync_key ?? '',
    product_name: textIn(item, 'product_name') || product.name,
    variant_id: variant?.id ?? null,
    variant_name: textIn(item, 'variant_name') || variant?.name || '',
    quantity: numberIn(item, 'quantity') ?? 0,
    unit: textIn(item, 'unit') || product.unit || 'UN',
    reason_code: textIn(item, 'reason_code') || of.reasonCode,
    condition_code: textIn(item, 'condition_code'),
    ...itemState(item),
    stock_delta: 0,
    stock_before: product.stock,
    stock_after: product.stock,
    unit_cost: numberIn(item, 'unit_cost') ?? product.cost ?? 0,
    created_at: textIn(item, 'created_at') || of.returnedAt,
    updated_at: textIn(item, 'updated_at') || of.stamp,
  })
}

function variantOf(productId: number, key: string): VariantRow | undefined {
  if (!key) return undefined
  const wanted = key.toLowerCase()
  // The key's prefix says which field to compare: 'sku:AB-1' is matched as 'sku:ab-1' against each
  // variant's sku. Without a barcode or sku prefix the name is compared, and the key must then
  // begin with 'name:' to match.
  const field = (['barcode', 'sku'] as const).find(name => wanted.startsWith(`${name}:`)) ?? 'name'
  // Only active variants are considered, and of several that match the one with the lowest id is
  // taken.
  return statement<VariantRow>(
    state.db,
    'SELECT * FROM product_variants WHERE product_id = ? AND active = 1 ORDER BY id',
  )
    .all(productId)
    .find(variant => `${field}:${textOf(variant[field]).toLowerCase()}` === wanted)
}
