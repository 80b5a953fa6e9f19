import type { TablePage } from '../../../main/tables/board/list'
import { rendererApi } from '../../shell/client'
import { usePush } from '../../shell/layout/live/use-push'
import { readPageCache, writePageCache } from '../../shell/page-cache'
import { usePageEvent } from '../../shell/page-events'
import { type PagedQuery, usePagedList } from '../../shell/use-paged-list'

export type BoardView = 'all' | 'open' | 'free' | 'app'
type BoardQuery = PagedQuery & { view: BoardView }

/** Five beside each other, four rows: what a window of the usual size shows at once. */
const pageSize = 20

/** A page with what was looked for: a list that is still on its way answers another question. */
type Found = TablePage & { search?: string; view?: BoardView }

/** The tables of the room, a page at a time. Read again whenever somebody may have served one. */
export function useBoard(initialView: BoardView, cacheKey: string) {
  const known = cacheKey ? readPageCache<Found>(cacheKey) : undefined
  const first: BoardQuery = { search: '', view: initialView, page: known?.page ?? 1, pageSize }
  const board = usePagedList(
    first,
    async (query, requestId): Promise<Found> => {
      const page = await rendererApi.invoke('delivery:tables:list', { ...query, requestId })
      const answer = { ...(page as TablePage), search: query.search, view: query.view }
      if (!query.search && query.view === initialView) writePageCache(cacheKey, answer)
      return answer
    },
    { known, typingPauseMs: 140 },
  )

  const again = () => document.visibilityState === 'visible' && board.load()
  usePageEvent('quorvo:tables-changed', again)
  usePageEvent('focus', again)
  usePageEvent('visibilitychange', again, document)
  // A waiter's order, or a ticket that did not come out.
  usePush('notification:center', again)
  return {
    ...board,
    /** The tables are those that were looked for last. */
    answered:
      board.found !== undefined &&
      (board.found.search ?? '') === board.query.search &&
      (board.found.view ?? initialView) === board.query.view,
  }
}

export type Board = ReturnType<typeof useBoard>
