import { useEffect, useRef, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { askAgain } from '../../../../ui/reports/ask-again'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { isDocumentVisible } from '../../../../ui/shell/layout/use-polling'

const restMs = 180
const everyMs = 15_000

export type ReportQuery = { start: string; end: string; driverId: number }
type Report = ResultOf<'gas:report'>

/** The report of these days and drivers, and again as long as it is open. What answers another question is not shown. */
export function useReport(query: ReportQuery) {
  const [answer, setAnswer] = useState<{ of: string; report?: Report; error?: string }>({ of: '' })
  const [asked, setAsked] = useState(0)
  const question = JSON.stringify(query)
  const last = useRef<Report | null>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: asking again repeats the same question.
  useEffect(() => {
    let wanted = true
    let running = false
    last.current = null
    const load = async () => {
      if (running || !isDocumentVisible()) return
      running = true
      try {
        const report = await askAgain(last.current, known => rendererApi.invoke('gas:report', { ...query, known }))
        if (!wanted) return
        last.current = report
        setAnswer({ of: question, report })
      } catch (failure) {
        // What was answered before stands: the next turn asks again.
        if (wanted) setAnswer({ of: question, report: last.current ?? undefined, error: errorMessage(failure) })
      }
      running = false
    }
    const first = setTimeout(load, restMs)
    const timer = setInterval(load, everyMs)
    return () => {
      wanted = false
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [question, asked])

  const { report, error } = answer.of === question ? answer : {}
  return { report, error, reload: () => setAsked(before => before + 1) }
}
