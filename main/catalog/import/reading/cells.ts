import { Failure } from '../../../frame/failure'

/** What a cell holds. An empty text is an empty cell. */
export type Cell = string | number

export type SheetRow = {
  /** The row's number as the spreadsheet shows it. */
  row: number
  cells: Cell[]
  /** Columns whose formula has no result, with the error that stands there. */
  failed?: Map<number, string>
}

/** What is wanted for a number that stands in a cell of this format. */
export type NumberRule = (value: number, format: string) => Cell

export type Workbook = {
  sheetNames: string[]
  /** Sheets that their program never shows. */
  hiddenNames?: readonly string[]
  /** The rows of a sheet that hold anything, in order. */
  rows(sheetName: string, numbers: NumberRule): Promise<SheetRow[]>
}

/** More columns than any list of products or customers has. A stray cell far to the right makes none. */
const mostColumns = 512
/** What fits into memory beside a running shop. A packed file may hold a thousand times its size. */
const mostCells = 15_000_000
const mostRows = 1_048_576
const mostText = 250_000_000

/** What the person who chose the file can do something about. Any other failure only means that it is damaged. */
export const refusal = (message: string) => new Failure('SPREADSHEET_REFUSED', message)
export const tooLarge = () =>
  refusal('A planilha tem dados demais para ser lida de uma vez. Divida-a em arquivos menores.')

/** Gathers the cells of a sheet, row by row. */
export class SheetRows {
  readonly rows: SheetRow[] = []
  #current: SheetRow = { row: 0, cells: [] }
  #count = 0

  put(row: number, column: number, value: Cell): void {
    if (value === '' || column >= mostColumns) return
    const { cells } = this.#rowOf(row)
    while (cells.length < column) cells.push('')
    cells[column] = value
    if (++this.#count > mostCells) throw tooLarge()
  }

  fail(row: number, column: number, error: string): void {
    this.put(row, column, error)
    if (column >= mostColumns) return
    const here = this.#rowOf(row)
    here.failed ??= new Map()
    here.failed.set(column, error)
  }

  #rowOf(row: number): SheetRow {
    if (this.#current.row !== row) {
      this.#current = { row, cells: [] }
      if (this.rows.push(this.#current) > mostRows) throw tooLarge()
    }
    return this.#current
  }
}

/** The texts that stay in memory. */
export class KeptTexts {
  #size = 0

  /** A piece of a long text keeps the whole of it, so it is copied. Short pieces are copies already. */
  keep(text: string): string {
    this.#size += text.length
    if (this.#size > mostText) throw tooLarge()
    return text.length < 13 ? text : ` ${text}`.slice(1)
  }
}

/** The text of a cell. A number never shows an exponent, which nobody could read back. */
export function cellText(value: Cell | undefined): string {
  if (typeof value !== 'number') return value ?? ''
  const text = String(value)
  return text.includes('e') ? value.toLocaleString('en-US', { useGrouping: false, maximumFractionDigits: 20 }) : text
}

/** Line ends and signs that a spreadsheet file cannot keep make no difference. */
export const comparable = (text: string): string =>
  text
    .replace(/\r\n?/g, '\n')
    .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g, '')
    .trim()
