import { basename } from 'node:path'
import { titledSheet } from '../../catalog/import/reading/object-rows'
import { openWorkbook, safeProductImportFile } from '../../catalog/import/reading/workbook'
import { holdsAccounts } from '../../finance/account-sheet'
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
  // TODO(finance): such a sheet holds customers with their accounts. Read as a register, it would make credit of debts.
  if (holdsAccounts(sheet.keys))
    throw new Error(
      'Esta planilha é de contas, com vencimento e valor, que ainda não podem ser importadas. Escolha uma só com o cadastro dos clientes.',
    )
  const noted = await notedBalances(workbook)
  const read = await inTurns(readCustomers(sheet, noted))
  return { fileName: basename(filePath), ...read, isOwn: noted !== undefined }
}
