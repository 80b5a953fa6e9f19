import '../../assets/styles/office.css'
import '../../assets/styles/report.css'
import './reports.css'
import { useEffect } from 'react'
import { CentreTab } from './centre/CentreTab'
import { ReportDialog } from './dialog/ReportDialog'
import { ReportsTabs } from './frame/ReportsTabs'
import { useOverview } from './frame/use-overview'
import { AskPage } from './request/AskPage'
import { prepareRequest } from './request/prepare'
import { useReportRuns } from './run/use-report-runs'
import { leaveReports, useReports } from './store'

/** How the shop is doing: its parts at a glance, and an answer to whatever one asks. */
export function ReportsScreen() {
  const tab = useReports(state => state.tab)
  const open = useReports(state => state.open)
  useOverview()
  useReportRuns()
  usePreparedRequests()
  useEffect(() => leaveReports, [])
  const tabs = <ReportsTabs />
  return (
    <main className="split office">
      {tab === 'library' ? <AskPage tabs={tabs} /> : <CentreTab tab={tab} tabs={tabs} />}
      {open && <ReportDialog key={open.type} open={open} />}
    </main>
  )
}

/** Another part of the page may have a question written here, for somebody to check and complete. */
function usePreparedRequests(): void {
  useEffect(() => {
    const prepare = (event: Event) => {
      const { detail } = event as CustomEvent<{ title?: unknown } | null>
      prepareRequest(String(detail?.title ?? ''))
    }
    window.addEventListener('quorvo:prepare-report', prepare)
    return () => window.removeEventListener('quorvo:prepare-report', prepare)
  }, [])
}
