import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { isProductReport } from '../../../common/reports/types'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { openCatalogEntry, requestCatalog, titleOf } from '../frame/open-report'
import { parseAssistantReportLink } from '../request/assistant-link'
import { type ReportsState, reports, setReports, takeTurn, useReports } from '../store'
import { applyReportRequest } from './apply-request'
import { canAsk, refreshOpenReport, runReport, takesPeriod } from './run-report'

const pauseMs = 320
const stockEveryMs = 5000

/** What runs by itself while the screen stands: questions that wait, links of its address, and the open report again. */
export function useReportRuns(): void {
  usePendingQuestion()
  useLinks()
  useEffect(() => followChanges(), [])
  useStock()
}

function usePendingQuestion(): void {
  const pending = useReports(state => state.pendingQuestion)
  useEffect(() => {
    if (!pending) return
    setReports({ pendingQuestion: null })
    openCatalogEntry(pending.type, titleOf(pending.type), pending)
  }, [pending])
}

/** Whoever comes back to the screen by the same way finds the report closed, as it was left. */
let followed = ''

function useLinks(): void {
  const { key, search } = useLocation()
  const hasPeriod = useReports(({ dateFrom, dateTo }) => !!dateFrom && !!dateTo)
  useEffect(() => {
    const link = new URLSearchParams(search)
    const asked = link.get('assistant469')
    const visit = key + search
    if (followed === visit) return
    if (asked !== null) {
      followed = visit
      try {
        applyReportRequest({ ...parseAssistantReportLink(asked, requestCatalog()), assistant469: true })
      } catch (failure) {
        notify(errorMessage(failure), 'error')
      }
    } else if (link.get('type') === 'returns' && hasPeriod) {
      followed = visit
      runReport('returns', 'Devoluções e vasilhames')
    }
  }, [key, search, hasPeriod])
}

const people = ['operatorNames', 'workShifts', 'cashDevices'] as const
const days = ['dateFrom', 'dateTo', 'preset'] as const

/** What an open report is asked with. */
function askedWith(type: string): readonly (keyof ReportsState)[] {
  const period = takesPeriod(type) ? days : []
  return isProductReport(type)
    ? [...period, ...people, 'selection']
    : [...period, ...people, 'includeExpenses', 'includeWaste']
}

/** Another period, another filter: the open report follows, once somebody has chosen. */
export function followChanges(): () => void {
  let timer: ReturnType<typeof setTimeout>
  const forget = useReports.subscribe((now, before) => {
    const { open } = now
    // What was opened just now has been asked for.
    if (open !== before.open) clearTimeout(timer)
    if (!open || open !== before.open || !askedWith(open.type).some(field => now[field] !== before[field])) return
    clearTimeout(timer)
    takeTurn('report')
    const asking = canAsk(now, open.type)
    setReports({ refreshing: asking && !!now.result, running: asking && !now.result })
    if (asking) timer = setTimeout(refreshOpenReport, pauseMs)
  })
  return () => {
    clearTimeout(timer)
    forget()
  }
}

/** The tills sell on: what is in stock is asked for again and again. */
function useStock(): void {
  const type = useReports(state => state.open?.type ?? '')
  useEffect(() => {
    if (takesPeriod(type)) return
    const refresh = () => {
      const { running, refreshing, exporting, error } = reports()
      if (!running && !refreshing && !exporting && !error && isDocumentVisible()) refreshOpenReport()
    }
    const timer = setInterval(refresh, stockEveryMs)
    window.addEventListener('focus', refresh)
    return () => {
      clearInterval(timer)
      window.removeEventListener('focus', refresh)
    }
  }, [type])
}
