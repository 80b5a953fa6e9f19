import { textOf } from '../../../common/fields'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { BackgroundSyncController, type ControllerOptions } from '../cycle/controller'

let controller: BackgroundSyncController | null = null

/** None runs until the company's program has started its background work. */
export const priorityController = (): BackgroundSyncController | null => controller

export function startPriorityMasterSync(run: ControllerOptions['run']): BackgroundSyncController {
  controller ??= new BackgroundSyncController({
    run,
    isEnabled: () => state.databaseOpen && getSetting('auth_token') !== '',
    baseDelayMs: 5000,
    changedDelayMs: 1500,
    disabledDelayMs: 3000,
    maxDelayMs: 30_000,
    jitterRatio: 0.1,
    onState({ status, lastError, error }) {
      if (status === 'error' && state.databaseOpen)
        appendRuntimeLog(`Recepção prioritária dos cadastros será repetida: ${lastError || textOf(error)}`)
    },
  })
  return controller.start({ reason: 'operators-and-master-start', delayMs: 100 })
}

/** Its company is gone, and what it would still do with it. */
export function forgetPriorityMasterSync(): void {
  controller?.stop()
  controller = null
}
