import { useEffect, useRef, useState } from 'react'
import type { HostOperationsView, HostReviewResult } from '../../../common/selling/cash-host'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { useShell } from '../../shell/layout/shell'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import type { CashLists } from '../lists/filters'
import { applyHostReviews } from './sessions'

const pollEveryMs = 5000

/** All registers of the company, asked again and again while somebody looks who may see them. */
export function useHostOperations({ filters, host: asked, turnHost }: CashLists, allowed: boolean) {
  const { operator } = useShell('operator')
  const [view, setView] = useState<HostOperationsView>()
  const [changedAt, setChangedAt] = useState<Date>()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const latest = useRef(0)
  const running = useRef<{ key: string; result: Promise<void> } | null>(null)
  /** As the last answer was, so that an equal one neither redraws the screen nor takes back a review just made. */
  const lastAnswer = useRef('')

  /** Equal questions share one answer; of different ones only the newest counts. */
  function refresh(byHand = false): Promise<void> {
    if (byHand) setBusy(true)
    const key = JSON.stringify([filters, asked, operator.id])
    if (running.current?.key === key) return running.current.result
    const mine = ++latest.current
    const result = ask(mine)
    running.current = { key, result }
    return result
  }

  async function ask(mine: number) {
    try {
      const answer = await rendererApi.invoke('host:operations', {
        days: 30,
        dateFrom: filters.from,
        dateTo: filters.to,
        register: filters.register,
        review: filters.review,
        page: asked.page,
        pageSize: asked.pageSize,
      })
      if (mine !== latest.current) return
      const text = JSON.stringify(answer)
      if (text !== lastAnswer.current) {
        lastAnswer.current = text
        setView(answer)
        setChangedAt(new Date())
      }
      const page = answer.dashboard?.cashPagination?.page
      if (page && page !== asked.page) turnHost({ page })
      setError('')
    } catch (failure) {
      if (mine === latest.current) setError(errorMessage(failure, 'Não foi possível atualizar os caixas.'))
    } finally {
      if (mine === latest.current) {
        running.current = null
        setBusy(false)
      }
    }
  }

  /** What one was allowed to see is not kept for whoever comes next. */
  function forget() {
    latest.current++
    running.current = null
    lastAnswer.current = ''
    setView(undefined)
    setError('')
    setBusy(false)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question begins another round.
  useEffect(() => {
    if (!allowed) return forget()
    refresh()
    const timer = setInterval(() => {
      if (isDocumentVisible()) refresh()
    }, pollEveryMs)
    return () => clearInterval(timer)
  }, [allowed, JSON.stringify([filters, asked, operator.id])])

  return {
    view: view?.dashboard,
    changedAt,
    busy,
    error,
    refresh: () => refresh(true),
    applyReviews(reviews: readonly HostReviewResult[]) {
      // An answer that is on its way may not know of them yet.
      latest.current++
      running.current = null
      setView(before => before && applyHostReviews(before, reviews, operator.name))
    },
  }
}
export type HostOperations = ReturnType<typeof useHostOperations>
