import { storedRecord } from '../../../../common/json'
import { sha256 } from '../../../frame/sha256'
import { validBarcode } from '../../lookup/gtin'
import type { ImportField } from '../fields'
import { type ImportMapping, importCell, importMappingIndex } from '../mapping'
import type { Cell, SheetRow } from '../reading/cells'
import { cleanText, foldKey, inferAttributes } from './attributes'

/** What will become of a row, as the operator sees it before the import. */
export type RowPreview = {
  name: string
  variant: string
  mode: 'explicit' | 'grouped' | 'separate'
  size?: string
  color?: string
  sku?: string
  barcode?: string
}

export type PlannedRow = {
  spreadsheetRow: number
  /** The cells with what the plan changed in them; the very ones that were read where it changed nothing. */
  sourceRow: readonly Cell[]
  /** The cells as they were read. */
  read: readonly Cell[]
  failed?: SheetRow['failed']
  originalName: string
  importError?: string
  codeNote?: string
  primaryBarcode?: string
  preview?: RowPreview
}

export type PlanSummary = { groupCount: number; groupedRows: number; separateRows: number; normalizedBarcodes: number }
export type ProductPlan = { rows: PlannedRow[]; mapping: ImportMapping; summary: PlanSummary }
export type PlanOptions = { groupVariants?: boolean }

type Candidate = { row: PlannedRow; explicit: boolean; base: string; size: string; color: string }

/**
 * Decides what the rows of a sheet mean together: which are sizes and colours of one model, which only share a name.
 * The preview and the import both ask it, and get the same answer for the same sheet.
 */
export function* prepareProductImport(
  entries: readonly SheetRow[],
  givenMapping: ImportMapping,
  { groupVariants }: PlanOptions = {},
): Generator<void, ProductPlan> {
  const mapping = { ...givenMapping }
  const summary = { groupCount: 0, groupedRows: 0, separateRows: 0, normalizedBarcodes: 0 }
  let width = 0
  for (const { cells } of entries) width = Math.max(width, cells.length)
  const cell = (row: PlannedRow, field: ImportField) => importCell(row.sourceRow, mapping, field)
  const write = (row: PlannedRow, field: ImportField, value: string) => {
    let column = importMappingIndex(mapping, field)
    if (column < 0) mapping[field] = column = width++
    const cells = [...row.sourceRow]
    while (cells.length < column) cells.push('')
    cells[column] = value
    row.sourceRow = cells
  }

  const rows: PlannedRow[] = []
  for (const { row, cells, failed } of entries) {
    const planned: PlannedRow = { spreadsheetRow: row, sourceRow: cells, read: cells, failed, originalName: '' }
    planned.originalName = cell(planned, 'name')
    if (/[,;|]/.test(cell(planned, 'barcode'))) mainBarcode(planned)
    rows.push(planned)
    yield
  }

  function mainBarcode(row: PlannedRow): void {
    const codes = [
      ...new Set(
        cell(row, 'barcode')
          .split(/[,;|]/)
          .map(code => code.trim())
          .filter(Boolean),
      ),
    ]
    if (codes.length < 2) return
    const only = (some: string[]) => (some.length === 1 ? some[0] : undefined)
    const main = only(codes.filter(validBarcode)) ?? only(codes.filter(code => code !== cell(row, 'sku')))
    if (!main) {
      row.importError = 'Há vários códigos de barras nesta célula. Separe o código principal antes de importar.'
      return
    }
    const notes = cell(row, 'notes')
    row.codeNote = `Códigos da origem: ${codes.join(', ')}`
    row.primaryBarcode = main
    write(row, 'barcode', main)
    write(row, 'notes', notes ? `${notes}\n${row.codeNote}` : row.codeNote)
    summary.normalizedBarcodes++
  }

  const ownVariants = (['variant_sku', 'variant_barcode', 'variant_attributes'] as const).some(
    field => importMappingIndex(givenMapping, field) >= 0,
  )
  const groups = new Map<string, Candidate[]>()
  for (const row of rows) {
    yield
    const [variant, size, color] = [cell(row, 'variant_name'), cell(row, 'variant_size'), cell(row, 'variant_color')]
    const explicit = Boolean(variant || size || color)
    if (ownVariants) {
      if (explicit)
        row.preview = { name: cell(row, 'name'), variant: variantLabel(variant, size, color), mode: 'explicit' }
      continue
    }
    if (groupVariants === false) continue
    const found = explicit ? { base: row.originalName, size, color } : inferAttributes(row.originalName)
    if (!explicit && !(found.size && found.base)) continue
    const identity = [
      ...[
        found.base,
        ...(['model_reference', 'category', 'brand', 'unit'] as const).map(field => cell(row, field)),
      ].map(foldKey),
      cell(row, 'ncm'),
    ].join('\0')
    const group = groups.get(identity)
    const candidate = { row, explicit, ...found }
    if (group) group.push(candidate)
    else groups.set(identity, [candidate])
  }

  for (const [identity, group] of groups) {
    yield
    const kinds = new Set(
      group.map(({ row, size, color }) => [size, color, cell(row, 'variant_name')].map(foldKey).join('\0')),
    )
    if (!group.some(({ explicit }) => explicit) && (group.length < 2 || kinds.size < 2)) continue
    summary.groupCount++
    summary.groupedRows += group.length
    const parentSku = `GRADE-${sha256(identity).slice(0, 16).toUpperCase()}`
    const labels = group.map(({ row, size, color }) => variantLabel(cell(row, 'variant_name'), size, color))
    const keys = labels.map(foldKey)
    // Rows of one model may spell it differently; the product has one name.
    const [{ row: first, base }] = group as [Candidate]
    const reference = cell(first, 'model_reference')
    const name = cleanText(base) + (reference ? ` [ref. ${reference}]` : '')
    const counts = new Map<string, number>()
    for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1)
    for (const [at, candidate] of group.entries()) {
      const { row } = candidate
      const code = cell(row, 'sku') || cell(row, 'barcode') || row.spreadsheetRow
      const label = counts.get(keys[at]!)! > 1 ? `${labels[at]} [cód. ${code}]` : labels[at]!
      makeVariant(candidate, { name, sku: parentSku }, label)
    }
  }

  function makeVariant({ row, size, color }: Candidate, parent: { name: string; sku: string }, label: string): void {
    const { name } = parent
    const [sku, barcode] = [cell(row, 'sku'), cell(row, 'barcode')]
    const attributes = {
      ...storedRecord(cell(row, 'variant_attributes')),
      source_name: row.originalName,
      reference: cell(row, 'model_reference'),
      size,
      color,
    }
    write(row, 'name', name)
    write(row, 'sku', parent.sku)
    write(row, 'barcode', '')
    write(row, 'variant_name', label)
    write(row, 'variant_size', size)
    write(row, 'variant_color', color)
    write(row, 'variant_sku', sku)
    write(row, 'variant_barcode', barcode)
    for (const field of ['cost', 'price', 'stock', 'min_stock', 'active'] as const) {
      const value = cell(row, field)
      if (value) write(row, `variant_${field}`, value)
    }
    write(row, 'variant_attributes', JSON.stringify(attributes))
    row.preview = { name, variant: label, mode: 'grouped', size, color, sku, barcode }
  }

  const namesakes = new Map<string, { codes: Set<string>; rows: PlannedRow[] }>()
  for (const row of rows) {
    yield
    const key = foldKey(cell(row, 'name'))
    // Rows that give only a code keep the name of the product that has it.
    if (!key) continue
    let bucket = namesakes.get(key)
    if (!bucket) {
      bucket = { codes: new Set(), rows: [] }
      namesakes.set(key, bucket)
    }
    bucket.codes.add(cell(row, 'sku') || cell(row, 'barcode'))
    bucket.rows.push(row)
  }
  for (const { codes, rows: alike } of namesakes.values()) {
    yield
    codes.delete('')
    if (codes.size < 2) continue
    for (const row of alike) {
      const code = cell(row, 'sku') || cell(row, 'barcode')
      if (!code) continue
      const grouped = row.preview?.mode === 'grouped'
      const name = `${cell(row, 'name')} [${grouped ? `grade ${code.slice(-6)}` : `cód. ${code}`}]`
      write(row, 'name', name)
      if (row.preview) row.preview.name = name
      else {
        row.preview = { name, variant: '', mode: 'separate' }
        summary.separateRows++
      }
    }
  }
  return { rows, mapping, summary }
}

export const variantLabel = (name: string, size: string, color: string): string =>
  name || [size, color].filter(Boolean).join(' / ')
