import { businessModule } from '../../business/profile'
import type { products } from '../../database/schema/catalog'
import { sha256 } from '../../frame/sha256'

/*
 * What the company's computers tell each other of a product. The hash of such a record is compared between them, so the
 * order of the fields is part of it. A new column of the table travels once it stands here.
 */

type SharedFields = readonly (keyof typeof products.columns)[]

export const sharedTexts: readonly (SharedFields[number] | 'supplierName')[] = [
  'package_quantity_price_mode',
  'name',
  'barcode',
  'sku',
  'category',
  'subcategory',
  'brand',
  'fashion_collection',
  'fashion_gender',
  'fashion_season',
  'fashion_style',
  'unit',
  'supplierName',
  'ncm',
  'cest',
  'cfop',
  'csosn',
  'cst',
  'origin',
  'product_type',
  'fiscal_item_type',
  'merchandise_source',
  'cfop_mode',
  'cfop_same_state',
  'cfop_other_state',
  'ibs_cbs_cst',
  'ibs_cbs_class',
  'service_list_code',
  'service_municipal_code',
  'service_cnae',
  'service_city_code',
  'service_taxation_nature',
  'service_description',
  'scale_code',
  'scale_label_value_type',
  'scale_label_profile',
  'expiration_date',
  'notes',
  'promotion_start',
  'promotion_end',
  'storefront_billing_type',
  'storefront_description',
  'storefront_badge',
  'package_unit',
  'sale_package_unit',
  'sale_unit_barcode',
  'sale_package_barcode',
  'fraction_options_json',
  'recipe_stock_mode',
  'recipe_items_json',
  'storefront_gallery_json',
  'storefront_variations_json',
  'storefront_modifier_groups_json',
  'storefront_combo_items_json',
  'return_product_catalog_key',
  'extra_costs_json',
]

export const sharedNumbers: SharedFields = [
  'package_quantity_price_min',
  'package_quantity_price_value',
  'cost',
  'price',
  'stock',
  'min_stock',
  'max_stock',
  'margin_percent',
  'quantity_price_min',
  'quantity_price_value',
  'tax_rate',
  'ibs_uf_rate',
  'ibs_mun_rate',
  'cbs_rate',
  'service_iss_rate',
  'promotion_price',
  'default_shelf_life_days',
  'storefront_sort_order',
  'recipe_cost',
  'package_quantity',
  'stock_in_use',
  'fraction_sale_enabled',
  'sale_unit_price',
  'sale_package_price',
  'shipping_weight_kg',
  'shipping_width_cm',
  'shipping_height_cm',
  'shipping_length_cm',
  'service_duration_minutes',
  'appointment_deposit_percent',
  'return_quantity',
  'return_due_days',
]

export const sharedFlags: SharedFields = [
  'package_quantity_price_enabled',
  'active',
  'quantity_price_enabled',
  'ibs_cbs_enabled',
  'service_iss_withheld',
  'promotion_enabled',
  'expiry_tracking',
  'lot_control',
  'favorite',
  'storefront_published',
  'storefront_featured',
  'storefront_allow_backorder',
  'storefront_half_half_enabled',
  'recipe_enabled',
  'recipe_allow_negative',
  'requires_appointment',
  'returnable_enabled',
]

const partNumbers: SharedFields = ['part_number', 'manufacturer_code', 'oem_code', 'cross_reference']

/** By these a shop for car parts sells, at each of its tills. No other shop tells them: what it sent is still what it has. */
export const sharedPartNumbers = (): SharedFields => (businessModule() === 'autoparts' ? partNumbers : [])

/** The fields of version 3, by which all tills knew the catalog when the version began to follow from them. */
const fieldsOfVersion3 = '503dd1abf92afa70c69170951709f4809d0bbf9d5d711cbfc6f32d845c652ea7'

/**
 * A till drops what it has no column for. Once it knows one more field, it is of another version and reads the catalog
 * anew, whoever was updated first.
 */
export function reconcileVersionOf(fields: readonly string[]): string {
  const version = sha256(fields.toSorted().join(' '))
  return version === fieldsOfVersion3 ? '3' : version
}

export const reconcileVersion = (): string =>
  reconcileVersionOf([...sharedTexts, ...sharedNumbers, ...sharedFlags, ...sharedPartNumbers()])
