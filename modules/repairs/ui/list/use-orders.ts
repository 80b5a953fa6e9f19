import { useCallback, useEffect, useRef, useState } from 'react'
import { chosenAfter } from '../../../../ui/quotes/list/chosen'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { RepairFigures, RepairListRow, ShownOrder } from '../../main/records'

const typingPauseMs = 250
const firstQuery = { query: '', status: 'all' }

export type OrdersQuery = typeof firstQuery
type Found = { of: OrdersQuery; rows: RepairListRow[]; figures: RepairFigures }

/** The shop's orders with its running figures, and the one that stands beside them. */
export function useOrders() {
  const [query, setQuery] = useState(firstQuery)
  const [found, setFound] = useState<Found>()
  const [state, setState] = useState({ busy: true, error: '' })
  const [chosen, setChosen] = useState<ShownOrder>()
  const latest = useRef(0)
  const answered = useRef<OrdersQuery>(undefined)

  /** List and figures belong together: both are shown, or neither. */
  const refresh = useCallback(async () => {
    const mine = ++latest.current
    setState({ busy: true, error: '' })
    try {
      const [rows, figures] = await Promise.all([
        rendererApi.invoke('technical:orders:list', query),
        rendererApi.invoke('technical:dashboard'),
      ])
      if (mine !== latest.current) return
      const looksForOthers = answered.current !== undefined && answered.current !== query
      answered.current = query
      setFound({ of: query, rows, figures })
      setChosen(known => chosenAfter(known, rows, looksForOthers))
      setState({ busy: false, error: '' })
    } catch (failure) {
      if (mine !== latest.current) return
      const error = errorMessage(failure)
      notify(error, 'error')
      setState({ busy: false, error })
    }
  }, [query])

  useEffect(() => {
    const timer = setTimeout(refresh, answered.current ? typingPauseMs : 0)
    return () => {
      clearTimeout(timer)
      // An answer to what nobody asks any more is dropped.
      latest.current++
    }
  }, [refresh])

  const ask = useCallback((change: Partial<OrdersQuery>) => setQuery(known => ({ ...known, ...change })), [])
  const choose = useCallback((order: ShownOrder | undefined) => setChosen(order), [])
  return { query, ask, found, answered: found?.of === query, ...state, chosen, choose, refresh }
}

export type Orders = ReturnType<typeof useOrders>
