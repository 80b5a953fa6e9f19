import type { SyncReason } from '../../changes/reasons'
import { attendChanges, forgetScheduledSync, requestBackgroundSync } from '../../changes/schedule'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { publishProducts } from '../catalog/upload/publish'
import { syncPresenceHeartbeat } from '../device/heartbeat'
import { syncHostHistory544 } from '../history/recovery'
import { syncHostMasterData } from '../people/host-master'
import { runPriorityMasterSync } from '../people/priority'
import { priorityController, startPriorityMasterSync } from '../people/priority-controller'
import { syncLocalData } from '../push/local-data'
import { BackgroundSyncController } from './controller'
import { forgetCycle, runBackgroundSyncCycle } from './run'
import {
  backgroundController,
  backgroundSyncStatus,
  forgetBackgroundState,
  persistBackgroundSyncState,
  watchController,
} from './status'

/** Keeps the company's computers in step for as long as the program runs. Calling it again changes nothing. */
export function startBackgroundSyncController(): BackgroundSyncController {
  attendChanges({
    background: (reason, delayMs) => backgroundController()?.request(reason, { delayMs }) ?? false,
    priority: (reason, delayMs) => void priorityController()?.request(reason, { delayMs }),
    push: syncLocalData,
    presence: syncPresenceHeartbeat,
    master: syncHostMasterData,
    history: syncHostHistory544,
    publish: publishProducts,
  })
  startPriorityMasterSync(runPriorityMasterSync)
  const running = backgroundController()
  if (running) return running

  const controller: BackgroundSyncController = new BackgroundSyncController({
    // It knows no texts but those of the requests above.
    run: ({ reasons }) => runBackgroundSyncCycle({ reasons: reasons as SyncReason[] }),
    isEnabled: () => state.databaseOpen && getSetting('auth_token') !== '',
    baseDelayMs: 1200,
    changedDelayMs: 120,
    disabledDelayMs: 3000,
    offlineDelayMs: 5000,
    maxDelayMs: 60_000,
    jitterRatio: 0.12,
    probeWhenOffline: async () => (await syncPresenceHeartbeat()).reason !== 'not_authenticated',
    // One that worked for the former company has nothing to say about this one.
    onState: event => controller === backgroundController() && persistBackgroundSyncState(event),
  })
  watchController(controller)
  return controller.start({ reason: 'startup-reconcile', delayMs: 900 })
}

/** What the page knows of the network, sooner than a request that gets no answer. */
export function setNetworkState({ online }: { online?: boolean } = {}) {
  const background = startBackgroundSyncController()
  background.setOnline(online)
  priorityController()?.setOnline(online)
  if (online !== false) requestBackgroundSync('renderer-online', { delayMs: 25 })
  return backgroundSyncStatus()
}

/** The program ends. */
export function stopBackgroundSync(): void {
  attendChanges(null)
  backgroundController()?.stop()
  priorityController()?.stop()
}

/** Another company begins with a controller of its own. */
export function forgetBackgroundSync(): void {
  forgetScheduledSync()
  backgroundController()?.stop()
  watchController(null)
  forgetCycle()
  forgetBackgroundState()
}
