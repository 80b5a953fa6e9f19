import type { Fields } from '../../../common/fields'
import type { ReportColumn, ReportResult } from '../../../common/reports/result'
import { isProductReport } from '../../../common/reports/types'
import { foldSearchText } from '../../../common/text'
import { sortReportRows } from '../dialog/sort-rows'
import type { ReportView } from '../store'
import { formatReportValue } from './values'

/** Whoever types "R$" looks for amounts, which stand in the table without it. */
const searchedText = (row: Fields, { key, type }: ReportColumn): string =>
  foldSearchText(`${type === 'money' ? 'R$ ' : ''}${formatReportValue(row[key], type)}`)

/** What the dialog shows of a result: the rows that the search leaves, in their order, and of these one page. */
export function shownRows(
  type: string,
  { rows, columns }: ReportResult,
  { search, sort, page, pageSize }: Pick<ReportView, 'search' | 'sort' | 'page' | 'pageSize'>,
) {
  const wanted = foldSearchText(search)
  const matching = wanted
    ? rows.filter(row => columns.some(column => searchedText(row, column).includes(wanted)))
    : rows
  const found: readonly Fields[] = sortReportRows(matching, columns, sort)
  // These come page by page already.
  if (isProductReport(type)) return { found, rows: found, page: 1, pages: 1 }
  const pages = Math.max(1, Math.ceil(found.length / pageSize))
  const shown = Math.min(pages, page)
  return { found, pages, page: shown, rows: found.slice((shown - 1) * pageSize, shown * pageSize) }
}
