import { useEffect, useState } from 'react'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useRequest } from '../../shell/request'
import { useLedgerChange } from '../ledger/changed'
import { type AskedPeriod, monthUntil } from './period/period'

/** What a period earned and cost. The last answer stays in sight until the next one is there. */
export function useFigures(today: string, days?: { dateFrom: string; dateTo: string }) {
  const [asked, setAsked] = useState<AskedPeriod>(() => ({
    ...monthUntil(today),
    ...(days && { period: 'custom', ...days }),
  }))
  const { quickDays, ...question } = asked
  const { data, error, busy, reload } = useRequest('finance:dashboard', question)
  useLedgerChange(reload)
  usePush('sync:data-updated', ({ source }) => {
    if (source === 'host-history-recovery') reload()
  })
  // What was taken out of the other registers' drawers comes later: nobody waits for the cloud.
  usePush('fast-remote:updated', ({ key }) => {
    if (key.startsWith('dashboard_drawers_')) reload()
  })
  useEffect(() => {
    if (error) notify(error, 'error')
  }, [error])
  return {
    asked,
    /** As it travels. */
    question,
    ask(next: AskedPeriod) {
      setAsked(next)
      // Whoever asks the same again wants to see what happened since.
      if (JSON.stringify(next) === JSON.stringify(asked)) reload()
    },
    found: data,
    loading: busy,
    /** What was found answers another question than the one that stands there. */
    former: !!data && (busy || !!error),
    error,
    reload,
  }
}
export type Figures = ReturnType<typeof useFigures>
