import { useCallback, useEffect, useRef, useState } from 'react'
import type { CustomerListPage } from '../../../main/customers/list/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'
import { firstQuery, type ListQuery, pageRequest } from './query'

const typingPauseMs = 400

/** The customers of the screen, a page at a time. Of several loads only the latest counts. */
export function useCustomerList() {
  const [query, setQuery] = useState(firstQuery)
  const [found, setFound] = useState<CustomerListPage>()
  const [loading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const latest = useRef({ load: 0, query, pause: undefined as ReturnType<typeof setTimeout> | undefined })

  const load = useCallback(async (): Promise<void> => {
    const { current } = latest
    const mine = ++current.load
    clearTimeout(current.pause)
    setLoading(true)
    try {
      const answer = await rendererApi.invoke('customers:overview', pageRequest(current.query, mine))
      if (mine !== current.load || !('rows' in answer)) return
      setError('')
      setFound(before => ({ ...answer, rows: kept(before?.rows ?? [], answer.rows) }))
      // There are fewer pages than before: the last one was answered.
      if (answer.page !== current.query.page) {
        current.query = { ...current.query, page: answer.page }
        setQuery(current.query)
      }
    } catch (failure) {
      if (mine !== current.load) return
      setError(errorMessage(failure))
      notify(errorMessage(failure), 'error')
    } finally {
      if (mine === current.load) setLoading(false)
    }
  }, [])

  /** A choice of who is listed. Anything but a page begins at the first one. */
  const ask = useCallback(
    (change: Partial<ListQuery>) => {
      const { current } = latest
      current.query = { ...current.query, page: 1, ...change }
      setQuery(current.query)
      // What was asked before answers another question.
      current.load++
      clearTimeout(current.pause)
      setLoading(true)
      const typing = Object.keys(change).join() === 'search'
      current.pause = setTimeout(load, typing ? typingPauseMs : 0)
    },
    [load],
  )

  useEffect(() => {
    const { current } = latest
    load()
    return () => {
      current.load++
      clearTimeout(current.pause)
    }
  }, [load])

  return { query, ask, load, loading, error, found, rows: found?.rows, total: found?.total ?? 0 }
}

export type CustomerList = ReturnType<typeof useCustomerList>
