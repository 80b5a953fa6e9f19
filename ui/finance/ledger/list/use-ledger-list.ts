import { useEffect, useMemo, useState } from 'react'
import type { EntryType, LedgerFilter } from '../../../../common/finance/ledger'
import { notify } from '../../../shell/kit/notices/notify'
import { usePush } from '../../../shell/layout/live/use-push'
import { createRefreshScheduler } from '../../../shell/refresh-scheduler'
import { useRequest } from '../../../shell/request'
import { useLedgerChange } from '../changed'
import type { LedgerFiltersState } from './filters'

const typingPauseMs = 320

/** Whose bills are shown, whatever else is asked. */
export type LedgerScope = Pick<LedgerFilter, 'customerId' | 'supplierId' | 'standalone'>

/** One page of the ledger, with the sums of the whole filter. */
export function useLedgerList(type: EntryType, { filters, ask }: LedgerFiltersState, scope: LedgerScope) {
  const [asked, askNow] = useState(filters)
  useEffect(() => {
    if (asked === filters) return
    const typing = filters.search !== asked.search && filters.search !== ''
    const timer = setTimeout(() => askNow(filters), typing ? typingPauseMs : 0)
    return () => clearTimeout(timer)
  }, [filters, asked])

  const { data, error, busy, reload } = useRequest('finance:list', { ...asked, ...scope, type })
  const clock = useRequest('settings:business-clock')
  const askClock = clock.reload
  // The day may have ended since the last answer.
  useEffect(() => {
    if (data) askClock()
  }, [data, askClock])
  useEffect(() => {
    if (error) notify(error, 'error')
  }, [error])

  const refresh = useMemo(() => createRefreshScheduler(reload), [reload])
  useEffect(() => refresh.dispose, [refresh])
  useLedgerChange(reload)
  usePush('commerce:changed', refresh.request)
  usePush('credit:booklet-paid', refresh.request)
  usePush('sync:data-updated', refresh.request)

  const loading = busy || asked !== filters
  return {
    type,
    filters,
    ask,
    /** Somebody waits: what is typed is looked for at once. */
    go: () => (asked === filters ? reload() : askNow(filters)),
    /** The question that is answered now. */
    request: { ...asked, ...scope, type },
    found: data,
    rows: data?.rows,
    page: data?.page ?? filters.page,
    pages: data?.pages ?? 1,
    today: clock.data?.date ?? '',
    error,
    loading,
    reload,
  }
}
export type LedgerList = ReturnType<typeof useLedgerList>
