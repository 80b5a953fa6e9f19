import { calendarDay } from '../../../common/dates'
import type { ReportResult } from '../../../common/reports/result'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { essentialColumns } from '../dialog/essential-columns'
import { firstView, type ReportQuestion, reports, setReports, setView, takeTurn } from '../store'
import { askReport } from './ask-report'

/** Opens a report and asks for it. A refresh keeps what was set up in the dialog. */
export async function runReport(type: string, title: string, { keepViewState = false } = {}): Promise<void> {
  const { dateFrom, dateTo, result } = reports()
  if (!calendarDay(dateFrom) || !calendarDay(dateTo)) return notify('Selecione o período do relatório.', 'error')
  if (dateFrom > dateTo) return notify('A data inicial não pode ser maior que a final.', 'error')
  const isLatest = takeTurn('report')
  const keep = keepViewState && !!result
  setReports({
    open: { type, title },
    error: '',
    running: !keep,
    refreshing: keep,
    ...(!keep && { result: null, view: firstView }),
  })
  try {
    const answer = await askReport(type)
    if (isLatest()) applyReportResult(type, answer, keep)
  } catch (failure) {
    if (!isLatest()) return
    setReports({ error: errorMessage(failure) })
    notify(errorMessage(failure), 'error')
  } finally {
    if (isLatest()) setReports({ running: false, refreshing: false })
  }
}

/** The open report once more, for the period and the filters as they are now. */
export async function refreshOpenReport(): Promise<void> {
  const { open } = reports()
  if (open) await runReport(open.type, open.title, { keepViewState: true })
}

export function applyReportResult(type: string, result: ReportResult, keepColumns = false): void {
  setReports({ result, error: '', generatedAt: result.generatedAt ?? new Date().toISOString() })
  if (!keepColumns || !reports().view.columns.length) setView({ columns: essentialColumns(type, result) })
}

/** A question opens its report: with its own days, and nobody left out whom it doesn't name. */
export function applyReportRequest(question: ReportQuestion): void {
  const { dateFrom, dateTo, preset = 'custom', operatorNames = [], workShifts = [], cashDevices = [] } = question
  setReports({
    preset,
    dateFrom,
    dateTo,
    operatorNames: [...operatorNames],
    workShifts: [...workShifts],
    cashDevices: [...cashDevices],
    question,
    pendingQuestion: question,
  })
}
