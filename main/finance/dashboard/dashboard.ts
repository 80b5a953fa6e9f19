/*
 * Puts a period's sales, bills, costs and drawer movements together into one result with its lists
 * and series. The request is turned into a period first, and the reads after it take their dates
 * from there. Bills known from the Host are left out before anything is summed, and the same
 * filtered lists feed both the summary and the rows by day, so that the two agree. Totals are
 * taken from the full lists, and only what is shown is cut to a maximum.
 */
import type {
  FinanceDashboard,
  FinanceMovement,
  FinancePeriod,
  FinancePeriodRequest,
  FinanceSeriesRow,
} from '../../../common/finance/dashboard'
import { type DrawerMovement, financePurposeLabels } from '../../../common/finance/drawer-movement'
import { grouped } from '../../../common/grouped'
import { allRegisters, allSalesOwnCosts } from '../../../common/reports/reach'
import { companyReach, ownReach } from '../../computer/register'
import { businessDate, businessInstants } from '../../frame/clock'
import { costsByDay, costTotals } from '../costs/totals'
import { drawerMovements, sumsOfDrawers } from '../drawer-movements'
import { entriesFromHost } from '../ledger/from-host'
import { openBalances } from './balances'
import { billMovements, isForGoods, newestFirst, sumOf } from './movements'
import { otherDrawers } from './other-drawers'
import { financePeriod } from './period'
import { isRefund, refundsOf } from './refunds'
import { bestDays, bestMonths, type DayOfSales, latestSales, salesByDay, totalsOf, waysOfPaying } from './sales'

/**
 * Cuts the list of expenses only. Their sum is taken before, so a long period keeps its right
 * total.
 */
const mostRows = 1000
const mostDrawerMovements = 5000
const mostCategories = 12

/** What a period earned and cost, and what is behind each figure. */
export function financeDashboard(request?: FinancePeriodRequest): FinanceDashboard {
  const period = financePeriod(request)
  const { dateFrom, dateTo, previousFrom, previousTo } = period
  // Only sales and drawers look at single days of the month: rent and wages belong to the whole of it.
  const dayNumbers = period.period === 'day_of_month' ? period.dayNumbers : []
  const days = { dateFrom, dateTo, dayNumbers }

  // Read once and used for the totals, the series and the best days, which therefore cannot
  // disagree.
  const sold = salesByDay(days)
  const sales = totalsOf(sold)
  const previous = totalsOf(salesByDay({ dateFrom: previousFrom, dateTo: previousTo }))

  // A till's sales say nothing of the company's bills, which it knows from the Host.
  const ofHost = entriesFromHost()
  const movements = billMovements(dateFrom, dateTo).filter(({ account_id }) => !ofHost.has(account_id))
  const payables = movements.filter(({ type }) => type === 'payable')
  const refunds = refundsOf(dateFrom, dateTo).filter(({ account_id }) => !ofHost.has(account_id))
  // Refunds come from refundsOf alone. Those among the payables are dropped, or they would count
  // twice. Payments for goods go too, since the profit of a sale already bears the cost of what
  // was sold.
  const expenses = newestFirst([...refunds, ...payables.filter(paid => !isForGoods(paid) && !isRefund(paid))])
  const incomes = movements.filter(({ type }) => type === 'receivable')
  const [operating, income] = [sumOf(expenses), sumOf(incomes)]
  const costs = costTotals(dateFrom, dateTo)

  // The day is the shop's, not that of the UTC time: '2026-05-09' gives '09' and then 9, to match
  // the day numbers. Without day numbers everything passes.
  const drawer = drawersOf(period).filter(
    ({ created_at }) => !dayNumbers.length || dayNumbers.includes(Number(businessDate(created_at).slice(8))),
  )
  const drawerSums = sumsOfDrawers(drawer)

  // Waste and costs are separate from the bills. With 250 from sales, 81 in bills, 10 in costs and
  // 4 wasted, 155 remain.
  const profit = sales.sale_profit - operating - costs.expenses - costs.waste + income
  // Null stands for "cannot be said", where the gross is zero or negative. The margin turns it
  // into 0, while the change on the previous period passes it on.
  const percentOfGross = (amount: number, gross: number) => (gross > 0 ? (amount / gross) * 100 : null)
  return {
    period,
    dataScopeLabel: reach(),
    summary: {
      ...sales,
      ...openBalances(),
      paid_payables: sumOf(payables),
      other_income: income,
      operating_expenses: operating,
      inventory_payments: sumOf(payables.filter(isForGoods)),
      managed_expenses: costs.expenses,
      waste_total: costs.waste,
      operating_expenses_total: operating + costs.expenses,
      cash_withdrawals: drawerSums.withdrawals,
      cash_supplies: drawerSums.supplies,
      cash_withdrawal_count: drawerSums.withdrawal_count,
      cash_supply_count: drawerSums.supply_count,
      real_net_profit: profit,
      margin_percent: percentOfGross(profit, sales.gross_sales) ?? 0,
      previous_gross: previous.gross_sales,
      previous_profit: previous.sale_profit,
      gross_change_percent: percentOfGross(sales.gross_sales - previous.gross_sales, previous.gross_sales),
    },
    series: seriesOf(period, sold, {
      spent: [...expenses.map(paidOn), ...costsByDay(dateFrom, dateTo)],
      earned: incomes.map(paidOn),
    }),
    payments: waysOfPaying(days),
    expenseCategories: categoriesOf(expenses),
    cashMovements: drawer.slice(0, mostDrawerMovements),
    cashPurposeCategories: drawerSums.purposes,
    sales: latestSales(days),
    expenses: expenses.slice(0, mostRows),
    bestMonths: bestMonths(),
    bestDays: bestDays(sold),
  }
}

/** Sales of all registers, but costs of this one alone: what another one has spent or lost stays there. */
const reach = () => (companyReach() === allRegisters && ownReach() !== allRegisters ? allSalesOwnCosts : companyReach())

/** Of all registers, the newest first. */
function drawersOf(period: FinancePeriod): DrawerMovement[] {
  // The end of the span is not part of it, so a movement at that very instant belongs to the next
  // day.
  const span = businessInstants(period.dateFrom, period.dateTo)
  const own = drawerMovements(span, financePurposeLabels)
  // A register's copy that was put back here has brought its movements along.
  const here = new Set(own.map(signOf))
  // Times are compared as text, which follows their order as long as they are written alike. Own
  // movements win over a copy with the same sign, so a withdrawal of 40 known from both sides
  // counts once.
  const others = otherDrawers(period).filter(
    movement => movement.created_at >= span.from && movement.created_at < span.until && !here.has(signOf(movement)),
  )
  // Two lists that are each in order are not so once joined, hence the sort. Without others the
  // own list stays as it was read.
  return others.length ? [...own, ...others].sort((one, other) => (one.created_at < other.created_at ? 1 : -1)) : own
}

/** Numbers differ between computers. */
const signOf = ({ created_at, type, amount }: DrawerMovement): string => `${created_at} ${type} ${amount}`

type Amount = { day: string; amount: number }
const paidOn = ({ movement_date, paid_amount }: FinanceMovement): Amount => ({
  day: movement_date,
  amount: paid_amount,
})

/** Together its rows come to the period's profit. */
function seriesOf(
  { days }: FinancePeriod,
  sold: readonly DayOfSales[],
  beside: Record<'spent' | 'earned', readonly Amount[]>,
) {
  // One row for each key, created when first needed. Days without sales, spending or income get
  // none.
  const rows = new Map<string, FinanceSeriesRow>()
  const rowOf = (day: string): FinanceSeriesRow => {
    // Beyond 100 days the rows are months: '2026-05-03' becomes '2026-05'. Sales, spending and
    // income all come through here, so they meet in the same row.
    const period_key = days > 100 ? day.slice(0, 7) : day
    const known = rows.get(period_key)
    if (known) return known
    const row = { period_key, sale_count: 0, gross: 0, surcharges: 0, sale_profit: 0, expenses: 0, net: 0 }
    rows.set(period_key, row)
    return row
  }
  // Adds rather than assigns, because several days fall into one row when the rows are months.
  for (const day of sold) {
    const row = rowOf(day.period_key)
    row.sale_count += day.sale_count
    row.gross += day.gross_sales
    row.surcharges += day.surcharges
    row.sale_profit += day.sale_profit
    row.net += day.sale_profit
  }
  for (const { day, amount } of beside.spent) {
    const row = rowOf(day)
    row.expenses += amount
    row.net -= amount
  }
  // Other income raises the net alone. It is no sale, so gross and sale_profit stay untouched.
  for (const { day, amount } of beside.earned) rowOf(day).net += amount
  // Days with only spending or income were added after those with sales, so the map's own order is
  // not that of time. Keys are unique, and no tie can occur.
  return [...rows.values()].sort((one, other) => (one.period_key < other.period_key ? -1 : 1))
}

/**
 * Categories that differ only in outer spaces are one, and blank ones share a name of their own.
 * Sorting comes before the cut, so the largest remain; what lies beyond the limit is dropped here
 * but stays in the totals.
 */
const categoriesOf = (expenses: readonly FinanceMovement[]): FinanceDashboard['expenseCategories'] =>
  grouped(expenses, ({ category }) => category?.trim() || 'Sem categoria')
    .map(([category, paid]) => ({ category, count: paid.length, amount: sumOf(paid) }))
    .sort((one, other) => other.amount - one.amount)
    .slice(0, mostCategories)
