import { useCallback, useEffect, useState } from 'react'
import type { Consumption } from '../../../../common/finance/consumption'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { useDebouncedValue } from '../../../shell/use-debounced-value'
import { withDay } from '../../with-day'
import { type ConsumptionQuery, ofDays } from './query'

const typingPauseMs = 180

/** What was used up in a period, a page at a time, and what today, this week and this month come to. */
export function useConsumptions(today: string) {
  const [query, setQuery] = useState(() => ofDays(today))
  const [place, setPlace] = useState({ page: 1, pageSize: 20 })
  const [chosenId, choose] = useState(0)
  const search = useDebouncedValue(query.search, typingPauseMs).trim()
  const requestId = JSON.stringify([{ ...query, search }, place])
  const found = useRequest('consumptions:list', { ...query, search, ...place, requestId })
  const totals = useRequest('consumptions:totals')
  const error = found.error || totals.error
  useEffect(() => {
    if (error) notify(error, 'error')
  }, [error])

  const data = found.data && 'rows' in found.data ? found.data : undefined
  const reloads = [found.reload, totals.reload] as const
  return {
    query,
    /** Another question begins at its first page, with nothing chosen. */
    ask: useCallback((change: Partial<ConsumptionQuery>) => {
      setQuery(known => ({ ...known, ...change }))
      setPlace(known => ({ ...known, page: 1 }))
      choose(0)
    }, []),
    data,
    error: found.error,
    busy: found.busy,
    answered: !found.busy && query.search.trim() === search && data?.requestId === requestId,
    totals: totals.data,
    reload() {
      for (const reload of reloads) reload()
    },
    pageSize: place.pageSize,
    turn: (change: Partial<typeof place>) => setPlace(known => ({ ...known, page: 1, ...change })),
    chosen: data?.rows.find(({ id }) => id === chosenId),
    choose,
    /** Looks at a record that was just written, whatever was looked for before. */
    show({ id, consumption_at }: Consumption) {
      const { dateFrom, dateTo } = withDay(query, consumption_at.slice(0, 10))
      setQuery(ofDays(dateFrom, dateTo))
      setPlace(known => ({ ...known, page: 1 }))
      choose(id)
    },
  }
}

export type ConsumptionList = ReturnType<typeof useConsumptions>
