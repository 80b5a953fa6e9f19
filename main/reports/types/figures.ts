import { roundCurrency } from '../../../common/money'
import { allSales } from '../../../common/reports/holds'
import type { ReportRequest, ReportScope } from '../../../common/reports/request'
import type { ReportFilterItem, ReportSummaryItem } from '../../../common/reports/result'
import { costTotals } from '../../finance/costs/totals'

/* The pieces that many reports are made of. */

export const money = (label: string, amount: number | null | undefined, hint?: string): ReportSummaryItem => ({
  label,
  value: roundCurrency(amount),
  type: 'money',
  ...(hint && { hint }),
})

/** Of the sales that `countedSales` counts. */
export const soldInAll = (amount: number | null | undefined): ReportSummaryItem =>
  money('Total vendido', amount, allSales)

type With<Field extends string> = { readonly [field in Field]?: number | null }

export const sumOf = <Field extends string>(rows: readonly With<Field>[], field: Field): number =>
  rows.reduce((sum, row) => sum + (row[field] ?? 0), 0)

/** Pieces, kilos and hours have up to three decimals. */
export const quantity = (amount: number): number => Math.round(amount * 1000) / 1000

/** As many as a page names of those that have the greatest part. */
export const mostParts = 8

/** For a list in another order that is cut, or shown page by page: what brought most of all that was found. */
export const greatestOf = <Row extends { revenue: number }>(all: readonly Row[]): Row[] =>
  all.toSorted((one, other) => other.revenue - one.revenue).slice(0, mostParts)

/**
 * A list that shows fewer records than there are says so: "500 de 1.234 vendas". `sums` tells what the headline figures
 * cover.
 */
export function shownOf(
  shown: number,
  all: number,
  records: string,
  sums: 'all' | 'shown' = 'all',
): ReportFilterItem[] {
  if (shown >= all) return []
  const covers = sums === 'all' ? 'o período inteiro' : 'só o que está na lista'
  const value = `${shown.toLocaleString('pt-BR')} de ${all.toLocaleString('pt-BR')} ${records}. Os totais consideram ${covers}.`
  return [{ label: 'Lista reduzida', value }]
}

/** The chosen people, shifts and registers narrow the sales of a report, but not these records of it. */
export const notNarrowed = (
  { operatorNames, workShifts, cashDevices }: ReportScope,
  records: string,
): ReportFilterItem[] =>
  [operatorNames, workShifts, cashDevices].some(list => list.length)
    ? [{ label: records, value: 'Sem filtro: o que foi escolhido vale só para as vendas.' }]
    : []

/** What the shop spent and lost besides its goods, where the question counts it. */
export function otherCosts(
  dateFrom: string,
  dateTo: string,
  { includeExpenses = true, includeWaste = true }: ReportRequest,
  labels: { expenses: string; waste: string },
): { figures: ReportSummaryItem[]; sum: number } {
  const { expenses, waste } = costTotals(dateFrom, dateTo)
  return {
    figures: [
      ...(includeExpenses ? [money(labels.expenses, expenses)] : []),
      ...(includeWaste ? [money(labels.waste, waste)] : []),
    ],
    sum: (includeExpenses ? expenses : 0) + (includeWaste ? waste : 0),
  }
}
