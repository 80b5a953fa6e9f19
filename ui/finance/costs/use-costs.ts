import { useCallback, useEffect, useRef, useState } from 'react'
import type { CostDashboard, CostKind, CostList } from '../../../common/finance/cost'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { isDocumentVisible } from '../../shell/layout/use-polling'

export const pageSize = 12
const pollMs = 15_000
const changePauseMs = 180

export type CostTab = CostKind | 'reports'
type CostView = { tab: CostTab; search: string; dateFrom: string; dateTo: string; page: number }

/** What is turned page by page: the entries, or in the report what moved in the drawers. */
type Answer = { tab: CostTab; list?: CostList; report?: CostDashboard; total: number; pages: number }

async function answerTo({ tab, search, ...view }: CostView): Promise<Answer> {
  const part = { ...view, pageSize }
  if (tab === 'reports') {
    const report = await rendererApi.invoke('costs:dashboard', part)
    const total = report.summary.withdrawal_count + report.summary.supply_count
    return { tab, report, total, pages: Math.max(1, Math.ceil(total / pageSize)) }
  }
  const list = await rendererApi.invoke('costs:list', { kind: tab, search, ...part })
  return { tab, list, total: list.total, pages: list.pages }
}

export const monthUntil = (today: string) => ({ dateFrom: `${today.slice(0, 8)}01`, dateTo: today })

/** What the page shows of the costs, kept fresh as long as somebody can see it. Of several loads only the latest counts. */
export function useCosts(today: string, dialogOpen: boolean) {
  const [view, setView] = useState<CostView>({ tab: 'expense', search: '', page: 1, ...monthUntil(today) })
  const [answer, setAnswer] = useState<Answer>()
  const [loading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const latest = useRef({ load: 0, isOnWay: false })

  const load = useCallback(
    async ({ quiet = false } = {}) => {
      const { current } = latest
      if (quiet && current.isOnWay) return
      const mine = ++current.load
      current.isOnWay = true
      if (!quiet) setLoading(true)
      try {
        const answer = await answerTo(view)
        if (mine !== current.load) return
        setAnswer(before => kept(before, answer))
        setError('')
        // The last line of the last page is gone.
        if (view.page > answer.pages) setView({ ...view, page: answer.pages })
      } catch (failure) {
        if (mine === current.load && !quiet) {
          const message = errorMessage(failure, 'Não foi possível carregar os lançamentos.')
          setError(message)
          notify(message, 'error')
        }
      }
      if (mine !== current.load) return
      current.isOnWay = false
      setLoading(false)
    },
    [view],
  )

  useEffect(() => {
    const { current } = latest
    setLoading(true)
    const pause = setTimeout(load, current.load && changePauseMs)
    // What is on its way answers another question; until the new one is asked, nothing else is.
    current.load++
    current.isOnWay = true
    return () => {
      clearTimeout(pause)
      current.load++
    }
  }, [load])

  useEffect(() => {
    if (dialogOpen) return
    const timer = setInterval(() => isDocumentVisible() && load({ quiet: true }), pollMs)
    return () => clearInterval(timer)
  }, [load, dialogOpen])

  const current = answer?.tab === view.tab ? answer : undefined
  return {
    view,
    /** Another question begins at its first page. */
    ask: (change: Partial<CostView>) => setView(now => ({ ...now, page: 1, ...change })),
    list: current?.list,
    report: current?.report,
    total: current?.total ?? 0,
    pages: current?.pages ?? 1,
    loading,
    error,
    reload: () => load(),
  }
}

export type Costs = ReturnType<typeof useCosts>
