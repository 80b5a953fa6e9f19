import { type Fields, idOf, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/** The variant of a table's line, by everything that names it on another computer too. */
export type TableVariant = {
  variant_id: number | null
  variant_cloud_sync_key: string
  variant_name: string
  variant_sku: string
  variant_barcode: string
}

export function tableVariantIdentity521(line: Fields): TableVariant {
  const chosen = recordOf(line.selected_variant ?? line.selectedVariation)
  const first = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? ''
  return {
    variant_id:
      idOf(line.variant_id) || idOf(line.variantId) || idOf(line.selected_variant_id) || idOf(chosen.id) || null,
    variant_cloud_sync_key: first(
      line.variant_cloud_sync_key,
      line.variantCloudSyncKey,
      line.variantCatalogKey,
      line.variant_catalog_key,
      chosen.cloud_sync_key,
      chosen.catalogKey,
    ),
    variant_name: first(line.variant_name, line.variantName, chosen.name),
    variant_sku: first(line.variant_sku, line.variantSku, chosen.sku),
    variant_barcode: first(line.variant_barcode, line.variantBarcode, chosen.barcode),
  }
}

export function saveTableVariant521(itemId: number, line: Fields): void {
  statement(
    state.db,
    `UPDATE restaurant_table_items SET variant_id = @variant_id, variant_cloud_sync_key = @variant_cloud_sync_key,
       variant_name = @variant_name, variant_sku = @variant_sku, variant_barcode = @variant_barcode WHERE id = @itemId`,
  ).run({ ...tableVariantIdentity521(line), itemId })
}
