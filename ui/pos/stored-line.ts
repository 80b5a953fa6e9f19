import type { Fields } from '../../common/fields'
import type { CartLine } from '../../common/selling/sale'

/**
 * What the page's storage keeps of a cart line: all that the catalog cannot tell again. The product with its sizes and
 * texts is looked up when the sale is opened; a tab of clothes would fill the storage with it.
 */
const kept = [
  // What it is.
  'id',
  'product_id',
  'cloud_sync_key',
  'line_key',
  'name',
  'sku',
  'barcode',
  'product_type',
  'fiscal_item_type',
  'variant_id',
  'selected_variant_id',
  'variant_cloud_sync_key',
  'variant_name',
  'variant_sku',
  'variant_barcode',
  'notes',
  'addedAt',
  'synthetic',
  'catalog_repair_pending',

  // How many, and how it is sold.
  'quantity',
  'unit',
  'stock',
  'cost',
  'stock_multiplier',
  'fraction_sale_enabled',
  'fraction_mode',
  'fraction_preset_id',
  'fraction_preset_label',
  'scale_label',
  'scale_barcode',
  'scale_embedded_total',
  'scale_embedded_weight',
  'scale_product_code',

  // At which price.
  'price',
  'unit_price',
  'effective_price',
  'standard_unit_price',
  'regular_price',
  'quantity_price_applied',
  'manual_price_override',
  'priceOverride',
  'manual_price_original',
  'manual_price_by',
  'pos_surcharge_enabled',
  'pos_surcharge_percent',
  'product_surcharge_applied',
  'product_surcharge_percent',
  'surcharge_base_unit_price',
  'fashion_pricing_mode',
  'fashion_cash_price',
  'fashion_cash_quantity_applied',
  'pricing_cash_base533',
  'pricing_base533',
  'pricing_snapshot533',
  'pricing_schedule_percent533',

  // The document that it came with.
  'quote_item_id',
  'technical_order_item_id',
  'online_order_item_id',
  'table_item_id',
  'table_added_at',
  'table_owner_id',
  'kitchen_quantity',

  // The container that is charged beside it.
  'returnable_enabled',
  'return_product_id',
  'return_product_name',
  'return_quantity',
  'returnable_charge',
  'returnable_source_line_key',
  'returnable_source_product_id',
  'returnable_source_product_name',
  'returnable_source_table_item_id',
] as const satisfies readonly (keyof CartLine)[]

export function storedLine(line: CartLine): CartLine {
  const all: Fields = line
  return Object.fromEntries(
    kept.filter(field => all[field] !== undefined).map(field => [field, all[field]]),
  ) as CartLine
}
