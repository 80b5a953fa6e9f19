/*
 * Gives a list that arrives in one answer the shape of a paged one, so that `Listing` can draw it.
 * The search belongs to the screen and goes along between parts, while the page is kept here.
 * Filtering and slicing happen with each drawing, and `useNews` reloads the rows after a change.
 */
import { useState } from 'react'
import { foldSearchText } from '../../../../common/text'
import type { RequestState } from '../../../../ui/shell/request'
import type { SearchedList } from './Listing'
import { type Petshop, useNews } from './use-petshop'

const pageSize = 50

/** A list that comes whole, searched and turned here. Every word stands somewhere in what `wordsOf` names. */
export function useWholeList<Row>(
  screen: Pick<Petshop, 'search' | 'setSearch' | 'news'>,
  { data, error, busy, reload }: RequestState<Row[]>,
  wordsOf: (row: Row) => readonly unknown[],
): SearchedList<Row> {
  useNews(screen, reload)
  const { search, setSearch } = screen
  const [asked, setPage] = useState(1)
  const words = foldSearchText(search).split(/\s+/).filter(Boolean)
  const found = data?.filter(row => {
    const text = foldSearchText(wordsOf(row).join(' '))
    return words.every(word => text.includes(word))
  })
  const total = found?.length ?? 0
  const pages = Math.max(1, Math.ceil(total / pageSize))
  // Rows may vanish under the page that was asked for: 120 make 3 pages, and if 100 are left, an
  // asked page 3 becomes 2.
  const page = Math.min(asked, pages)
  return {
    query: { search, page, pageSize },
    // Without a page it goes back to the first, so a new search starts at the front.
    ask({ search, page = 1 }) {
      if (search !== undefined) setSearch(search)
      setPage(page)
    },
    load: async () => reload(),
    loading: busy,
    error,
    rows: found?.slice((page - 1) * pageSize, page * pageSize),
    total,
    pages,
  }
}
