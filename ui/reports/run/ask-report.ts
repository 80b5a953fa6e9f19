import type { ReportResult } from '../../../common/reports/result'
import { isProductReport } from '../../../common/reports/types'
import { rendererApi } from '../../shell/client'
import { askAgain } from '../ask-again'
import { askGeneralReport } from '../centre/general/ask-general-report'
import { asksEveryDebt } from '../frame/period'
import { askProductReport } from '../products/ask-product-report'
import { reports } from '../store'
import { askAutopartsReport, isAutopartsReport } from './autoparts'

type Which = {
  /** Where the main process pages it: its rows from the first to the last. */
  all?: boolean
  /** What the page has of it: the same comes back where nothing changed. */
  last?: ReportResult | null
}

/** A report for the period and the filters of the screen, as they are now. */
export async function askReport(type: string, { all = false, last = null }: Which = {}): Promise<ReportResult> {
  if (isProductReport(type)) return askProductReport(type, { all })
  if (type === 'general_complete') return askGeneralReport()
  if (isAutopartsReport(type)) return askAutopartsReport(type, last)
  const { question, dateFrom, dateTo, includeExpenses, includeWaste } = reports()
  const { operatorNames, workShifts, cashDevices } = reports()
  return askAgain<ReportResult & { mark?: string; unchanged?: true }>(last, known =>
    rendererApi.invoke('reports:run', {
      ...(type.startsWith('smart_') && question),
      type,
      dateFrom,
      dateTo,
      ...(asksEveryDebt(type, reports()) && { everyDebt: true }),
      includeExpenses,
      includeWaste,
      operatorNames,
      workShifts,
      cashDevices,
      known,
    }),
  )
}
