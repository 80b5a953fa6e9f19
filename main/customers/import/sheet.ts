import { basename } from 'node:path'
import { titledSheet } from '../../catalog/import/reading/object-rows'
import { openWorkbook, safeProductImportFile } from '../../catalog/import/reading/workbook'
import { inTurns } from '../../frame/turns'
import { notedBalances } from '../export/noted-balances'
import { readCustomers, type SheetCustomer, type Unread } from './row'

export type CustomerSheet = {
  fileName: string
  rows: SheetCustomer[]
  unread: Unread[]
  /** This company exported it. */
  isOwn: boolean
}

export async function readCustomerSheet(filePath: string): Promise<CustomerSheet> {
  const workbook = await openWorkbook(await safeProductImportFile(filePath))
  const sheet = await titledSheet(workbook)
  const noted = await notedBalances(workbook)
  const read = await inTurns(readCustomers(sheet, noted))
  return { fileName: basename(filePath), ...read, isOwn: noted !== undefined }
}
