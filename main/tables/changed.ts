import type { SyncReason } from '../changes/reasons'
import { scheduleOperationalSync } from '../changes/schedule'
import { bumpDataRevision } from '../frame/data-revision'

/** Tells everybody who shows tables, here and on the waiters' phones. Follows the transaction that changed them. */
export function tablesChanged(what: string, reason: SyncReason): void {
  bumpDataRevision(what)
  scheduleOperationalSync(reason)
}
