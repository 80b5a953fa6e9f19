import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { SalesPage } from '../../../main/sales-history/list/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { createRefreshScheduler } from '../../shell/refresh-scheduler'
import { firstFilters, keepScope, type SalesFilters, salesRequest, toScope } from './filters'

const pollMs = 15_000
const typingPauseMs = 400

/** An answer that brings nothing new is the old one, so that nothing is drawn again. */
function renewed(before: SalesPage | undefined, answer: SalesPage): SalesPage {
  if (!before) return answer
  const same = (field: keyof SalesPage) => ({ [field]: kept<unknown>(before[field], answer[field]) })
  const fields = Object.keys(answer) as (keyof SalesPage)[]
  const now: SalesPage = Object.assign({ ...answer }, ...fields.map(same), { requestId: before.requestId })
  const unchanged = Object.keys(before).length === fields.length && fields.every(field => now[field] === before[field])
  return unchanged ? before : now
}

/** The sales of the screen, a page at a time. Of several loads only the latest counts. */
export function useSalesList(onNews: () => void, linked: Partial<SalesFilters>) {
  const [filters, setFilters] = useState(() => ({ ...firstFilters(), ...linked }))
  const [page, setPage] = useState<SalesPage>()
  const [loading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const latest = useRef({
    load: 0,
    filters,
    isOnWay: false,
    isAwaited: false,
    pause: undefined as ReturnType<typeof setTimeout> | undefined,
  })

  /** Silent: nobody asked, so there is no sign of loading, and no word when it fails. */
  const load = useCallback(async ({ silent = false } = {}): Promise<void> => {
    const { current } = latest
    const mine = ++current.load
    clearTimeout(current.pause)
    current.isOnWay = true
    // Whoever waits for the load before this one now waits for this one.
    current.isAwaited ||= !silent
    if (current.isAwaited) setLoading(true)
    try {
      const answer = await rendererApi.invoke('sales:recent', { ...salesRequest(current.filters), requestId: mine })
      if (mine !== current.load) return
      setPage(before => renewed(before, answer))
      setError('')
      // There are fewer pages than before: the last one was answered.
      if (answer.page !== current.filters.page) {
        current.filters = { ...current.filters, page: answer.page }
        setFilters(current.filters)
      }
    } catch (failure) {
      if (mine === current.load && current.isAwaited) {
        notify(errorMessage(failure), 'error')
        setError(errorMessage(failure))
        // The computer remembers what its owner looked at, which not everybody may see: they see the rest.
        if (current.filters.scope === 'open_cash') {
          current.filters = { ...current.filters, ...toScope('history') }
          setFilters(current.filters)
          return load()
        }
      }
    }
    if (mine !== current.load) return
    current.isOnWay = false
    current.isAwaited = false
    setLoading(false)
  }, [])

  const change = useCallback((changes: Partial<SalesFilters>) => {
    const { current } = latest
    current.filters = { ...current.filters, page: 1, ...changes }
    setFilters(current.filters)
    if (changes.scope) keepScope(changes.scope)
  }, [])

  /** A choice of what is listed. Anything but a page begins at the first one. */
  const ask = useCallback(
    (changes: Partial<SalesFilters>) => {
      change(changes)
      load()
    },
    [change, load],
  )

  /** Words to look for, asked once nobody types on. */
  const search = useCallback(
    (text: string) => {
      change({ search: text })
      const { current } = latest
      // What was asked before the first key answers another question.
      current.load++
      current.isAwaited = true
      clearTimeout(current.pause)
      current.pause = setTimeout(load, typingPauseMs)
      setLoading(true)
    },
    [change, load],
  )

  useEffect(() => {
    const { current } = latest
    load()
    return () => {
      current.load++
      clearTimeout(current.pause)
    }
  }, [load])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each choice begins the pause anew.
  useEffect(() => {
    const timer = setInterval(() => {
      if (isDocumentVisible() && !latest.current.isOnWay) load({ silent: true })
    }, pollMs)
    return () => clearInterval(timer)
  }, [load, filters])

  const tell = useRef(onNews)
  tell.current = onNews
  const refresh = useMemo(
    () =>
      createRefreshScheduler(() => {
        tell.current()
        return load({ silent: true })
      }),
    [load],
  )
  useEffect(() => refresh.dispose, [refresh])
  usePush('commerce:changed', refresh.request)
  usePush('fiscal:queue-updated', refresh.request)
  usePush('credit:booklet-paid', refresh.request)
  usePush('sync:data-updated', refresh.request)
  usePush('online-orders:updated', refresh.request)

  return { filters, ask, search, load, page, loading, error }
}

export type SalesList = ReturnType<typeof useSalesList>
