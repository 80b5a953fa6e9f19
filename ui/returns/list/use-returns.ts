/*
 * Fetches the returns dashboard for the current search and link, and derives from it three lists,
 * the page in view and the chosen line. Typing is debounced before it becomes a request, while
 * shelf, page and choice stay local and cost no new call.
 */
import { useEffect, useMemo, useState } from 'react'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import type { ReturnsLink } from '../use-returns-link'
import { setApart } from './returns'

export type Shelf = 'containers' | 'history' | 'quarantine'

const pageSize = 20
const typingPauseMs = 180

/** What is owed, what came back and what was set apart: three lists, and which line of them stands beside them. */
export function useReturns({ customerId, saleId }: ReturnsLink) {
  const [search, type] = useState('')
  const [place, setPlace] = useState({ shelf: 'containers' as Shelf, page: 1, chosenId: 0 })
  const asked = useDebouncedValue(search, typingPauseMs)
  const { data, error, busy, reload } = useRequest('returns:dashboard', {
    customerId,
    saleId,
    search: asked,
    limit: 1000,
  })
  useEffect(() => {
    if (error) notify(error, 'error')
  }, [error])

  const apart = useMemo(() => data && setApart(data.history), [data])
  const rows = { containers: data?.pending, history: data?.history, quarantine: apart }
  const found = rows[place.shelf]
  // 45 rows make 3 pages, and an empty list still has 1.
  const pages = Math.max(1, Math.ceil((found?.length ?? 0) / pageSize))
  // The stored page may lie past the end after a reload: page 3 with 25 rows left becomes 2.
  const page = Math.min(place.page, pages)
  const from = (page - 1) * pageSize
  // `place` is spread first so that the corrected `page` below replaces the stored one.
  return {
    ...place,
    data,
    rows,
    error,
    busy,
    reload,
    search,
    /** Another question begins at its first page. */
    type(text: string) {
      // This is the setter from `useState`, not the method around it: a method's name is not in
      // scope in its own body.
      type(text)
      setPlace(now => ({ ...now, page: 1 }))
    },
    answered: !busy && asked === search,
    filtered: search.trim() !== '' || customerId > 0 || saleId > 0,
    show: (shelf: Shelf) => setPlace({ shelf, page: 1, chosenId: 0 }),
    choose: (chosenId: number) => setPlace(now => ({ ...now, chosenId })),
    turn: (page: number) => setPlace(now => ({ ...now, page })),
    page,
    pages,
    pageSize,
    total: found?.length ?? 0,
    shown: <Row>(all: readonly Row[] | undefined) => all?.slice(from, from + pageSize),
  }
}

export type Returns = ReturnType<typeof useReturns>
