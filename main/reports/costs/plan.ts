import type { CostChange, CostRepairPlan } from '../../../common/reports/cost-repair'
import type { ReportPeriod } from '../../../common/reports/request'

/** What today's costs would make of past sales, and every single change. */
export function historicalCostRepairPlan(_period: ReportPeriod): { plan: CostRepairPlan; changes: CostChange[] } {
  // TODO(reports): the plan.
  throw new Error('A reconstrução de custos ainda não está disponível.')
}
