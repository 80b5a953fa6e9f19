import { useState } from 'react'
import { foldSearchText } from '../../../../common/text'
import { usePush } from '../../../../ui/shell/layout/live/use-push'
import type { RequestState } from '../../../../ui/shell/request'
import type { SearchedList } from './Listing'

const pageSize = 50

/** A list that comes whole, searched and turned here. Every word stands somewhere in what `wordsOf` names. */
export function useWholeList<Row>(
  { data, error, busy, reload }: RequestState<Row[]>,
  wordsOf: (row: Row) => readonly unknown[],
): SearchedList<Row> {
  usePush('petshop:changed', reload)
  const [asked, setAsked] = useState({ search: '', page: 1 })
  const words = foldSearchText(asked.search).split(/\s+/).filter(Boolean)
  const found = data?.filter(row => {
    const text = foldSearchText(wordsOf(row).join(' '))
    return words.every(word => text.includes(word))
  })
  const total = found?.length ?? 0
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(asked.page, pages)
  return {
    query: { search: asked.search, page, pageSize },
    ask: change => setAsked(before => ({ ...before, page: 1, ...change })),
    load: async () => reload(),
    loading: busy,
    error,
    rows: found?.slice((page - 1) * pageSize, page * pageSize),
    total,
    pages,
  }
}
