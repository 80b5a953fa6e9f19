/*
 * Ties four spreadsheet channels to their handlers. Both import steps pass through byOwnerOnHost
 * with one shared label; the two exports are entered without that guard.
 */
import { byItsName, byOwnerOnHost } from '../../access/guards'
import { exportAccounts } from './export/accounts'
import { exportFinance } from './export/report'
import { chooseFinanceSheet, commitFinanceSheet } from './import/preview'

const importing = 'A importação de contas'

export const financeSheetChannels = byItsName({
  // Nobody looks through a whole sheet to be told then.
  'finance:spreadsheet:choose': byOwnerOnHost(importing, chooseFinanceSheet),
  'finance:spreadsheet:commit': byOwnerOnHost(importing, commitFinanceSheet),
  'finance:accounts:export': exportAccounts,
  'finance:export-excel': exportFinance,
})
