import { useCallback, useEffect, useRef, useState } from 'react'
import type { DashboardPeriod, DashboardRequest, FullDashboard } from '../../common/reports/dashboard'
import type { ResultOf } from '../../main/program/channels'
import { askAgain } from '../reports/ask-again'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { kept } from '../shell/kept'
import { notify } from '../shell/kit/notices/notify'
import { usePush } from '../shell/layout/live/use-push'
import { isDocumentVisible } from '../shell/layout/use-polling'
import { readPageCache, writePageCache } from '../shell/page-cache'
import { usePageEvent } from '../shell/page-events'
import { todayLocal } from '../shell/words/dates'

const everyMs = 60_000

type Asked = Required<DashboardRequest> & { period: DashboardPeriod }

type Found = {
  summary: ResultOf<'dashboard:summary'> | null
  insights: ResultOf<'performance:insights'> | null
}
const nothing: Found = { summary: null, insights: null }

/** How the shop is doing, kept up to date as long as somebody looks. Of several answers only the latest counts. */
export function useDashboard() {
  const [asked, ask] = useState<Asked>(() => ({ period: 'today', date: todayLocal() }))
  // Whoever has only been elsewhere for a moment finds the page as it was.
  const [found, setFound] = useState(() => readPageCache<Found>('dashboard') ?? nothing)
  const [busy, setBusy] = useState(false)
  const [failed, setFailed] = useState(false)
  const latest = useRef({ turn: 0, found })

  const load = useCallback(async () => {
    const { current } = latest
    const turn = ++current.turn
    const isLatest = () => turn === current.turn
    const keep = (answer: Partial<Found>) => {
      if (!isLatest()) return
      current.found = kept(current.found, { ...current.found, ...answer })
      setFound(current.found)
      if (asked.period === 'today') writePageCache('dashboard', current.found)
    }
    await Promise.all([
      askAgain(current.found.summary, known => rendererApi.invoke('dashboard:summary', { ...asked, known })).then(
        summary => {
          keep({ summary })
          setFailed(false)
        },
        failure => {
          if (!isLatest()) return
          notify(errorMessage(failure), 'error')
          setFailed(true)
        },
      ),
      askAgain(current.found.insights, known => rendererApi.invoke('performance:insights', { known })).then(
        insights => keep({ insights }),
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
  usePageEvent('quorvo:cash-changed', load)
  // The other registers' figures come later than the own ones: nobody waits for the cloud.
  usePush('fast-remote:updated', ({ key }) => {
    if (key.startsWith('dashboard_operations_') && isDocumentVisible()) load()
  })

  return { asked, ask, data: fullOf(found.summary), insights: found.insights, busy, failed, reload }
}

export type Dashboard = ReturnType<typeof useDashboard>

/** Nothing for whoever may see no figures, and outside the program. */
const fullOf = (summary: Found['summary']): FullDashboard | undefined =>
  summary?.management ? (summary as FullDashboard) : undefined
