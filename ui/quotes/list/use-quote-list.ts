import { useCallback, useEffect, useRef, useState } from 'react'
import { useRequest } from '../../shell/request'
import { useDebouncedValue } from '../../shell/use-debounced-value'
import type { Quote } from '../editor/draft'
import { chosenAfter } from './chosen'

const firstQuery = { search: '', status: 'all', page: 1, pageSize: 20 }
export type QuoteQuery = typeof firstQuery

/** The shop's proposals, a page at a time, and the one that stands beside them. */
export function useQuoteList() {
  const [query, setQuery] = useState(firstQuery)
  const question = { ...query, search: useDebouncedValue(query.search) }
  const found = useRequest('quotes:list', { ...question, requestId: JSON.stringify(question) })
  /** Those listed are the ones that were asked for last. */
  const answered = found.data?.requestId === JSON.stringify(query)
  const [chosen, choose] = useState<Quote>()
  const looksForOthers = useRef(false)

  useEffect(() => {
    if (!found.data) return
    const { rows } = found.data
    const others = answered && looksForOthers.current
    if (others) looksForOthers.current = false
    choose(known => chosenAfter(known, rows, others))
  }, [found.data, answered])

  const ask = useCallback((change: Partial<QuoteQuery>) => {
    looksForOthers.current = true
    setQuery(known => ({ ...known, page: 1, ...change }))
  }, [])

  const { reload } = found
  /** After something was done with a quote: it stays beside the list, on whose first page it is now. */
  const refresh = useCallback(
    (quote?: Quote) => {
      if (quote) {
        looksForOthers.current = false
        choose(quote)
        setQuery(known => ({ ...known, page: 1 }))
      }
      reload()
    },
    [reload],
  )
  return { query, found, answered, ask, chosen, choose, refresh }
}

export type QuoteList = ReturnType<typeof useQuoteList>
