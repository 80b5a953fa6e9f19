/*
 * Builds the report on a period: sums and groupings of the cost entries, next to the movements of
 * the cash drawers. The dates are settled first, because both halves depend on them: cost entries
 * are compared by plain day, drawer movements by the instants that `businessInstants` makes of the
 * same days. Nothing is written.
 */
import { wholeDate } from '../../../common/dates'
import { idOf } from '../../../common/fields'
import type { CostDashboard } from '../../../common/finance/cost'
import { costPurposeLabels } from '../../../common/finance/drawer-movement'
import { statement } from '../../database/statements'
import { businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import { drawerMovements, drawerSums } from '../drawer-movements'
import { costDate, existingDay } from './entry'
import { categoryName, costsBetween, sumOf } from './totals'

const mostMovements = 2500

type CostPeriodRequest = {
  dateFrom?: string
  dateTo?: string
  today?: string
  /** Which of the drawers' movements are listed; the newest 2500 where nobody turns pages. */
  page?: number
  pageSize?: number
}

/** What the shop spent and lost in some days, for what and how; and beside it what was taken out of the drawers. */
export function costDashboard(request: CostPeriodRequest = {}): CostDashboard {
  // With today at 2026-03-10 the first eight characters are "2026-03-", so a missing start becomes
  // 2026-03-01.
  const today = costDate(request.today)
  const dateFrom = existingDay(wholeDate(request.dateFrom) || `${today.slice(0, 8)}01`)
  const dateTo = existingDay(wholeDate(request.dateTo) || today)
  // Both fragments go into the SQL as text, so pass fixed strings only; values from the request
  // belong in the bound parameters.
  const costs = <Row>(columns: string, rest = '') =>
    statement<Row>(state.db, `SELECT ${columns} FROM cost_entries WHERE ${costsBetween} ${rest}`).all({
      dateFrom,
      dateTo,
    })
  // These sums skip entries kept out of the profit, while the two counts below include them.
  const sums = `${sumOf('expense')} AS expenses, ${sumOf('waste')} AS waste`
  type Summary = Pick<CostDashboard['summary'], 'expenses' | 'waste' | 'expense_count' | 'waste_count'>
  // An aggregate without GROUP BY yields one row even for an empty period, which is why `summary!`
  // holds.
  const [summary] = costs<Summary>(
    `${sums}, count(*) FILTER (WHERE kind = 'expense') AS expense_count,
     count(*) FILTER (WHERE kind = 'waste') AS waste_count`,
  )
  // A missing or zero size becomes 2500, which is also the ceiling. Page 2 with a size of 2 skips
  // 2 movements.
  const pageSize = Math.min(mostMovements, idOf(request.pageSize) || mostMovements)
  const skipped = (Math.max(1, idOf(request.page)) - 1) * pageSize
  const span = businessInstants(dateFrom, dateTo)
  // The purposes get a field of their own; the remaining drawer sums are spread into the summary.
  const { purposes, ...drawer } = drawerSums(span, costPurposeLabels)
  return {
    period: { dateFrom, dateTo },
    summary: { ...summary!, total: summary!.expenses + summary!.waste, ...drawer },
    categories: costs(
      `kind, ${categoryName} AS category, count(*) AS count, SUM(amount) AS amount`,
      'AND include_in_report = 1 GROUP BY 1, 2 ORDER BY 4 DESC',
    ),
    paymentMethods: costs(
      "COALESCE(NULLIF(payment_method, ''), 'cash') AS payment_method, count(*) AS count, SUM(amount) AS amount",
      "AND include_in_report = 1 AND kind = 'expense' GROUP BY 1 ORDER BY 3 DESC",
    ),
    monthly: costs(`substr(entry_date, 1, 7) AS period_key, ${sums}`, 'GROUP BY 1 ORDER BY 1'),
    cashMovements: drawerMovements(span, costPurposeLabels, pageSize, skipped),
    cashPurposeCategories: purposes,
  }
}
