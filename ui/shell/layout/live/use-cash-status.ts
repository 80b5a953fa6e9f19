import { useCallback, useMemo, useState } from 'react'
import { rendererApi } from '../../client'
import { usePageEvent } from '../../page-events'
import { CashSessionDialog } from '../../routes'
import { openLayer } from '../layer'
import { type CashStatus, openCashSessionOf, type Shell } from '../shell'
import { usePolling } from '../use-polling'

/** Whether a cash session is open, asked again and again: another program of this till may close it. */
export function useCashStatus(first: CashStatus | undefined): Shell['cash'] {
  const [status, setStatus] = useState(first)
  const [known, setKnown] = useState(first !== undefined)
  const refresh = useCallback(async () => {
    try {
      const next = await rendererApi.invoke('cash:quick-status')
      const open = openCashSessionOf(next) ? next : null
      setStatus(before => (JSON.stringify(before) === JSON.stringify(open) ? before : open))
    } catch {
      // What is known stays.
    } finally {
      setKnown(true)
    }
  }, [])
  usePolling(refresh, 30_000)
  usePageEvent('quorvo:cash-changed', refresh)
  // The Host may have closed it.
  usePageEvent('quorvo:sync-complete', refresh)
  usePageEvent('visibilitychange', () => document.visibilityState === 'visible' && refresh(), document)
  // The same until the drawer's state changes: the whole selling screen shows it.
  return useMemo(
    () => ({ status, known, refresh, openDialog: CashSessionDialog && (() => openLayer('cash')) }),
    [status, known, refresh],
  )
}
