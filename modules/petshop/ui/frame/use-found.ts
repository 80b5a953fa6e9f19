import { useEffect, useRef } from 'react'
import { type PagedQuery, usePagedList } from '../../../../ui/shell/use-paged-list'
import { type Petshop, useNews } from './use-petshop'

/**
 * What a part lists, a page at a time: it begins with what was looked for last, and news show at once. What is asked
 * `besides`, such as its days, may change with every drawing.
 */
export function useFound<Besides extends { pageSize: number }, Answer extends object>(
  screen: Petshop,
  besides: Besides,
  request: (query: PagedQuery & Besides) => Promise<Answer>,
) {
  const list = usePagedList({ ...besides, search: screen.search, page: 1 }, request, { typingPauseMs: 250 })
  useNews(screen, list.load)

  const asked = JSON.stringify(besides)
  const known = useRef(asked)
  const { ask } = list
  useEffect(() => {
    if (known.current === asked) return
    known.current = asked
    ask(JSON.parse(asked))
  }, [asked, ask])

  // Somebody was led to a record: what was typed here would hide it.
  const { search } = screen
  const typed = useRef(search)
  useEffect(() => {
    if (typed.current === search) return
    typed.current = search
    ask({ search } as Partial<PagedQuery & Besides>)
  }, [search, ask])

  return {
    ...list,
    ask(change: { search?: string; page?: number }) {
      if (change.search !== undefined) {
        typed.current = change.search
        screen.setSearch(change.search)
      }
      list.ask(change as Partial<PagedQuery & Besides>)
    },
  }
}
