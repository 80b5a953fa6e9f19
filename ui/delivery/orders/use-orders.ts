import { useCallback, useEffect, useRef, useState } from 'react'
import type { Fields } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { todayLocal } from '../../shell/words/dates'
import { firstFilters, type OrderFilters, pastMidnight } from './filters'

const restMs = 200
const everyMs = 10_000

/** The orders of all channels, as the cloud lists them: asked for again and again, one question at a time. */
export function useOrders(channel: string, report: boolean) {
  const [filters, setFilters] = useState(() => firstFilters(channel))
  const [found, setFound] = useState<Fields>()
  const [loading, setLoading] = useState(false)
  const [error, setError] = useState('')
  const [asked, setAsked] = useState(0)
  const latest = useRef({ question: 0, running: false, waiting: false, today: todayLocal(), filters, report })
  Object.assign(latest.current, { filters, report })

  const load = useCallback(async (): Promise<void> => {
    const { current } = latest
    if (current.running || !isDocumentVisible()) return
    const { today } = current
    if (today !== todayLocal()) {
      current.today = todayLocal()
      setFilters(before => pastMidnight(before, today))
    }
    current.running = true
    current.waiting = false
    setLoading(true)
    const mine = current.question
    try {
      const answer = await rendererApi.invoke('delivery:overview428', { ...current.filters, report: current.report })
      if (mine === current.question) {
        setFound(answer)
        setError('')
      }
    } catch (failure) {
      if (mine === current.question) setError(errorMessage(failure, 'Não foi possível atualizar os pedidos.'))
    }
    current.running = false
    setLoading(false)
    // Something else was asked meanwhile, and somebody looks at an empty list.
    if (current.waiting) load()
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of these asks anew.
  useEffect(() => {
    const { current } = latest
    current.question++
    const first = setTimeout(() => {
      current.waiting = current.running
      load()
    }, restMs)
    const timer = setInterval(load, everyMs)
    return () => {
      // What is still answered was asked by nobody who is there.
      current.question++
      current.waiting = false
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [load, filters, report, asked])

  usePush('delivery:new-order', load)
  usePush('online-orders:updated', load)

  return {
    filters,
    found,
    loading,
    error,
    reload: () => setAsked(before => before + 1),
    turn: (page: number) => setFilters(before => ({ ...before, page })),
    /** Another question: what is shown does not answer it. */
    ask(change: Partial<OrderFilters>) {
      setFound(undefined)
      setFilters(before => ({ ...before, ...change, page: 1 }))
    },
  }
}

export type OrderList = ReturnType<typeof useOrders>
