import { useState } from 'react'
import { rendererApi } from '../../client'
import { usePageEvent } from '../../page-events'
import { type CashStatus, openCashSessionOf } from '../shell'
import { usePolling } from '../use-polling'

/** Whether a cash session is open, asked again and again: another program of this till may close it. */
export function useCashStatus(first: CashStatus | undefined) {
  const [status, setStatus] = useState(first)
  const [known, setKnown] = useState(first !== undefined)
  async function refresh() {
    try {
      const next = await rendererApi.invoke('cash:quick-status')
      const open = openCashSessionOf(next) ? next : null
      setStatus(before => (JSON.stringify(before) === JSON.stringify(open) ? before : open))
    } catch {
      // What is known stays.
    } finally {
      setKnown(true)
    }
  }
  usePolling(refresh, 30_000)
  usePageEvent('quorvo:cash-changed', refresh)
  usePageEvent('visibilitychange', () => document.visibilityState === 'visible' && refresh(), document)
  return { status, known, refresh }
}
