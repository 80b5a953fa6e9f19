import { push } from '../../frame/push'
import type { FiscalQueueRow, FiscalQueueRunResult } from '../types'

/** What a change of the queue is told with. Screens take it as a sign to read again. */
export type FiscalQueueNews =
  FiscalQueueRow | FiscalQueueRunResult | { status: 'cancelled'; [detail: string]: unknown } | Record<string, never>

/** Tells the screens how a sale stands now; one that has no entry tells it with its documents. */
export function tellOfQueue(row: FiscalQueueRow | null): FiscalQueueRow | null {
  push('fiscal:queue-updated', row ?? {})
  return row
}
