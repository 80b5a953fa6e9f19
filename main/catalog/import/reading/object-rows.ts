import { normalizedImportHeader } from '../../../../common/text'
import { inTurns } from '../../../frame/turns'
import { cellText, type SheetRow, type Workbook } from './cells'
import { asShown } from './number-formats'
import { openWorkbook, safeProductImportFile } from './workbook'

const customerTitles = [
  'nome',
  'cliente',
  'razao social',
  'codigo',
  'cpf',
  'cnpj',
  'telefone',
  'celular',
  'fiado',
  'deve',
  'whatsapp',
  'email',
  'saldo',
  'divida',
  'debito',
  'endereco',
  'cidade',
  'estado',
]

/** A sheet whose columns are known by the keys of their titles. */
export type TitledSheet = {
  /** Empty for a column without a title. */
  keys: readonly string[]
  /** Those below the titles that hold anything, with the numbers that the spreadsheet shows. */
  rows: readonly SheetRow[]
}

/**
 * The first sheet of a list of customers, debts or sales. The row of titles is, near its beginning, the one that has most
 * of these words.
 */
export async function titledSheet(
  workbook: Workbook,
  titleWords: readonly string[] = customerTitles,
): Promise<TitledSheet> {
  const rows = await inTurns(filledRows(await workbook.rows(workbook.sheetNames[0]!, asShown)))
  const keys = rows.slice(0, 25).map(({ cells }) => cells.map(cell => normalizedImportHeader(cellText(cell))))
  const scores = keys.map(row => row.filter(key => titleWords.some(word => key.includes(word))).length)
  const best = Math.max(...scores)
  const titles = best >= 2 ? scores.indexOf(best) : 0
  return { keys: keys[titles] ?? [], rows: rows.slice(titles + 1) }
}

/** The rows that say anything. */
export function* filledRows(rows: readonly SheetRow[]): Generator<void, SheetRow[]> {
  const found: SheetRow[] = []
  for (const row of rows) {
    // A formula without a result says nothing; one that nobody ever computed is a text that looks like it.
    for (const [column, error] of row.failed ?? []) if (!error.startsWith('=')) row.cells[column] = ''
    if (row.cells.some(cell => cellText(cell).trim())) found.push(row)
    yield
  }
  return found
}

/** Each row's texts by the key of their column's title. Of two columns with one title the later holds. */
export async function spreadsheetObjectRows(
  filePath: unknown,
  titleWords?: readonly string[],
): Promise<Record<string, string>[]> {
  const { keys, rows } = await titledSheet(await openWorkbook(await safeProductImportFile(filePath)), titleWords)
  return inTurns(
    (function* () {
      const records: Record<string, string>[] = []
      for (const { cells } of rows) {
        const record: Record<string, string> = {}
        for (const [column, key] of keys.entries()) if (key) record[key] = cellText(cells[column])
        records.push(record)
        yield
      }
      return records
    })(),
  )
}
