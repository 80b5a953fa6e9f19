import { useCallback, useEffect, useRef, useState } from 'react'
import type { BoardTable, TablePage } from '../../../main/tables/board/list'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { usePush } from '../../shell/layout/live/use-push'
import { readPageCache, writePageCache } from '../../shell/page-cache'
import { usePageEvent } from '../../shell/page-events'

export type BoardView = 'all' | 'open' | 'free' | 'app'
export type BoardQuery = { search: string; view: BoardView; page: number }

/** Five beside each other, four rows: what a window of the usual size shows at once. */
const pageSize = 20
const typingPauseMs = 140

/** The tables of the room, a page at a time. Read again whenever somebody may have served one. */
export function useBoard(initialView: BoardView, cacheKey: string) {
  const [found, setFound] = useState(() => (cacheKey ? readPageCache<TablePage>(cacheKey) : undefined))
  const [query, setQuery] = useState<BoardQuery>({ search: '', view: initialView, page: found?.page ?? 1 })
  const [loading, setLoading] = useState(!found)
  const [error, setError] = useState('')
  const latest = useRef({ query, load: 0, pause: undefined as ReturnType<typeof setTimeout> | undefined })

  const load = useCallback(
    async (quiet = false): Promise<void> => {
      const { current } = latest
      const requestId = String(++current.load)
      clearTimeout(current.pause)
      const { query } = current
      if (!quiet) setLoading(true)
      try {
        const answer = await rendererApi.invoke('delivery:tables:list', { ...query, pageSize, requestId })
        // Somebody has asked for something else since.
        if (Array.isArray(answer) || answer.requestId !== String(current.load)) return
        setError('')
        setFound(answer)
        current.query = { ...current.query, page: answer.page }
        setQuery(current.query)
        if (!query.search && query.view === initialView) writePageCache(cacheKey, answer)
      } catch (failure) {
        if (requestId === String(current.load)) setError(errorMessage(failure, 'Não foi possível carregar as mesas.'))
      } finally {
        if (requestId === String(current.load)) setLoading(false)
      }
    },
    [initialView, cacheKey],
  )

  const ask = useCallback(
    (change: Partial<BoardQuery>) => {
      const { current } = latest
      current.query = { ...current.query, page: 1, ...change }
      setQuery(current.query)
      current.load++
      clearTimeout(current.pause)
      setLoading(true)
      current.pause = setTimeout(load, 'search' in change ? typingPauseMs : 0)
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
  const again = () => document.visibilityState === 'visible' && load(true)
  usePageEvent('quorvo:tables-changed', again)
  usePageEvent('focus', again)
  usePageEvent('visibilitychange', again, document)
  // A waiter's order, or a ticket that did not come out.
  usePush('notification:center', again)

  const rows: BoardTable[] = found?.rows ?? []
  return { query, ask, load, loading, error, found, rows }
}

export type Board = ReturnType<typeof useBoard>
