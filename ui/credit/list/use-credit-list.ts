/*
 * Holds the question put to the credit summary, the page being looked at and the ticked rows. A
 * changed query goes through the request, and the rows that come back prune the ticks and record
 * which query they answer. Paging happens here, over rows already loaded, so turning a page asks
 * nothing new. Pushed changes ask again through a scheduler.
 */
import { useEffect, useMemo, useState } from 'react'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { createRefreshScheduler } from '../../shell/refresh-scheduler'
import { useRequest } from '../../shell/request'
import { allInstallments, type ListQuery, type StatusFilter } from './query'

const nothing: ReadonlySet<number> = new Set()

/** The installments of the screen, of one customer or of all, with the company's figures. The screen turns their pages. */
export function useCreditList(customerId: number, status: StatusFilter) {
  // The status counts for the first render; afterwards the query changes through ask.
  const [query, setQuery] = useState<ListQuery>({ ...allInstallments, status })
  const [answered, setAnswered] = useState<ListQuery>()
  /** Looked for on Enter and not before. */
  const [typed, type] = useState('')
  const [place, setPlace] = useState({ page: 1, pageSize: 20 })
  const [selected, select] = useState(nothing)
  // Customer 0 stands for everyone and is sent as null.
  const { data, error, busy, reload } = useRequest('credit:summary', { ...query, customerId: customerId || null })
  const rows = data?.rows

  // biome-ignore lint/correctness/useExhaustiveDependencies: what comes answers the question of this moment.
  useEffect(() => {
    if (!rows) return
    // Keeps the query object itself, since "answered" below compares by identity and not by
    // content.
    setAnswered(query)
    const known = new Set(rows.map(row => row.installment_id))
    // Ticks on rows that are gone are dropped, or they would still count as selected. With none
    // gone, the same set is returned and React has no change to render.
    select(before =>
      [...before].every(id => known.has(id)) ? before : new Set([...before].filter(id => known.has(id))),
    )
  }, [rows])
  useEffect(() => {
    if (error) notify(error, 'error')
  }, [error])

  // A new reload gets a new scheduler, and the effect below disposes of the old one, also on
  // unmounting.
  const refresh = useMemo(() => createRefreshScheduler(reload), [reload])
  useEffect(() => refresh.dispose, [refresh])
  usePush('commerce:changed', refresh.request)
  usePush('credit:booklet-paid', refresh.request)
  usePush('sync:data-updated', refresh.request)

  // Never below one, even without rows; 41 rows at 20 a page make 3 pages.
  const pages = Math.max(1, Math.ceil((rows?.length ?? 0) / place.pageSize))
  // When a refresh leaves fewer rows, page 3 of what is now 2 shows page 2 instead of an empty
  // list.
  const page = Math.min(place.page, pages)
  return {
    query,
    typed,
    type,
    /** Another question begins at its first page. */
    ask(change: Partial<ListQuery> = {}) {
      // The change comes last, so a search given in it wins over the typed text.
      const next = { ...query, search: typed.trim(), ...change }
      if (change.search !== undefined) type(change.search)
      setPlace(known => ({ ...known, page: 1 }))
      // Both objects have their keys in the same order, as next is spread from query, so equal
      // content gives equal text. An unchanged question is asked again by reload.
      if (JSON.stringify(next) === JSON.stringify(query)) reload()
      else setQuery(next)
    },
    answered: answered === query && typed.trim() === query.search && !busy,
    found: data,
    rows,
    error,
    busy,
    reload,
    page,
    pages,
    pageSize: place.pageSize,
    shown: useMemo(() => rows?.slice((page - 1) * place.pageSize, page * place.pageSize), [rows, page, place.pageSize]),
    // A new page size returns to page 1, unless the change names a page itself.
    turn: (change: Partial<typeof place>) => setPlace(known => ({ ...known, page: 1, ...change })),
    selected,
    select: (ids: Iterable<number>) => select(new Set(ids)),
    marked: useMemo(() => rows?.filter(row => selected.has(row.installment_id)) ?? [], [rows, selected]),
  }
}

export type CreditList = ReturnType<typeof useCreditList>
