import { type ImportMapping, importCell, importMappingIndex } from './mapping'
import type { PlannedRow } from './plan/planned-sheet'

const goodsHave = [
  ...(['sku', 'barcode', 'price', 'sale_unit_price', 'sale_package_price'] as const),
  ...(['variant_sku', 'variant_barcode', 'variant_price'] as const),
]

/**
 * Rows without a price and without a code, in a sheet that has columns for them: its total, or a heading between the goods.
 * Where all are so, nothing tells them apart from goods.
 */
export function* bareRows(rows: readonly PlannedRow[], mapping: ImportMapping): Generator<void, number[]> {
  const columns = goodsHave.filter(field => importMappingIndex(mapping, field) >= 0)
  const bare: number[] = []
  for (const { read, spreadsheetRow } of rows) {
    yield
    if (!columns.some(field => importCell(read, mapping, field))) bare.push(spreadsheetRow)
  }
  return bare.length === rows.length ? [] : bare
}
