import { normalizedImportHeader } from '../../../common/text'
import type { ImportField } from './fields'
import { type ImportMapping, importCell, importMappingIndex } from './mapping'
import type { PlannedRow } from './plan/planned-sheet'

const prices = ['price', 'sale_unit_price', 'sale_package_price', 'variant_price'] as const
const codes = ['sku', 'barcode', 'variant_sku', 'variant_barcode'] as const

const total = /^(sub ?)?(total|totais|soma)( (geral|d[aeo]s?|itens|produtos|estoque))*$/

/**
 * Rows without a code that have no price either, in a sheet that has columns for them, or are called a total: what sums up
 * the goods, or a heading between them. Where all are so, nothing tells them apart from goods.
 */
export function* bareRows(rows: readonly PlannedRow[], mapping: ImportMapping): Generator<void, number[]> {
  const hasNames = importMappingIndex(mapping, 'name') >= 0
  const bare: number[] = []
  for (const { read, spreadsheetRow } of rows) {
    yield
    const text = (field: ImportField) => importCell(read, mapping, field)
    // "BEBIDAS" and "TOTAL" often stand in the first column, which is the code's: without a name, a word is no code.
    const named = !hasNames || text('name')
    const isCode = (field: ImportField) => (named ? text(field) : /\d/.test(text(field)))
    const isPriced = prices.some(text) && !total.test(normalizedImportHeader(text('name')))
    if (!isPriced && !codes.some(isCode)) bare.push(spreadsheetRow)
  }
  return bare.length === rows.length ? [] : bare
}
