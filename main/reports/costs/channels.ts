/*
 * Offers the cost repair on two channels: one only answers with the plan for a period, the other
 * carries it out through applyCostRepair, which checks the right itself.
 */
import type { ReportPeriod } from '../../../common/reports/request'
import { byOperator } from '../../access/guards'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { answerBeside } from '../reading/beside'
import { applyCostRepair } from './apply'

export const costRepairChannels = byOperator({
  'reports:cost-repair-preview': ({ dateFrom, dateTo }: ReportPeriod = {}) => {
    assertCurrentOperatorManagement('conferir os custos históricos')
    return answerBeside('costPlan', { dateFrom, dateTo })
  },
  'reports:cost-repair-apply': applyCostRepair,
})
