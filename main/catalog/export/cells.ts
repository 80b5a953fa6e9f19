import { isSet } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { longestCell } from '../../frame/workbook-file'
import { fieldsOfKind, type ImportField } from '../import/fields'
import type { Cell } from '../import/reading/cells'
import type { ProductRow, VariantRow } from '../product-rows'

const flags = new Set<ImportField>([
  ...fieldsOfKind('flag'),
  'active',
  'ibs_cbs_enabled',
  'variant_active',
  'variant_quantity_price_override',
  'variant_quantity_price_enabled',
])

export type ExportedProduct = ProductRow & { supplier_name?: string | null }

/**
 * What a field's cell says about a product and its variant. The import asks the same function, so that a cell which
 * says what is stored can never change it.
 */
export function exportedCell(field: ImportField, product: ExportedProduct | null, variant: VariantRow | null): Cell {
  const value = stored(field, product, variant)
  if (flags.has(field)) return value === '' ? '' : isSet(value) ? 'S' : 'N'
  if (typeof value === 'number') return value
  const text = String(value ?? '')
  // An empty cell changes nothing when it returns.
  return text.length > longestCell ? '' : text
}

function stored(field: ImportField, product: ExportedProduct | null, variant: VariantRow | null): unknown {
  if (field.startsWith('variant_')) {
    if (!variant) return ''
    const column = field.slice('variant_'.length)
    if (column === 'attributes') return variant.attributes_json
    if (column === 'size' || column === 'color') {
      const attributes = storedRecord(variant.attributes_json)
      return column === 'size' ? attributes.size || attributes.tamanho : attributes.color || attributes.cor
    }
    return variant[column as keyof VariantRow]
  }
  if (field === 'model_reference') return variant ? storedRecord(variant.attributes_json).reference : ''
  if (field === 'package_cost') return ''
  return product?.[field as keyof ExportedProduct] ?? ''
}
