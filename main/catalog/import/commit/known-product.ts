import { idOf } from '../../../../common/fields'
import type { ExportedProduct } from '../../export/cells'
import { productById } from '../../product-rows'
import { type ImportField, importFields } from '../fields'
import type { SheetLine } from './sheet-row'
import { supplierName } from './suppliers'

/** What a row says of the product itself, not of one of its sizes. */
export const ownFields = importFields.filter(field => !field.startsWith('variant_') && field !== 'model_reference')

/** What a product with sizes or colours shows of them. */
export const summed = new Set<ImportField>(['stock', 'price', 'cost'])
/** What means something else of a box than of a bottle. */
export const byUnit = new Set<ImportField>([
  'unit',
  'product_type',
  'price',
  'promotion_price',
  'min_stock',
  'max_stock',
  'quantity_price_enabled',
  'quantity_price_min',
  'quantity_price_mode',
  'quantity_price_value',
  'fraction_sale_enabled',
  'package_quantity',
  'package_unit',
  'sale_package_unit',
  'sale_unit_price',
  'sale_package_price',
  'package_cost',
])

/** A stored product as the export reads it. */
export function exportedProduct(id: number): ExportedProduct | undefined {
  const product: ExportedProduct | undefined = productById(id)
  if (product) product.supplier_name = supplierName(idOf(product.supplier_id))
  return product
}

/** Whether the row holds just what is stored of a product. */
export const describes = (line: SheetLine, product: ExportedProduct | undefined, besides?: ImportField): boolean =>
  !!product && !ownFields.some(field => field !== besides && line.news(field, { product, variant: null }))
