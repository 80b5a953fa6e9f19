import { closeReport } from '../frame/open-report'
import { emptySelection, type ReportQuestion, reports, setReports } from '../store'

/** A question opens its report: with its own days, and nobody left out whom it doesn't name. */
export function applyReportRequest(question: ReportQuestion): void {
  // What is being exported is still asked for.
  if (!closeReport()) return
  const { dateFrom, dateTo, preset = 'custom', operatorNames = [], workShifts = [], cashDevices = [] } = question
  const { search = '', hourFrom = '', hourTo = '', groupBy = 'product' } = question
  setReports({
    preset,
    dateFrom,
    dateTo,
    operatorNames: [...operatorNames],
    workShifts: [...workShifts],
    cashDevices: [...cashDevices],
    question,
    selection: { ...emptySelection, pageSize: reports().selection.pageSize, search, hourFrom, hourTo, groupBy },
    pendingQuestion: question,
  })
}
