import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'

export type LocalPush = { ok: boolean; skipped?: boolean; error?: string }

/** Sends what this computer did to the cloud; a call while one runs joins it. */
export async function syncLocalData(_options: { forceFullSnapshot?: boolean } = {}): Promise<LocalPush> {
  // TODO(sync): nothing is sent yet; the operations wait in the database.
  return { ok: false, skipped: true }
}

/** For work that is done whether or not the cloud hears of it now. */
export function syncLocalDataInBackground(options: { forceFullSnapshot?: boolean } = {}, pending = ''): void {
  syncLocalData(options).catch(error => {
    if (pending) appendRuntimeLog(`${pending}: ${messageOf(error)}`)
  })
}
