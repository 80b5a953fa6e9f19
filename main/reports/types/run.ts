/*
 * Turns a report request into its answer. The requested type picks one function, the request is
 * read into a scope once, and that function gets both. What comes back is then labelled with the
 * registers it covers, unless the type counts as the shop's own. The check on registers has to
 * come before the report runs, and the label after it, because a report may bring its own.
 */
import { allRegisters, someRegisters } from '../../../common/reports/reach'
import type { ReportRequest, ReportScope } from '../../../common/reports/request'
import type { ReportResult } from '../../../common/reports/result'
import { countsCompany, countsShop, filtersOf, type OrdinaryReportType } from '../../../common/reports/types'
import { companyReach, ownReach } from '../../computer/register'
import { assertOwnRegisters, reportScope } from '../reading/scope'
import { writtenQuestion } from './asked/answer'
import { cashMovementsReport } from './cash/movements'
import { cashReport } from './cash/sessions'
import { shiftsReport } from './cash/shifts'
import { catalogReport } from './catalog'
import { creditReport } from './owed/credit'
import { financeReport } from './owed/finance'
import { customersReport } from './people/customers'
import { operatorsReport } from './people/operators'
import { vendorsReport } from './people/vendors'
import { bestSellersReport } from './sales/best-sellers'
import { comparisonReport } from './sales/comparison'
import { dayReport } from './sales/day'
import { ordersReport } from './sales/orders'
import { peakHoursReport } from './sales/peak-hours'
import { salesReport } from './sales/sales'
import { expiryReport } from './stock/expiry'
import { purchaseListReport } from './stock/purchase-list'
import { returnsReport } from './stock/returns'

/** A type of report: the request as it holds, and as it came for what only this type asks. It reads and writes nothing. */
export type Report = (scope: ReportScope, request: ReportRequest) => ReportResult

/** Every type beside the written questions. */
const reports: Record<OrdinaryReportType, Report> = {
  sales: salesReport,
  best_sellers: bestSellersReport,
  peak_hours: peakHoursReport,
  products: catalogReport,
  orders: ordersReport,
  performance_compare: comparisonReport,
  daily: dayReport,
  shifts: shiftsReport,
  cash: cashReport,
  cash_movements: cashMovementsReport,
  returns: returnsReport,
  credit: creditReport,
  purchase_list: purchaseListReport,
  expiry: expiryReport,
  vendors: vendorsReport,
  customers: customersReport,
  operators: operatorsReport,
  finance: financeReport,
}

/** The answer of any report type. One that nobody knows is the company's result. */
export function runReport(request: ReportRequest): ReportResult {
  // A missing or empty type means the sales report.
  const type = request.type ? String(request.type) : 'sales'
  // Names starting with smart_ go to the written questions before the table is looked at.
  // Object.hasOwn keeps inherited names out: a type of "toString" would otherwise find a function
  // on the prototype, and here it falls to finance.
  const report = type.startsWith('smart_')
    ? writtenQuestion
    : Object.hasOwn(reports, type)
      ? reports[type as OrdinaryReportType]
      : reports.finance
  const scope = reportScope(request)
  const ofCompany = countsCompany(type)
  // The result is not used, so a refusal can only come as an exception, before any figure is read.
  // Types without filters and company types skip it.
  if (filtersOf(type) !== 'none' && !ofCompany) assertOwnRegisters(scope)
  const answer = report(scope, request)
  if (countsShop(type)) return answer
  // A label the report set itself wins over the one worked out from its type.
  const reach = answer.dataScopeLabel ?? (ofCompany ? companyReach() : ownReach())
  const { cashDevices } = scope
  // Only the label for all registers is replaced, and only where the type takes filters and the
  // request lists registers. Any other reach stays as it is.
  return {
    ...answer,
    dataScopeLabel:
      reach === allRegisters && filtersOf(type) !== 'none' && cashDevices.length ? someRegisters(cashDevices) : reach,
  }
}
