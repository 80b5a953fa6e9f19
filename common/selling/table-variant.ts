import { type Fields, idOf, textOf } from '../fields'
import { recordOf } from '../json'

/** The variant of a table's line, by everything that names it on another computer too. */
export type TableVariant = {
  variant_id: number | null
  variant_cloud_sync_key: string
  variant_name: string
  variant_sku: string
  variant_barcode: string
}

/**
 * Where a line says something of its variant itself, an empty text is an answer: the chosen variant is only asked for what
 * the line leaves out.
 */
export function tableVariantIdentity521(line: Fields): TableVariant {
  const chosen = recordOf(line.selected_variant ?? line.selectedVariation)
  const said = (...values: unknown[]) => textOf(values.find(value => value !== undefined && value !== null))
  return {
    variant_id:
      idOf(line.variant_id) || idOf(line.variantId) || idOf(line.selected_variant_id) || idOf(chosen.id) || null,
    variant_cloud_sync_key: said(
      line.variant_cloud_sync_key,
      line.variantCloudSyncKey,
      line.variantCatalogKey,
      line.variant_catalog_key,
      chosen.cloud_sync_key,
      chosen.catalogKey,
    ),
    variant_name: said(line.variant_name, line.variantName, chosen.name),
    variant_sku: said(line.variant_sku, line.variantSku, chosen.sku),
    variant_barcode: said(line.variant_barcode, line.variantBarcode, chosen.barcode),
  }
}
