import { longestCell, type WorkbookWriter } from './workbook-file'

export const money = 'R$ #,##0.00'
export const whole = '0'

export type SheetCell = string | number | Date | null | undefined

export type SheetColumn<Row> = {
  title: string
  width: number
  /** How its numbers and dates are shown; a function where that depends on each. */
  format?: string | ((cell: SheetCell) => string)
  cell(row: Row): SheetCell
}

type Table<Row> = {
  name: string
  columns: readonly SheetColumn<Row>[]
  /** Lines above the titles. */
  above?: readonly string[]
  filters?: boolean
} & (
  | { rows: Iterable<Row>; none?: undefined }
  /** The only column of a sheet without rows, and what it says. */
  | { rows: readonly Row[]; none: [title: string, text: string] }
)

/** Writes a sheet of one row for each record, below their titles, and says how many there are. */
export function* writeTable<Row>(workbook: WorkbookWriter, table: Table<Row>): Generator<void, number> {
  const { name, columns, above = [], filters } = table
  const sheet = workbook.addWorksheet(name)
  sheet.columns = columns.map(({ width }) => ({ width }))
  const isEmpty = table.none && !table.rows.length
  for (const line of above) sheet.addRow([line]).commit()
  if (isEmpty) for (const text of table.none!) sheet.addRow([text]).commit()
  else sheet.addRow(columns.map(({ title }) => title)).commit()
  let count = 0
  for (const record of table.rows) {
    const cells = columns.map(({ cell }) => storable(cell(record)))
    const row = sheet.addRow(cells)
    for (const [at, { format }] of columns.entries())
      if (format && cells[at] !== undefined)
        row.getCell(at + 1).style = styleOf(typeof format === 'string' ? format : format(cells[at]))
    row.commit()
    count++
    yield
  }
  const top = above.length + 1
  const to = isEmpty ? { row: top + 1, column: 1 } : { row: top + count, column: columns.length }
  if (filters) sheet.autoFilter = { from: { row: top, column: 1 }, to }
  sheet.commit()
  return count
}

/** One object for all cells of a format: the library keeps styles by object. */
const styles = new Map<string, { numFmt: string }>()

export function styleOf(numFmt: string): { numFmt: string } {
  const style = styles.get(numFmt) ?? { numFmt }
  styles.set(numFmt, style)
  return style
}

/** A text stays a text, whatever it begins with. */
const storable = (cell: SheetCell): string | number | Date | undefined =>
  typeof cell === 'string' ? cell.slice(0, longestCell) || undefined : (cell ?? undefined)
