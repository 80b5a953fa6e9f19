import type { Fields } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { DashboardRequest, DashboardSummary, RecentSale } from '../../../common/reports/dashboard'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { cashSessionSummary } from '../../cash/summary'
import { ownReach } from '../../computer/register'
import { creditOwed } from '../../credit/summary/figures'
import { creditDays } from '../../credit/summary/summary'
import { statement } from '../../database/statements'
import { costTotals } from '../../finance/costs/totals'
import { financialBreakdown } from '../../finance/dashboard/breakdown'
import { refundsOf } from '../../finance/dashboard/refunds'
import { businessTimezone } from '../../frame/clock'
import { readFastRemoteCache } from '../../frame/remote/fast-remote-cache'
import { reportDb } from '../../returns/report-db'
import { currentLowStockAlertRows, lowStockAlertsEnabled } from '../../stock/alerts/refresh'
import { expirySummary } from '../../stock/lots/expiry'
import { purchaseFigures } from '../../stock/purchase-list/list'
import { reportSaleRecognitionSql } from '../recognition'
import { companyFigures } from './company'
import { dayByDay } from './day-by-day'
import { comparedDays, dashboardDays, monthOf } from './days'
import { compared, during, orderOverview, sumOf } from './figures'
import { bestMonth, returnsOf, salesAsMade } from './history'
import { openCashRows } from './open-cash'
import { accountsDue, creditOfDay } from './owed'
import { cashRanking, operatorBreakdown, operatorRanking, shiftBreakdown } from './rankings'
import { type Sold, soldOn } from './sold'

type Asked = DashboardRequest & {
  /** Names the cloud's last answer about all registers, where there is one to look at. */
  company?: string
  /** How many reminders are due: a matter of the hour, which this answer outlives. */
  reminders?: number
}

/** How the shop is doing. */
export function dashboardSummary({ reminders = 0, ...request }: Asked = {}): DashboardSummary {
  const days = dashboardDays(request)
  const moment = {
    businessDate: days.today,
    selectedDate: days.day,
    businessTimezone: businessTimezone(),
  }
  if (!currentOperatorCanViewManagementFinancials())
    return { restricted: true, management: null, scope: 'operator_cash', ...moment }

  // The day that is looked at is the period's last one.
  const sold = soldOn(days)
  const ofPeriod = sold.filter(({ recognised }) => recognised)
  const ofDay = during(ofPeriod, { from: days.day, to: days.day })
  const orders = orderOverview(sold, days)
  const cameIn = sold.filter(({ completed }) => completed)
  const cameInOnDay = during(cameIn, { from: days.day, to: days.day })

  const own = {
    revenue: sumOf(cameInOnDay, 'revenue'),
    // What came in for a debt whose sale was cancelled is the customer's again.
    profit: roundCurrency(sumOf(cameInOnDay, 'profit') - sumOf(refundsOf(days.day, days.day), 'paid_amount')),
    saleCount: sumOf(cameInOnDay, 'sale_count'),
    openCashRows: openCashRows(),
    sold: rankingsOf(ofPeriod),
    cameIn: rankingsOf(cameIn),
  }
  const remoteOperations = request.company ? readFastRemoteCache<Fields | null>(request.company, null) : null
  const {
    company,
    openCashRows: openRows,
    openCashCount,
    ...rankings
  } = companyFigures(remoteOperations, days.period, own)
  const { revenue, profit, saleCount } = company ?? own

  const lowStockAlerts = lowStockAlertsEnabled() ? currentLowStockAlertRows() : []
  const { expenses, waste } = costTotals(days.from, days.to)
  const { today, soon } = creditDays()
  const { open, overdue, dueSoon, overdueCount } = creditOwed(today, soon)
  const between = comparedDays(days.day)
  const asMade = salesAsMade()
  // All that is compared lies in these days.
  const history = [...asMade, ...returnsOf({ from: between.month.before.from, to: days.day })]
  const day = compared(history, between.day)
  return {
    ...moment,
    selectedPeriod: days.period,
    revenue,
    saleCount,
    profit,
    ordersToday: days.from === days.to ? orders : orderOverview(sold, { from: days.today, to: days.today }),
    ...ofOpenSession(),
    lowStock: lowStockAlerts.length,
    lowStockAlerts,
    purchasePlan: purchaseFigures(),
    ...accountsDue(monthOf(days.day)),
    ...creditOfDay(days.day),
    expiry: expirySummary().totals,
    reminders,
    recent: recentSales(),
    management: {
      openCashCount,
      openCashRows: openRows,
      shiftBreakdown: shiftBreakdown(ofDay),
      operatorBreakdown: operatorBreakdown(ofDay),
      remoteOperations,
      ...(company && { company }),
      analytics: {
        financialSummary: financialBreakdown({ ...chainOf(ofPeriod), operatingExpenses: expenses, waste }),
        dataScopeLabel: ownReach(),
        period: days.period,
        dateFrom: days.from,
        dateTo: days.to,
        comparisons: {
          today: day,
          week: compared(history, between.week),
          month: compared(history, between.month),
          custom: day,
        },
        orders,
        expenses,
        waste,
        credit: { open, overdue, dueSoon, overdueCount },
        bestMonth: bestMonth(asMade),
        days: dayByDay(history, days.day),
        ...rankings,
      },
    },
  }
}

const rankingsOf = (rows: readonly Sold[]) => ({
  cashRanking: cashRanking(rows),
  operatorRanking: operatorRanking(rows),
})

const chain = ['gross', 'discounts', 'surcharges', 'revenue', 'productCost', 'paymentFees', 'taxes'] as const
function chainOf(rows: readonly Sold[]) {
  const sums = Object.fromEntries(chain.map(name => [name, sumOf(rows, name)])) as Record<
    (typeof chain)[number],
    number
  >
  // A sale's gross holds what was charged on top, which is a step of its own here.
  return { ...sums, gross: sums.gross - sums.surcharges, saleProfit: sumOf(rows, 'profit') }
}

/** What went through the drawer that whoever asks has open, whichever day it is: as the cash screen says it. */
function ofOpenSession() {
  const session = getCurrentOpenCashSession()
  const summary = session && cashSessionSummary(session.id)
  return { shiftRevenue: summary?.salesTotal ?? 0, shiftSaleCount: summary?.saleCount ?? 0 }
}

/**
 * An index holds those that counted when they were made: thousands of receipts may have come in since. The minus has it
 * taken, and not the table.
 */
const recentSales = (): RecentSale[] =>
  statement<RecentSale>(
    reportDb(),
    `SELECT s.id, s.number, s.total, s.payment_method, s.payment_status, s.created_at
     FROM main.sales made CROSS JOIN sales s ON s.id = made.id
     WHERE ${reportSaleRecognitionSql('made')} AND ${reportSaleRecognitionSql()} ORDER BY -made.id LIMIT 8`,
  ).all()
