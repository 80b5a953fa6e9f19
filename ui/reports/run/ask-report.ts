import type { ReportResult } from '../../../common/reports/result'
import { rendererApi } from '../../shell/client'
import { reports } from '../store'

/**
 * A report for the period and the filters of the screen, as they are now. Where the main process pages it, `all` are its
 * rows from the first to the last.
 */
export async function askReport(type: string, _which: { all?: boolean } = {}): Promise<ReportResult> {
  const { question, dateFrom, dateTo, includeExpenses, includeWaste } = reports()
  const { operatorNames, workShifts, cashDevices } = reports()
  return rendererApi.invoke('reports:run', {
    ...(type.startsWith('smart_') && question),
    type,
    dateFrom,
    dateTo,
    includeExpenses,
    includeWaste,
    operatorNames,
    workShifts,
    cashDevices,
  })
}
