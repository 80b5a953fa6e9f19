import { idOf } from '../../../../common/fields'
import type { ExportedProduct } from '../../export/cells'
import { productById } from '../../product-rows'
import { type ImportField, importFields } from '../fields'
import type { SheetLine } from './sheet-row'
import { supplierName } from './suppliers'

/** What a row says of the product itself, not of one of its sizes. */
export const ownFields = importFields.filter(field => !field.startsWith('variant_') && field !== 'model_reference')

/** A stored product as the export reads it. */
export function exportedProduct(id: number): ExportedProduct | undefined {
  const product: ExportedProduct | undefined = productById(id)
  if (product) product.supplier_name = supplierName(idOf(product.supplier_id))
  return product
}

/** Whether the row holds just what is stored of a product. */
export const describes = (line: SheetLine, product: ExportedProduct | undefined, besides?: ImportField): boolean =>
  !!product && !ownFields.some(field => field !== besides && line.news(field, { product, variant: null }))
