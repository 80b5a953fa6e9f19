import { byItsName, byOwnerOnHost } from '../../access/guards'
import { exportAccounts } from './export/accounts'
import { exportFinance } from './export/report'
import { chooseFinanceSheet, commitFinanceSheet } from './import/preview'

export const financeSheetChannels = byItsName({
  'finance:spreadsheet:choose': chooseFinanceSheet,
  'finance:spreadsheet:commit': byOwnerOnHost('A importação de contas', commitFinanceSheet),
  'finance:accounts:export': exportAccounts,
  'finance:export-excel': exportFinance,
})
