/*
 * Reads one customer's timeline and hands it out tagged with the id it belongs to, so that a late
 * answer can't appear under somebody else.
 */
import { useEffect, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'

export type CustomerHistory = { of: number; found?: ResultOf<'gas:customerTimeline'>; error?: string }

/** What somebody had delivered and bought; `revision` reads it anew. */
export function useHistory(customerId: number, revision?: unknown): CustomerHistory {
  const [history, setHistory] = useState<CustomerHistory>({ of: 0 })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another revision may have another history.
  useEffect(() => {
    // Id 0 stands for nobody and asks nothing.
    if (!customerId) return
    // Each run of the effect has its own flag; the cleanup lowers it, and an overtaken answer is
    // dropped.
    let wanted = true
    rendererApi.invoke('gas:customerTimeline', { customerId }).then(
      found => wanted && setHistory({ of: customerId, found }),
      failure => wanted && setHistory({ of: customerId, error: errorMessage(failure) }),
    )
    return () => {
      wanted = false
    }
  }, [customerId, revision])
  // After a change from 5 to 7 the state still holds 5 for a moment, so a bare { of: 7 } goes out,
  // which reads as loading.
  return history.of === customerId ? history : { of: customerId }
}
