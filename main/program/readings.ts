import { partsReports, partsViewPage, partsViewSummary } from '../../modules/autoparts/main/management/reports'
import { catalogSummary } from '../../modules/autoparts/main/vehicles/summary'
import { reportCsv as deliverySheet } from '../../modules/gas/main/report/csv'
import { deliveryReport } from '../../modules/gas/main/report/report'
import { petReport } from '../../modules/petshop/main/reports/summary'
import { reportData as repairReport } from '../../modules/repairs/main/papers/report-data'
import { copyDatabase } from '../backup/copy-database'
import { packedRequest } from '../backup/packing'
import { checkedCopy } from '../backup/restore/check-copy'
import { formatBusinessDateTime, now } from '../frame/clock'
import { costRepairPlan, historicalCostRepairPlan } from '../reports/costs/plan'
import { performanceInsights } from '../reports/dashboard/insights'
import { dashboardSummary } from '../reports/dashboard/summary'
import { reportDocument } from '../reports/document/page'
import { reportWorkbook } from '../reports/document/workbook'
import { studioOverview } from '../reports/studio/overview'
import { reportCategories } from '../reports/types/products/categories'
import { productsSold } from '../reports/types/products/sold'
import { runReport } from '../reports/types/run'
import { inventoryBalance } from '../stock/balance/balance'

/** What can be read beside the till, in a thread of its own: plain functions of a request that read `state.db` and write nothing. */
export const readings = {
  report: runReport,
  productsSold,
  productCategories: reportCategories,
  inventoryBalance,
  overview: studioOverview,
  dashboard: dashboardSummary,
  insights: performanceInsights,
  costPlan: costRepairPlan,
  costRepair: historicalCostRepairPlan,
  deliveries: deliveryReport,
  deliverySheet,
  repairs: repairReport,
  pets: petReport,
  catalogSummary,
  partsViewSummary,
  partsViewPage,
  partsReports,
}

const generated = () => ({ generatedAt: now() })

/** What an answer says of the hour: added whenever somebody asks, for the rest is remembered until the next write. */
export const ofTheHour = {
  report: generated,
  inventoryBalance: generated,
  dashboard: () => ({ businessNow: formatBusinessDateTime(now()) }),
} satisfies { [Name in keyof Readings]?: () => object }

type Making = (payload: never) => string | Uint8Array | Promise<string | Uint8Array>

/** Long work without the open database: what a report becomes on paper and in a sheet, and copies of the whole company. */
const makings = {
  document: reportDocument,
  workbook: reportWorkbook,
  databaseCopy: copyDatabase,
  packedCopy: packedRequest,
  checkedCopy,
} satisfies Record<string, Making>

export type Readings = typeof readings
export type Makings = typeof makings

export const programReadings = { readings, makings, ofTheHour }
