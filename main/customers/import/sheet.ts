import { basename } from 'node:path'
import { normalizedImportHeader } from '../../../common/text'
import { cellText, type SheetRow } from '../../catalog/import/reading/cells'
import { titledSheet } from '../../catalog/import/reading/object-rows'
import { openWorkbook, safeProductImportFile } from '../../catalog/import/reading/workbook'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { inTurns } from '../../frame/turns'
import { notedBalances } from '../export/noted-balances'
import { nameKey } from '../known'
import { isExport, readCustomers, type SheetCustomer, type Unread } from './row'
import { totalsIn } from './totals'

export type CustomerSheet = {
  fileName: string
  rows: readonly SheetCustomer[]
  /** Lines that are no customers: what sums up the others, and what somebody took out. */
  leftOut: readonly SheetCustomer[]
  unread: readonly Unread[]
  /** What stands above the columns that say nothing to the shop. */
  unreadColumns: readonly string[]
  /** This company exported it. */
  isOwn: boolean
}

export async function readCustomerSheet(filePath: string): Promise<CustomerSheet> {
  const workbook = await openWorkbook(await safeProductImportFile(filePath))
  let lines: readonly SheetRow[] = []
  const sheet = await titledSheet({
    ...workbook,
    rows: async (...asked) => {
      const rows = await workbook.rows(...asked)
      lines = rows
      return rows
    },
  })
  const noted = await notedBalances(workbook, isExport(sheet.keys))
  const { rows, unread, strange } = await inTurns(readCustomers(sheet, noted, creditsByName()))
  const totals = totalsIn(rows)
  return {
    fileName: basename(filePath),
    rows: rows.filter(row => !totals.has(row)),
    leftOut: [...totals],
    unread,
    unreadColumns: strange.size ? titlesOf(lines, sheet.keys, strange) : [],
    isOwn: noted !== undefined,
  }
}

function creditsByName(): ReadonlyMap<string, number> {
  const rows = statement<{ name: string; credit: number }>(
    state.db,
    'SELECT name, ROUND(store_credit_balance, 2) AS credit FROM customers WHERE store_credit_balance > 0',
  ).all()
  return new Map(rows.map(({ name, credit }) => [nameKey(name), credit]))
}

/** The titles as they were written: their keys have neither accents nor capitals. */
function titlesOf(lines: readonly SheetRow[], keys: readonly string[], places: ReadonlySet<number>): string[] {
  const isTitles = ({ cells }: SheetRow) =>
    cells.length === keys.length && cells.every((cell, at) => normalizedImportHeader(cellText(cell)) === keys[at])
  const titles = lines.find(isTitles)?.cells ?? []
  return [...places].sort((a, b) => a - b).map(place => cellText(titles[place]).trim() || `Coluna ${letterOf(place)}`)
}

/** As spreadsheet programs name a column: A to Z, then AA. */
const letterOf = (place: number): string =>
  (place < 26 ? '' : letterOf(Math.floor(place / 26) - 1)) + String.fromCharCode(65 + (place % 26))

/** The same sheet with one line more or less. */
export function withLine(sheet: CustomerSheet, line: number, isOut: boolean): CustomerSheet {
  const [from, to] = isOut ? [sheet.rows, sheet.leftOut] : [sheet.leftOut, sheet.rows]
  const stays = from.filter(row => row.line !== line)
  const goes = [...to, ...from.filter(row => row.line === line)].sort((a, b) => a.line - b.line)
  return { ...sheet, rows: isOut ? stays : goes, leftOut: isOut ? goes : stays }
}
