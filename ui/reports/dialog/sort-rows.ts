import { type Fields, numberOf, textOf } from '../../../common/fields'
import type { ReportColumn } from '../../../common/reports/result'
import { compareTexts } from '../../shell/words/formats'

const figures: readonly unknown[] = ['money', 'number', 'percent']

/** In the order of a column, "total:desc"; without one, and for a column that is not there, as they came. */
export function sortReportRows<Row extends Fields>(
  rows: readonly Row[],
  columns: readonly ReportColumn[],
  sort: string,
): readonly Row[] {
  const at = sort.lastIndexOf(':')
  const column = columns.find(({ key }) => key === sort.slice(0, at))
  if (!column) return rows
  const { key, type } = column
  const sign = sort.endsWith(':desc') ? -1 : 1
  const compare = figures.includes(type)
    ? (one: Row, other: Row) => sign * (numberOf(one[key]) - numberOf(other[key]))
    : (one: Row, other: Row) => sign * compareTexts(textOf(one[key]), textOf(other[key]))
  return [...rows].sort(compare)
}
