import { isSet } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { throughWindows } from '../../frame/decode'
import { longestCell } from '../../frame/workbook-file'
import { fieldsOfKind, type ImportField } from '../import/fields'
import { type Cell, cellText, comparable } from '../import/reading/cells'
import { parseImportNumber } from '../import/reading/numbers'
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

/** Whether a cell says what was exported. */
export const saysCell = (text: string, cell: Cell): boolean => comparable(text) === comparable(cellText(cell))

/** The same of a sheet that was saved as text: its numbers have two decimals, and what its alphabet lacks is a "?". */
export function saysAsText(text: string, cell: Cell): boolean {
  if (saysCell(text, cell)) return true
  if (typeof cell === 'string') return text.includes('?') && saysCell(text, throughWindows(cell))
  const isRounded = /[.,]\d\d$/.test(text)
  return /\d/.test(text) && Math.abs(parseImportNumber(text) - cell) < (isRounded ? 0.005_000_001 : 1e-9)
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
