import { useCallback, useEffect, useRef, useState } from 'react'
import { useDebouncedValue } from '../../pos/screen/use-debounced-value'
import { useRequest } from '../../shell/request'
import type { Quote } from '../editor/draft'
import { chosenAfter } from './chosen'

const firstQuery = { search: '', status: 'all', page: 1, pageSize: 20 }
export type QuoteQuery = typeof firstQuery

/** The shop's proposals, a page at a time, and the one that stands beside them. */
export function useQuoteList() {
  const [query, setQuery] = useState(firstQuery)
  const question = { ...query, search: useDebouncedValue(query.search) }
  // Comes back with the answer: so it tells whether somebody has asked for others since the last one.
  const requestId = JSON.stringify(question)
  const found = useRequest('quotes:list', { ...question, requestId })
  const [chosen, choose] = useState<Quote>()
  const answered = useRef('')

  useEffect(() => {
    if (!found.data) return
    const { rows, requestId } = found.data
    const asked = answered.current !== requestId
    answered.current = requestId
    choose(known => chosenAfter(known, rows, asked))
  }, [found.data])

  const ask = useCallback((change: Partial<QuoteQuery>) => setQuery(known => ({ ...known, page: 1, ...change })), [])

  const { reload } = found
  /** After something was done with a quote: it stays beside the list. */
  const refresh = useCallback(
    (quote?: Quote) => {
      if (quote) choose(quote)
      reload()
    },
    [reload],
  )
  return { query, found, ask, chosen, choose, refresh }
}

export type QuoteList = ReturnType<typeof useQuoteList>
