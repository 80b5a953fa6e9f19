import type { Fields } from '../../../common/fields'
import type { ReportResult } from '../../../common/reports/result'
import { sortReportRows } from '../dialog/sort-rows'
import type { ReportView } from '../store'

/** What the dialog shows of a result: the rows that the search leaves, in their order, and of these one page. */
export function shownRows(_type: string, { rows, columns }: ReportResult, { sort, page, pageSize }: ReportView) {
  const found: readonly Fields[] = sortReportRows(rows, columns, sort)
  const pages = Math.max(1, Math.ceil(found.length / pageSize))
  const shown = Math.min(pages, page)
  return { found, pages, page: shown, rows: found.slice((shown - 1) * pageSize, shown * pageSize) }
}
