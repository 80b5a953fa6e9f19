/*
 * Holds the chosen period and the report that was fetched last, and asks the main process for the
 * report, its print or its PDF. The dates live in state apart from the report, so the old report
 * stays on show until a new one has arrived.
 */
import { useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { askAgain } from '../../../../ui/reports/ask-again'
import { rendererApi } from '../../../../ui/shell/client'
import { useRun } from '../../../../ui/shell/use-run'
import { todayLocal } from '../../../../ui/shell/words/dates'

export type Period = { from: string; to: string }
type Report = ResultOf<'technical:reports'>

/** What the workshop did in a period. It is asked for by a press: changing a date alone asks nothing. */
export function useReport() {
  // From the first of this month until today: “2026-08-17” is cut to “2026-08-” and gets “01”.
  // Being a function, it runs for the first render only.
  const [period, setPeriod] = useState<Period>(() => ({ from: `${todayLocal().slice(0, 8)}01`, to: todayLocal() }))
  const [report, show] = useState<Report>()
  const { busy, run } = useRun()
  const last = useRef<Report>(undefined)
  return {
    period,
    change: (change: Partial<Period>) => setPeriod(known => ({ ...known, ...change })),
    report,
    busy: !!busy,
    ask: () =>
      run('report', async () => {
        // The last report is handed along as known only while both dates still match it; after a
        // change of period the question starts from null.
        const known = last.current?.from === period.from && last.current.to === period.to ? last.current : null
        last.current = await askAgain(known, known => rendererApi.invoke('technical:reports', { ...period, known }))
        show(last.current)
      }),
    print: () => run('print', () => rendererApi.invoke('technical:reports:print', period)),
    savePdf: () => run('pdf', () => rendererApi.invoke('technical:reports:pdf', period)),
  }
}

export type ReportState = ReturnType<typeof useReport>
