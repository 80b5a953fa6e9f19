import { useRef } from 'react'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { SearchedList } from './Listing'

/** The keys of a list and of what is chosen from it. Answers the places to which they lead. */
export function useListingKeys<Row>(
  { query, pages, rows, ask }: SearchedList<Row>,
  chosen: unknown,
  onClear: () => void,
) {
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ search, next: corner, turn: { page: query.page, pages, go: page => ask({ page }) }, onClear })
  useSearchFocus([rows, chosen], search)
  return { search, corner }
}
