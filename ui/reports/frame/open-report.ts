import { type ReportChoice, reportRequestCatalog } from '../../../common/reports/catalogue'
import { isProductReport } from '../../../common/reports/types'
import { shellStore } from '../../shell/layout/shell'
import { openGeneralReport } from '../centre/general/open-general-report'
import { openProductReport } from '../products/run-product-report'
import { runReport } from '../run/run-report'
import { type ReportQuestion, reports, setReports, takeTurn } from '../store'

/** What this company's questions and links may ask for. */
export const requestCatalog = (): ReportChoice[] => reportRequestCatalog(shellStore.getState().vertical.autoparts)

export const titleOf = (type: string): string =>
  requestCatalog().find(entry => entry.type === type)?.title ?? 'Relatório'

/** Opens a report as its type wants it. A link of the assistant leads to the result, not to its choices. */
export async function openCatalogEntry(type: string, title = titleOf(type), question?: ReportQuestion): Promise<void> {
  if (type === 'general_complete') return openGeneralReport()
  if (isProductReport(type) && !question?.assistant469) return openProductReport(type, title)
  return runReport(type, title)
}

/** False while an export runs: it would lose what it is made of. */
export function closeReport(): boolean {
  if (reports().exporting) return false
  takeTurn('report')
  takeTurn('products')
  setReports({ open: null, result: null, error: '', running: false, refreshing: false })
  return true
}
