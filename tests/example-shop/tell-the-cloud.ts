import { synchronizeEverything } from '../../main/sync/cycle/everything'
import { syncPresenceHeartbeat } from '../../main/sync/device/heartbeat'
import { pendingCounts } from '../../main/sync/push/pending'

/** All that this computer did, which is more than one exchange holds. */
export async function tellTheCloud(): Promise<void> {
  const waiting = () => pendingCounts().sales
  let inVain = 0
  // Also where all sales are told already: people and goods go as well. The first one may have begun before the last sales.
  do {
    const before = waiting()
    await synchronizeEverything()
    inVain = waiting() < before ? 0 : inVain + 1
  } while (waiting() && inVain < 3)
  if (waiting()) throw new Error(`The cloud did not take ${waiting()} sales.`)
  await syncPresenceHeartbeat()
}
