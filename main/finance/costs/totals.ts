import type { CostTotals } from '../../../common/finance/cost'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** The kind is named so that the index is read from its start. */
export const costsBetween = "active = 1 AND kind IN ('expense', 'waste') AND entry_date BETWEEN @dateFrom AND @dateTo"

/** Costs that nobody sorted stand together. */
export const categoryName = "COALESCE(NULLIF(category, ''), IIF(kind = 'waste', 'Desperdícios', 'Sem categoria'))"

export const sumOf = (kind: string, counted = 'include_in_profit') =>
  `COALESCE(SUM(amount) FILTER (WHERE kind = '${kind}' AND ${counted} = 1), 0)`

/** What the shop spent beside the ledger, and what it lost, as far as it lowers the profit of these days. */
export const costTotals = (dateFrom: string, dateTo: string): CostTotals =>
  statement<CostTotals>(
    state.db,
    `SELECT ${sumOf('expense')} AS expenses, ${sumOf('waste')} AS waste FROM cost_entries WHERE ${costsBetween}`,
  ).get({ dateFrom, dateTo })!

/** Both together, on the days to which they belong. */
export const costsByDay = (dateFrom: string, dateTo: string): { day: string; amount: number }[] =>
  statement<{ day: string; amount: number }>(
    state.db,
    `SELECT entry_date AS day, SUM(amount) AS amount FROM cost_entries
     WHERE ${costsBetween} AND include_in_profit = 1 GROUP BY 1`,
  ).all({ dateFrom, dateTo })
