import { type Fields, idOf } from '../../../../common/fields'
import type { Company } from '../hub/books'
import { activeVariants, isLive, rowOf } from './products'

/** Of these a new record is made in the other company. Prices and codes that belong to its own books are not among them. */
export const copiedFields = {
  products: [
    'barcode',
    'name',
    'category',
    'subcategory',
    'brand',
    'unit',
    'cost',
    'price',
    'min_stock',
    'max_stock',
    'ncm',
    'cest',
    'origin',
    'image_path',
    'product_type',
    'fiscal_item_type',
    'package_quantity',
    'package_unit',
    'sale_package_quantity',
  ],
  people: [
    'name',
    'document',
    'phone',
    'whatsapp',
    'email',
    'address',
    'address_json',
    'street',
    'number',
    'complement',
    'neighborhood',
    'city',
    'city_code',
    'state',
    'zip_code',
    'postal_code',
    'state_registration',
    'taxpayer_indicator',
    'corporate_name',
    'contact_name',
    'category',
  ],
  variants: [
    'name',
    'barcode',
    'image_path',
    'attributes_json',
    'cost',
    'price',
    'min_stock',
    'quantity_price_override',
    'quantity_price_enabled',
    'quantity_price_min',
    'quantity_price_mode',
    'quantity_price_value',
    'sort_order',
  ],
} as const

/** A product as it travels: what the other company needs of it, whatever becomes of it here. */
export type ProductSnapshot = Fields & { id: number; supplier: Fields | null; variants: Fields[] }

export function snapshotOf(company: Company, product: Fields): ProductSnapshot {
  const supplier = product.supplier_id ? rowOf(company, 'suppliers', product.supplier_id) : undefined
  const fields = copiedFields.products.filter(field => product[field] !== undefined)
  return {
    ...Object.fromEntries(fields.map(field => [field, product[field]])),
    id: idOf(product.id),
    cloud_sync_key: product.cloud_sync_key,
    supplier: isLive(supplier) ? supplier! : null,
    variants: activeVariants(company, product.id),
  }
}
