import { backgroundMutationRevision, requestBackgroundSync } from '../../changes/schedule'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type LocalPush, pushLocalData } from './push'

export type { LocalPush }

type Running = { promise: Promise<LocalPush>; startedRevision: number; followUp?: { full: boolean } }

let running: Running | null = null

/** The push that is running, and the local changes it knew of when it began. */
export const runningLocalDataSync = (): Readonly<Omit<Running, 'followUp'>> | null => running

/**
 * Sends what this computer did to the cloud. A call while one runs gets that one's result, and what it wanted to send
 * follows afterwards in the background.
 */
export function syncLocalData({ forceFullSnapshot = false }: { forceFullSnapshot?: boolean } = {}): Promise<LocalPush> {
  if (running) {
    running.followUp = { full: forceFullSnapshot || running.followUp?.full === true }
    return running.promise
  }
  const context = tenantRequestContext()
  const promise = Promise.resolve().then(() => {
    assertTenantRequestContext(context)
    return pushLocalData(forceFullSnapshot, context)
  })
  const mine: Running = { promise, startedRevision: backgroundMutationRevision() }
  running = mine
  const ended = () => {
    if (running !== mine) return
    running = null
    if (mine.followUp)
      requestBackgroundSync(mine.followUp.full ? 'coalesced-bulk-sync' : 'coalesced-local-sync', { delayMs: 75 })
  }
  promise.then(ended, ended)
  return promise
}

/** Another company is open: what still runs is not its own. */
export function forgetLocalPush(): void {
  running = null
}
