/*
 * Puts together the studio report from the parts that read sales, credit, drawers, ledger and
 * stock. One scope is made from the request and handed to them all, so that they speak of the same
 * days and filters. Readings that several parts need, such as the sales and their history, are
 * made once and shared. When the company's sales are given, the local picture is made first, or
 * taken from an earlier reading, and then merged with them.
 */
import type { StudioOverview, StudioRequest } from '../../../common/reports/studio'
import { companyReach, ownReach } from '../../computer/register'
import { getSetting } from '../../frame/settings'
import { vendorRanking } from '../../team/vendor-sales'
import { costRepairPlan } from '../costs/plan'
import { untilWritten } from '../reading/connection'
import type { CompanySales } from './company/ask'
import { ofCompany } from './company/merge'
import { openAccounts } from './money/accounts'
import { creditAlerts, creditIssued, creditOwed, creditReceived } from './money/credit'
import { cashOptions, drawersByDay, sessionBalances } from './money/drawers'
import { ledger } from './money/ledger'
import { filtersOf, periodOf, type StudioScope, studioScope } from './period'
import { storeGoals } from './sales/goals'
import { goodsSold } from './sales/goods'
import { cashGroups, operatorGroups, orderChannels, peakHours, soldByDay } from './sales/groups'
import {
  bestPeriod,
  type DayOfHistory,
  historyElsewhere,
  profitBefore,
  salesHistory,
  sumsBetween,
} from './sales/history'
import { fiscalNotes } from './sales/notes'
import { waysOfPaying } from './sales/payments'
import { soldIn } from './sales/sold'
import { inventory } from './stock'
import { stockMovementSummary, stockMovements } from './stock-movements'
import { ownCosts, summaryOf } from './summary'
import { trendOf } from './trend'

/** A period as one picture: this computer's, and with the cloud's answer the company's. */
export function studioOverview({ company, ...request }: StudioRequest & { company?: CompanySales }): StudioOverview {
  // Kept as a function so that nothing is read when an earlier result can be used.
  const read = () => localOverview(request)
  if (!company) return read()
  // The cloud may tell something new where nothing was written here. A whole ledger is too large to keep.
  const known = request.ledgerRows === undefined ? read() : untilWritten(`here ${JSON.stringify(request)}`, read)
  // The request without the company's answer is the key of what is kept. Other dates or filters
  // are read anew, while a new answer for the same request is merged into the same local picture.
  return ofCompany(known, company)
}

function localOverview(request: StudioRequest): StudioOverview {
  const scope = studioScope(request)
  const sold = soldIn(scope)
  const history = salesHistory(scope)
  const drawers = drawersByDay(scope)
  const issued = creditIssued(scope)
  const received = creditReceived(scope)
  const costs = ownCosts(scope, request)
  // Holds the list and its sums. They are used twice, for the summary and for the overview itself,
  // so both show the same totals.
  const money = ledger(scope, request)
  // The two counts of units are taken out because the inventory needs them; left in, they would be
  // spread into the overview with the rest.
  const { soldUnits, creditUnits, ...goods } = goodsSold(scope)
  // Read before the picture is put together because its summary is made from the same list.
  const movements = stockMovements(scope)
  // The profit is placed after the sums of the history and so replaces one of that name. Repairing
  // costs concerns the whole shop, so a narrowed scope gets null and the plan is not made.
  return {
    period: periodOf(scope),
    filters: filtersOf(scope),
    summary: summaryOf(scope, {
      sold,
      before: { ...sumsBetween(history, scope.previousFrom, scope.previousTo), profit: profitBefore(scope) },
      drawers,
      issued,
      received,
      owed: creditOwed(scope),
      costs,
      ...money,
    }),
    trend: trendOf(
      soldByDay(sold),
      drawers,
      issued.map(({ day, amount }) => ({ day, creditIssued: amount })),
      received.map(({ day, amount }) => ({ day, creditReceived: amount })),
    ),
    payments: waysOfPaying(scope),
    ...goods,
    peakHours: peakHours(sold),
    cashGroups: cashGroups(sold),
    operatorGroups: operatorGroups(sold),
    orderChannels: orderChannels(sold),
    goals: goalsOf(scope, history),
    cashOptions: cashOptions(),
    fiscal: fiscalNotes(scope),
    creditAlerts: creditAlerts(scope),
    bestMonth: bestPeriod(history, 7),
    bestYear: bestPeriod(history, 4),
    accounts: openAccounts(scope),
    inventory: inventory(scope, { soldUnits, creditUnits, wasteCost: costs.waste }),
    ...money,
    sessionBalances: sessionBalances(scope),
    stockMovements: movements,
    stockMovementSummary: stockMovementSummary(scope, movements),
    costIntegrity: scope.scoped ? null : costRepairPlan({ dateFrom: scope.start, dateTo: scope.end }),
    cloudManaged: false,
    dataScopeLabel: ownReach(),
    reportReach: { own: ownReach(), company: companyReach() },
  }
}

/** The whole shop's, whomever the request is about and at whichever register it was sold. */
function goalsOf(scope: StudioScope, history: readonly DayOfHistory[]): StudioOverview['goals'] {
  // The dates are the ones the scope settled on, not those of the request as it came.
  const { start: dateFrom, end: dateTo, scoped } = scope
  const vendorsEnabled = getSetting('vendors_enabled') === '1'
  // A narrowed history would make the shop's goals look missed, so a new scope is built from the
  // dates alone. If nothing was narrowed, the history already read will do and a second reading is
  // saved.
  const ofAll = scoped ? salesHistory(studioScope({ dateFrom, dateTo })) : history
  // What was sold elsewhere is added for the goals alone; the best month and year go by the local
  // history. With vendors switched off the ranking is not worked out, and the list is empty.
  return {
    store: storeGoals([...ofAll, ...historyElsewhere()], dateTo),
    vendorsEnabled,
    vendors: vendorsEnabled ? vendorRanking({ dateFrom, dateTo }) : [],
  }
}
