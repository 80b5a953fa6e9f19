import type { ImportField } from '../fields'
import { type ImportMapping, importCell, importMappingIndex } from '../mapping'
import type { Cell, SheetRow } from '../reading/cells'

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
  /** What became a size or colour only by its name, such as "Fralda P", may be a product of that name already. */
  separateName?: string
  importError?: string
  codeNote?: string
  primaryBarcode?: string
  preview?: RowPreview
}

export type PlanSummary = { groupCount: number; groupedRows: number; separateRows: number; normalizedBarcodes: number }

/** A sheet in which the plan writes what its rows mean together, in new columns where it has none for it. */
export class PlannedSheet {
  readonly rows: PlannedRow[] = []
  readonly mapping: ImportMapping
  readonly summary: PlanSummary = { groupCount: 0, groupedRows: 0, separateRows: 0, normalizedBarcodes: 0 }
  #width = 0

  constructor(entries: readonly SheetRow[], mapping: ImportMapping) {
    this.mapping = { ...mapping }
    for (const { cells } of entries) this.#width = Math.max(this.#width, cells.length)
  }

  add({ row, cells, failed }: SheetRow): PlannedRow {
    const planned: PlannedRow = { spreadsheetRow: row, sourceRow: cells, read: cells, failed, originalName: '' }
    planned.originalName = this.text(planned, 'name')
    this.rows.push(planned)
    return planned
  }

  has(field: ImportField): boolean {
    return importMappingIndex(this.mapping, field) >= 0
  }

  text(row: PlannedRow, field: ImportField): string {
    return importCell(row.sourceRow, this.mapping, field)
  }

  write(row: PlannedRow, field: ImportField, value: string): void {
    if (!this.has(field)) this.mapping[field] = this.#width++
    const column = importMappingIndex(this.mapping, field)
    const cells = [...row.sourceRow]
    while (cells.length < column) cells.push('')
    cells[column] = value
    row.sourceRow = cells
  }
}
