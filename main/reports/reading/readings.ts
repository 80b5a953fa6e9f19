import { historicalCostRepairPlan } from '../costs/plan'
import { dashboardSummary } from '../dashboard/summary'
import { studioOverview } from '../studio/overview'
import { runReport } from '../types/run'

/** What can be read beside the till: plain functions of a request that read `state.db` and write nothing. */
export const readings = {
  report: runReport,
  overview: studioOverview,
  dashboard: dashboardSummary,
  costPlan: historicalCostRepairPlan,
}

type Making = (payload: never) => string | Uint8Array | Promise<string | Uint8Array>

/** Long work without a database: what a report becomes on paper and in a sheet. */
export const makings = {} satisfies Record<string, Making>

export type Readings = typeof readings
export type Makings = typeof makings
