import type { stream } from 'exceljs'
import { numberOf } from '../../../common/fields'
import { readNotes, writeNotes } from '../../catalog/export/notes-page'
import type { Workbook } from '../../catalog/import/reading/cells'
import type { ExportedCustomer } from './columns'

/** What the export wrote about a customer's money. Nobody is named: whoever gets a part of the sheet gets this page, too. */
export type NotedBalance = { debt: number; credit: number }

function* balances(customers: readonly ExportedCustomer[]): Generator<number[]> {
  for (const { id, debt_open, store_credit_balance } of customers)
    if (debt_open || store_credit_balance) yield [id, debt_open, store_credit_balance]
}

export const noteBalances = (workbook: stream.xlsx.WorkbookWriter, customers: readonly ExportedCustomer[]) =>
  writeNotes(workbook, balances(customers))

/** By the customer's id. Undefined for any sheet but this company's own; who isn't noted had no balance. */
export async function notedBalances(
  workbook: Workbook,
  isExport: boolean,
): Promise<ReadonlyMap<number, NotedBalance> | undefined> {
  const { notes } = (await readNotes(workbook, 'clientes', isExport)) ?? {}
  return (
    notes &&
    new Map(notes.map(([id, debt, credit]) => [numberOf(id), { debt: numberOf(debt), credit: numberOf(credit) }]))
  )
}
