import { basename } from 'node:path'
import type { EntryType } from '../../../../common/finance/ledger'
import { roundCurrency } from '../../../../common/money'
import type { SheetRow } from '../../../catalog/import/reading/cells'
import { cellText } from '../../../catalog/import/reading/cells'
import { filledRows } from '../../../catalog/import/reading/object-rows'
import { openWorkbook, safeProductImportFile } from '../../../catalog/import/reading/workbook'
import { inTurns } from '../../../frame/turns'
import type { FinanceImportContact, FinanceImportRow } from '../types'
import { type AccountField, type ColumnMapping, findTitles } from './columns'
import { readContacts } from './register'
import { readAccounts } from './rows'
import { asMeant } from './values'

export type FinanceWorkbookResult = {
  fileName: string
  sheetName: string
  /** As the spreadsheet numbers it. */
  headerRow: number
  /** The title of each field's column. */
  detectedMapping: Partial<Record<AccountField, string>>
  rows: FinanceImportRow[]
  contacts: FinanceImportContact[]
  summary: {
    total: number
    contacts: number
    valid: number
    invalid: number
    payable: number
    receivable: number
    /** Of the valid rows. */
    amount: number
  }
}

/** The list of accounts of a sheet: its titles, and what stands below them. */
export type AccountTable = { sheetName: string; titles: SheetRow; rows: readonly SheetRow[]; mapping: ColumnMapping }

/** Due dates and amounts alone are enough. */
const leastScore = 8

/** Whether accounts are to be paid or received: `all` of them, or those of which neither sheet nor row says it. */
export type WantedType = { all: EntryType } | { others?: EntryType }

/** Reads the accounts in a spreadsheet, whatever program or person made it. Writes nothing. */
export async function parseFinanceWorkbook(filePath: string, type: WantedType = {}): Promise<FinanceWorkbookResult> {
  const found = await findAccounts(filePath, type)
  if (!found)
    throw new Error('Não encontrei uma tabela de contas. A planilha precisa ter ao menos vencimento e valor/saldo.')
  return found
}

/** The same where a file may hold something else; undefined when no sheet of it lists accounts. */
export async function findAccounts(filePath: string, type: WantedType): Promise<FinanceWorkbookResult | undefined> {
  const file = await safeProductImportFile(filePath)
  const workbook = await openWorkbook(file)
  let best: { table: AccountTable; score: number } | undefined
  const registers = new Map<string, FinanceImportContact[]>()
  for (const sheetName of workbook.sheetNames) {
    const rows = await inTurns(filledRows(await workbook.rows(sheetName, asMeant)))
    const titles = await inTurns(findTitles(rows, listsAccounts))
    if (titles && titles.score > (best?.score ?? leastScore - 1)) {
      const { at, mapping, score } = titles
      best = { table: { sheetName, titles: rows[at]!, rows: rows.slice(at + 1), mapping }, score }
    }
    if (/client|forneced/i.test(sheetName)) registers.set(sheetName, await inTurns(readContacts(sheetName, rows)))
  }
  if (!best) return undefined
  const { sheetName, titles, mapping } = best.table
  // Its people come with their accounts.
  registers.delete(sheetName)
  const rows = await inTurns(readAccounts(best.table, type))
  const contacts = [...registers.values()].flat()
  const valid = rows.filter(row => row.valid)
  const ofType = (wanted: EntryType) => rows.filter(row => row.type === wanted).length
  return {
    fileName: basename(file),
    sheetName,
    headerRow: titles.row,
    detectedMapping: Object.fromEntries(
      Object.entries(mapping).map(([field, column]) => [field, cellText(titles.cells[column])]),
    ),
    rows,
    contacts,
    summary: {
      total: rows.length,
      contacts: contacts.length,
      valid: valid.length,
      invalid: rows.length - valid.length,
      payable: ofType('payable'),
      receivable: ofType('receivable'),
      amount: roundCurrency(valid.reduce((sum, { amount }) => sum + amount, 0)),
    },
  }
}

const listsAccounts = ({ dueDate, paymentDate, originalAmount, currentAmount }: ColumnMapping): boolean =>
  (dueDate ?? paymentDate) !== undefined && (originalAmount ?? currentAmount) !== undefined
