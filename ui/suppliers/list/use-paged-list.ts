import { useCallback, useEffect, useRef, useState } from 'react'
import { errorMessage } from '../../shell/error-message'
import { kept } from '../../shell/kept'
import { notify } from '../../shell/kit/notices/notify'

const typingPauseMs = 400

export type ListQuery = { search: string; page: number; pageSize: number }
type ListPage<Row> = { rows: Row[]; total: number; page: number }

/** What the screen lists, a page at a time. Of several loads only the latest counts. */
export function usePagedList<Row, Page extends ListPage<Row>, Query extends ListQuery>(
  first: Query,
  /** A bare list answers no question of a page. */
  request: (query: Query & { requestId: string }) => Promise<Page | Row[]>,
) {
  const [query, setQuery] = useState(first)
  const [found, setFound] = useState<Page>()
  const [loading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const latest = useRef({ load: 0, query, request, pause: undefined as ReturnType<typeof setTimeout> | undefined })

  const load = useCallback(async (): Promise<void> => {
    const { current } = latest
    const mine = ++current.load
    clearTimeout(current.pause)
    setLoading(true)
    try {
      const answer = await current.request({ ...current.query, requestId: String(mine) })
      if (mine !== current.load || Array.isArray(answer)) return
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

  /** A choice of what is listed. Anything but a page begins at the first one. */
  const ask = useCallback(
    (change: Partial<Query>) => {
      const { current } = latest
      current.query = { ...current.query, page: 1, ...change }
      setQuery(current.query)
      // What was asked before answers another question.
      current.load++
      clearTimeout(current.pause)
      setLoading(true)
      current.pause = setTimeout(load, 'page' in change || 'pageSize' in change ? 0 : typingPauseMs)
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

  const total = found?.total ?? 0
  const pages = Math.max(1, Math.ceil(total / query.pageSize))
  return { query, ask, load, loading, error, found, rows: found?.rows, total, pages }
}
