import { useEffect } from 'react'
import { openCatalogEntry, titleOf } from '../frame/open-report'
import { setReports, useReports } from '../store'

/** What runs by itself while the screen stands: questions that wait, links of its address, and the open report again. */
export function useReportRuns(): void {
  const pending = useReports(state => state.pendingQuestion)
  useEffect(() => {
    if (!pending) return
    setReports({ pendingQuestion: null })
    openCatalogEntry(pending.type, titleOf(pending.type), pending)
  }, [pending])
}
