import { longestCell, type WorkbookWriter } from '../../../frame/workbook-file'

export const money = 'R$ #,##0.00'
export const whole = '0'

export type SheetCell = string | number | Date | null | undefined

export type SheetColumn<Row> = {
  title: string
  width: number
  /** How its numbers and dates are shown. */
  format?: string
  cell(row: Row): SheetCell
}

type Table<Row> = {
  name: string
  columns: readonly SheetColumn<Row>[]
  rows: readonly Row[]
  /** The only column of a sheet without rows, and what it says. */
  none: [title: string, text: string]
  filters?: boolean
}

/** Writes a sheet of one row for each record, below their titles. */
export function* writeTable<Row>(workbook: WorkbookWriter, { name, columns, rows, none, filters }: Table<Row>) {
  const sheet = workbook.addWorksheet(name)
  sheet.columns = columns.map(({ width }) => ({ width }))
  if (rows.length) sheet.addRow(columns.map(({ title }) => title)).commit()
  else for (const text of none) sheet.addRow([text]).commit()
  // One object for all cells of a column: the library keeps styles by object.
  const styles = columns.map(({ format }) => (format ? { numFmt: format } : undefined))
  for (const record of rows) {
    const cells = columns.map(({ cell }) => storable(cell(record)))
    const row = sheet.addRow(cells)
    for (const [at, style] of styles.entries()) if (style && cells[at] !== undefined) row.getCell(at + 1).style = style
    row.commit()
    yield
  }
  if (filters) {
    const to = rows.length ? { row: rows.length + 1, column: columns.length } : { row: 2, column: 1 }
    sheet.autoFilter = { from: { row: 1, column: 1 }, to }
  }
  sheet.commit()
}

/** A text stays a text, whatever it begins with. */
const storable = (cell: SheetCell): string | number | Date | undefined =>
  typeof cell === 'string' ? cell.slice(0, longestCell) || undefined : (cell ?? undefined)
