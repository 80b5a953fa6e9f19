import type { Fields } from '../../../../common/fields'
import { byRule } from '../../../../main/access/guards'
import { currentOperatorCanViewManagementFinancials } from '../../../../main/access/rights'
import { answerBeside, type Known } from '../../../../main/reports/reading/beside'

/** Figures for whoever runs the shop: they show cost and profit. */
export const managementChannels = byRule(
  () => currentOperatorCanViewManagementFinancials(),
  'Somente administrador ou gerente pode abrir os relatórios.',
  {
    'autoparts:reports:summary': () => answerBeside('partsViewSummary', {}),
    'autoparts:reports:page': (request: Fields & Known = {}) => answerBeside('partsViewPage', request),
    'autoparts:reports': (request: Fields & Known = {}) => answerBeside('partsReports', request),
  },
)
