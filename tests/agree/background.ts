import type { SyncReason } from '../../main/changes/reasons'
import type { Till } from './day'

/*
 * What a program does every second without being asked. Its timers rest in a test; what they would have heard of is kept
 * here, until the day says that their turn has come.
 */

const heard = new WeakMap<object, Set<SyncReason>>()

/** From now on, and until the program ends. */
export function listen(till: Till): void {
  const reasons = new Set<SyncReason>()
  heard.set(till.state, reasons)
  till.modules.attendChanges({
    background: reason => Boolean(reasons.add(reason)),
    priority: reason => void reasons.add(reason),
    push: till.modules.syncLocalData,
    presence: till.modules.syncPresenceHeartbeat,
    master: till.modules.syncHostMasterData,
    history: till.modules.syncHostHistory544,
  })
}

/** One turn of each: the people and rules, then everything else. What fails is asked for again. */
export async function takeTurn({ state, modules }: Till): Promise<void> {
  const reasons = heard.get(state)!
  // The burst that it waits for is over: everybody has been heard.
  modules.forgetScheduledSync()
  const asked = [...reasons]
  reasons.clear()
  try {
    await modules.runPriorityMasterSync()
    await modules.runBackgroundSyncCycle({ reasons: asked })
  } catch (error) {
    for (const reason of asked) reasons.add(reason)
    throw error
  }
}
