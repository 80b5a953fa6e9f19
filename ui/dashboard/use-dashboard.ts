import { useCallback, useEffect, useRef, useState } from 'react'
import type { DashboardPeriod, DashboardRequest, FullDashboard } from '../../common/reports/dashboard'
import type { ResultOf } from '../../main/program/channels'
import { askAgain } from '../reports/ask-again'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { usePush } from '../shell/layout/live/use-push'
import { isDocumentVisible } from '../shell/layout/use-polling'
import { todayLocal } from '../shell/tables/dates'

const everyMs = 60_000

type Asked = Required<DashboardRequest> & { period: DashboardPeriod }

/** How the shop is doing, kept up to date as long as somebody looks. Of several answers only the latest counts. */
export function useDashboard() {
  const [asked, ask] = useState<Asked>(() => ({ period: 'today', date: todayLocal() }))
  const [summary, setSummary] = useState<ResultOf<'dashboard:summary'> | null>(null)
  const [insights, setInsights] = useState<ResultOf<'performance:insights'> | null>(null)
  const [busy, setBusy] = useState(false)
  const [failed, setFailed] = useState(false)
  const latest = useRef({ turn: 0, summary, insights })

  const load = useCallback(async () => {
    const { current } = latest
    const turn = ++current.turn
    const isLatest = () => turn === current.turn
    await Promise.all([
      askAgain(current.summary, known => rendererApi.invoke('dashboard:summary', { ...asked, known })).then(
        answer => {
          if (!isLatest()) return
          current.summary = answer
          setSummary(answer)
          setFailed(false)
        },
        failure => {
          if (!isLatest()) return
          notify(errorMessage(failure), 'error')
          setFailed(true)
        },
      ),
      askAgain(current.insights, known => rendererApi.invoke('performance:insights', { known })).then(
        answer => {
          if (!isLatest()) return
          current.insights = answer
          setInsights(answer)
        },
        () => {
          // What they told before is still worth reading.
        },
      ),
    ])
  }, [asked])

  /** For whoever waits for it. */
  const reload = async () => {
    setBusy(true)
    await load()
    setBusy(false)
  }

  useEffect(() => {
    load()
    const timer = setInterval(() => isDocumentVisible() && load(), everyMs)
    return () => {
      latest.current.turn++
      clearInterval(timer)
    }
  }, [load])
  // The other registers' figures come later than the own ones: nobody waits for the cloud.
  usePush('fast-remote:updated', ({ key }) => {
    if (key.startsWith('dashboard_operations_') && isDocumentVisible()) load()
  })

  return { asked, ask, data: fullOf(summary), insights, busy, failed, reload }
}

export type Dashboard = ReturnType<typeof useDashboard>

/** Nothing for whoever may see no figures, and outside the program. */
const fullOf = (summary: ResultOf<'dashboard:summary'> | null): FullDashboard | undefined =>
  summary?.management ? (summary as FullDashboard) : undefined
