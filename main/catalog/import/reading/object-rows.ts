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
  'whatsapp',
  'email',
  'saldo',
  'divida',
  'debito',
  'endereco',
  'cidade',
  'estado',
]

/** A row by the keys of its columns' titles. */
export type ObjectRow = {
  /** The row's number as the spreadsheet shows it. */
  line: number
  cells: Record<string, string>
}

/**
 * The first sheet of a list of customers, debts or sales: each row's texts by the key of their column's title. The row of
 * titles is the one that has most of these words.
 */
export async function spreadsheetObjectRows(
  filePath: unknown,
  titleWords: readonly string[] = customerTitles,
): Promise<Record<string, string>[]> {
  const workbook = await openWorkbook(await safeProductImportFile(filePath))
  return (await objectRows(workbook, titleWords)).map(({ cells }) => cells)
}

/** The same of a workbook that is open, with the number of each row. */
export const objectRows = async (
  workbook: Workbook,
  titleWords: readonly string[] = customerTitles,
): Promise<ObjectRow[]> => inTurns(byTitles(await workbook.rows(workbook.sheetNames[0]!, asShown), titleWords))

function* byTitles(sheet: readonly SheetRow[], titleWords: readonly string[]): Generator<void, ObjectRow[]> {
  const rows: { line: number; texts: string[] }[] = []
  for (const { row: line, cells, failed } of sheet) {
    const texts = cells.map(cellText)
    // A formula without a result says nothing; one that nobody ever computed is a text that looks like it.
    for (const [column, error] of failed ?? []) if (!error.startsWith('=')) texts[column] = ''
    if (texts.some(text => text.trim())) rows.push({ line, texts })
    yield
  }

  const score = (texts: string[]) =>
    texts.map(normalizedImportHeader).filter(key => titleWords.some(word => key.includes(word))).length
  const scores = rows.slice(0, 25).map(({ texts }) => score(texts))
  const best = Math.max(...scores)
  const titles = best >= 2 ? scores.indexOf(best) : 0
  const keys = (rows[titles]?.texts ?? []).map(normalizedImportHeader)
  const found: ObjectRow[] = []
  for (const { line, texts } of rows.slice(titles + 1)) {
    const cells: Record<string, string> = {}
    for (const [column, key] of keys.entries()) if (key) cells[key] = texts[column] ?? ''
    found.push({ line, cells })
    yield
  }
  return found
}
