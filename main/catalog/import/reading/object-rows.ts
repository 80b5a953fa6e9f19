import { normalizedImportHeader } from '../../../../common/text'
import { cellText } from './cells'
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

/**
 * The first sheet of a list of customers, debts or sales: each row's texts by the key of their column's title. The row of
 * titles is the one that has most of these words.
 */
export async function spreadsheetObjectRows(
  filePath: unknown,
  titleWords: readonly string[] = customerTitles,
): Promise<Record<string, string>[]> {
  const workbook = await openWorkbook(await safeProductImportFile(filePath))
  const rows = (await workbook.rows(workbook.sheetNames[0]!, asShown))
    .map(({ cells }) => cells.map(cellText))
    .filter(cells => cells.some(text => text.trim()))

  const score = (cells: string[]) =>
    cells.map(normalizedImportHeader).filter(key => titleWords.some(word => key.includes(word))).length
  const scores = rows.slice(0, 25).map(score)
  const best = Math.max(...scores)
  const titles = best >= 2 ? scores.indexOf(best) : 0
  const keys = (rows[titles] ?? []).map(normalizedImportHeader)
  return rows.slice(titles + 1).map(cells => {
    const record: Record<string, string> = {}
    for (const [column, key] of keys.entries()) if (key) record[key] = cells[column] ?? ''
    return record
  })
}
