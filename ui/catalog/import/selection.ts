import type { ProductImportInspection } from '../../../main/catalog/import/inspect'

export type ImportRow = ProductImportInspection['importRows'][number]
export type Mapping = ProductImportInspection['mapping']

/** Which rows of the sheet enter: those that are named, or all but those. A sheet may have more rows than it lists. */
export type ImportSelection = { all: boolean; rows: ReadonlySet<number> }

export const nothing: ImportSelection = { all: false, rows: new Set() }
export const everything: ImportSelection = { all: true, rows: new Set() }

export const isMarked = ({ all, rows }: ImportSelection, row: number): boolean => all !== rows.has(row)

export const markedCount = ({ all, rows }: ImportSelection, total: number): number =>
  all ? Math.max(0, total - rows.size) : rows.size

export function mark(selection: ImportSelection, changed: readonly number[], on: boolean): ImportSelection {
  const rows = new Set(selection.rows)
  for (const row of changed) selection.all === on ? rows.delete(row) : rows.add(row)
  return { ...selection, rows }
}

export const selectionSent = ({ all, rows }: ImportSelection) =>
  all ? { mode: 'all' as const, excludedRows: [...rows] } : { mode: 'rows' as const, rows: [...rows] }

/** The whole sheet but for its totals and headings, which can still be marked one by one. */
export const allGoods = (bareRows: readonly number[]): ImportSelection => mark(everything, bareRows, false)

/** The column of a field; -1 when the sheet has none for it. */
export function columnOf(mapping: Mapping, field: string): number {
  const value = mapping[field as keyof Mapping]
  const column = value === '' || value === null || value === undefined ? -1 : Number(value)
  return Number.isInteger(column) && column >= 0 ? column : -1
}

export const cellOf = (cells: readonly string[], mapping: Mapping, field: string): string =>
  cells[columnOf(mapping, field)]?.trim() ?? ''

/** Titles of the columns that say something and enter nowhere. */
export function unusedColumns(
  { headers, sampleRows }: Pick<ProductImportInspection, 'headers' | 'sampleRows'>,
  mapping: Mapping,
): string[] {
  const used = new Set(Object.keys(mapping).map(field => columnOf(mapping, field)))
  return headers
    .filter(({ index }) => !used.has(index) && sampleRows.some(cells => cells[index]?.trim()))
    .map(({ label }) => label)
}

const searched = ['name', 'sku', 'barcode', 'category', 'subcategory', 'variant_name']

export function foundRows(rows: readonly ImportRow[], mapping: Mapping, search: string): readonly ImportRow[] {
  const words = search.trim().toLocaleLowerCase('pt-BR')
  if (!words) return rows
  return rows.filter(({ cells }) =>
    searched
      .map(field => cellOf(cells, mapping, field))
      .join(' ')
      .toLocaleLowerCase('pt-BR')
      .includes(words),
  )
}
