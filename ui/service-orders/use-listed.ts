import { useCallback, useEffect, useRef, useState } from 'react'
import { chosenAfter } from '../quotes/list/chosen'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'

const typingPauseMs = 250

export type Listed = { id: number; updated_at: string }

/**
 * What a list shows while somebody types, and the record that stands beside it. Only the answer to the latest question
 * counts. `request` and `rowsOf` must be the same functions at every drawing.
 */
export function useListed<Query extends object, Found, Row extends Listed>(
  first: Query,
  request: (query: Query) => Promise<Found>,
  rowsOf: (found: Found) => readonly Row[],
) {
  const [query, setQuery] = useState(first)
  const [found, setFound] = useState<Found>()
  const [state, setState] = useState({ busy: true, error: '' })
  const [chosen, setChosen] = useState<Row>()
  const latest = useRef(0)
  const answered = useRef<Query>(undefined)

  const refresh = useCallback(async () => {
    const mine = ++latest.current
    setState({ busy: true, error: '' })
    try {
      const answer = await request(query)
      if (mine !== latest.current) return
      const looksForOthers = answered.current !== undefined && answered.current !== query
      answered.current = query
      setFound(() => answer)
      setChosen(known => chosenAfter(known, rowsOf(answer), looksForOthers))
      setState({ busy: false, error: '' })
    } catch (failure) {
      if (mine !== latest.current) return
      const error = errorMessage(failure)
      notify(error, 'error')
      setState({ busy: false, error })
    }
  }, [query, request, rowsOf])

  useEffect(() => {
    const timer = setTimeout(refresh, answered.current ? typingPauseMs : 0)
    return () => {
      clearTimeout(timer)
      latest.current++
    }
  }, [refresh])

  /** Another question begins at its first page, where there are pages. */
  const ask = useCallback(
    (change: Partial<Query>) => setQuery(known => ({ ...known, ...('page' in known && { page: 1 }), ...change })),
    [],
  )
  const choose = useCallback((row: Row | undefined) => setChosen(row), [])
  return { query, ask, found, answered: answered.current === query, ...state, chosen, choose, refresh }
}
