/*
 * Writes the variant named by a line onto a stored table item, after a shared helper has reduced
 * the line to the five variant fields.
 */
import type { Fields } from '../../common/fields'
import { tableVariantIdentity521 } from '../../common/selling/table-variant'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/**
 * All five columns are overwritten on each call, so pass the full line: what it does not name is
 * lost. An id that matches no row changes nothing.
 */
export function saveTableVariant521(itemId: number, line: Fields): void {
  statement(
    state.db,
    `UPDATE restaurant_table_items SET variant_id = @variant_id, variant_cloud_sync_key = @variant_cloud_sync_key,
       variant_name = @variant_name, variant_sku = @variant_sku, variant_barcode = @variant_barcode WHERE id = @itemId`,
  ).run({ ...tableVariantIdentity521(line), itemId })
}
