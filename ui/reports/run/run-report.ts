import type { ReportResult } from '../../../common/reports/result'
import { isSmartReport } from '../../../common/reports/types'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { essentialColumns } from '../dialog/essential-columns'
import { isPeriod } from '../frame/period'
import { firstView, type ReportsState, reports, setReports, setView, takeTurn } from '../store'
import { askReport } from './ask-report'

const aboutOneRecord = ['smart_product', 'smart_supplier']

/** A report that answers a written question needs it, and some of them the record that it is about. */
function lacksQuestion(type: string): boolean {
  const { question } = reports()
  return isSmartReport(type) && (question?.type !== type || (aboutOneRecord.includes(type) && !question.entityId))
}

/** What the shop has now is asked without days. */
export const takesPeriod = (type: string): boolean => !['products', 'inventory_balance'].includes(type)

export const canAsk = ({ dateFrom, dateTo }: ReportsState, type: string): boolean =>
  !takesPeriod(type) || isPeriod({ dateFrom, dateTo })

/** Opens a report and asks for it. A refresh keeps what was set up in the dialog. */
export async function runReport(type: string, title: string, { keepViewState = false } = {}): Promise<void> {
  if (lacksQuestion(type)) return firePageEvent('quorvo:prepare-report', { title })
  if (!canAsk(reports(), type)) {
    const { dateFrom, dateTo } = reports()
    const reversed = isPeriod({ dateFrom: dateTo, dateTo: dateFrom })
    return notify(
      reversed ? 'A data inicial não pode ser maior que a final.' : 'Selecione o período do relatório.',
      'error',
    )
  }
  const keep = keepViewState && !!reports().result
  setReports({ open: { type, title }, ...(!keep && { result: null, view: firstView }) })
  await load(type, keep)
}

/** The open report once more, for the period and the filters as they are now. */
export async function refreshOpenReport(): Promise<void> {
  const { open, result } = reports()
  if (open && canAsk(reports(), open.type)) await load(open.type, !!result)
}

async function load(type: string, keep: boolean): Promise<void> {
  const isLatest = takeTurn('report')
  setReports({ error: '', running: !keep, refreshing: keep })
  try {
    const answer = await askReport(type, { last: keep ? reports().result : null })
    if (isLatest()) applyReportResult(type, answer, keep)
  } catch (failure) {
    if (!isLatest()) return
    setReports({ error: errorMessage(failure) })
    notify(errorMessage(failure), 'error')
  } finally {
    if (isLatest()) setReports({ running: false, refreshing: false })
  }
}

export function applyReportResult(type: string, result: ReportResult, keepColumns = false): void {
  // The last answer itself: it was asked for again just now, and holds.
  const { result: last } = reports()
  const unchanged = result === last
  const now = new Date().toISOString()
  setReports({ result, error: '', generatedAt: (!unchanged && result.generatedAt) || now })
  if (keepColumns && last && keysOf(last) === keysOf(result)) return
  // Its columns were chosen before it was made.
  const chosen = type === 'general_complete' && result.columns.map(({ key }) => key)
  setView({ columns: chosen || essentialColumns(type, result) })
}

/** Another grouping has other columns: what was chosen of the last ones would leave out what they are about. */
const keysOf = ({ columns }: ReportResult): string => columns.map(({ key }) => key).join()
