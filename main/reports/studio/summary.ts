/*
 * Puts figures that were read elsewhere together into the studio's summary and sets them against
 * the period before. The path runs from the sold rows through the summed sales to the real profit,
 * from which the margin is taken. Money drawers, credit and ledger are added up or passed on
 * beside it and don't touch the profit. Nothing here is kept between calls.
 */
import { roundCurrency } from '../../../common/money'
import type { StudioRequest, StudioSummary } from '../../../common/reports/studio'
import { costTotals } from '../../finance/costs/totals'
import { changePercent } from '../change-percent'
import { sumOf } from '../dashboard/figures'
import type { StudioScope } from './period'
import { type Sold, summed } from './sales/sold'

type Sums<Name extends string> = { readonly [name in Name]: number }

/** What the summary adds up. */
export type Figures = {
  sold: readonly Sold[]
  before: Sums<'sales' | 'revenue' | 'profit'>
  drawers: readonly Sums<'withdrawals' | 'supplies' | 'movements'>[]
  issued: readonly Sums<'amount' | 'count'>[]
  received: readonly Sums<'amount' | 'count'>[]
  owed: Sums<'open' | 'overdue' | 'overdueCount'>
  costs: Sums<'operatingExpenses' | 'waste'>
  ledgerSummary: Sums<'totalIn' | 'totalOut' | 'balance'>
}

/** What the shop spent and lost belongs to nobody in particular. */
export function ownCosts({ start, end, scoped }: StudioScope, { includeExpenses, includeWaste }: StudioRequest) {
  // A scoped request gets zeros without asking for the totals, since these costs can't be split
  // among people.
  const { expenses, waste } = scoped ? { expenses: 0, waste: 0 } : costTotals(start, end)
  // Only an explicit false leaves a cost out: a missing flag counts it.
  return { operatingExpenses: includeExpenses === false ? 0 : expenses, waste: includeWaste === false ? 0 : waste }
}

export function summaryOf(scope: StudioScope, figures: Figures): StudioSummary {
  const { profit: saleProfit, averageTicket, ...sales } = summed(figures.sold)
  const { operatingExpenses, waste } = figures.costs
  // With a sale profit of 120, expenses of 30 and waste of 10, 80 remain; on a revenue of 400 that
  // is a margin of 20 percent.
  const realProfit = roundCurrency(saleProfit - operatingExpenses - waste)
  return {
    ...sales,
    saleProfit,
    operatingExpenses,
    waste,
    realProfit,
    averageTicket,
    withdrawals: sumOf(figures.drawers, 'withdrawals'),
    supplies: sumOf(figures.drawers, 'supplies'),
    movementCount: sumOf(figures.drawers, 'movements'),
    creditIssued: sumOf(figures.issued, 'amount'),
    creditIssuedCount: sumOf(figures.issued, 'count'),
    creditReceived: sumOf(figures.received, 'amount'),
    creditReceivedCount: sumOf(figures.received, 'count'),
    creditOpen: figures.owed.open,
    creditOverdue: figures.owed.overdue,
    creditOverdueCount: figures.owed.overdueCount,
    ...comparedWith(figures.before, { ...sales, averageTicket }),
    marginPercent: marginOf(realProfit, sales.revenue),
    ...figures.ledgerSummary,
    unallocatedCostsHidden: scope.scoped,
  }
}

/**
 * Zero or negative revenue gives 0, so no division yields infinity or a margin with its sign
 * turned.
 */
export const marginOf = (profit: number, revenue: number): number => (revenue > 0 ? (profit / revenue) * 100 : 0)

/** The period against the one before it. */
export function comparedWith(
  before: Sums<'sales' | 'revenue' | 'profit'> & { averageTicket?: number },
  now: Sums<'sales' | 'revenue' | 'averageTicket'>,
) {
  // A missing or zero average is worked out instead: 300 from 4 sales gives 75. Without sales it
  // stays 0 rather than becoming NaN.
  const previousAverageTicket = before.averageTicket || (before.sales && before.revenue / before.sales)
  return {
    previousRevenue: before.revenue,
    previousProfit: before.profit,
    previousAverageTicket,
    previousSales: before.sales,
    revenueChangePercent: changePercent(now.revenue, before.revenue),
    averageTicketChangePercent: changePercent(now.averageTicket, previousAverageTicket),
    saleCountChangePercent: changePercent(now.sales, before.sales),
  }
}
