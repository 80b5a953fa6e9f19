import { synchronizeEverything } from '../../main/sync/cycle/everything'
import { syncPresenceHeartbeat } from '../../main/sync/device/heartbeat'
import { pendingCounts } from '../../main/sync/push/pending'

/** All that this computer did, which is more than one exchange holds. */
export async function tellTheCloud(): Promise<void> {
  const waiting = () => pendingCounts().sales
  // The first one may be an exchange that began before the last sales.
  for (let inVain = 0; waiting() && inVain < 3; ) {
    const before = waiting()
    await synchronizeEverything()
    inVain = waiting() < before ? 0 : inVain + 1
  }
  if (waiting()) throw new Error(`The cloud did not take ${waiting()} sales.`)
  await syncPresenceHeartbeat()
}
