import type { LocalSyncStatus } from '../../../main/sync/cycle/local-status'

export type SyncState = 'online' | 'error' | 'waiting'

/** Other computers that the cloud sees count for more than this one's last failure. */
export function syncState({
  failed,
  local,
  cloud,
}: {
  failed: string
  local?: Pick<LocalSyncStatus, 'lastStatus'>
  cloud?: { readonly [field: string]: unknown } | null
}): SyncState {
  if (!failed && (Number(cloud?.onlineDevices) > 0 || local?.lastStatus === 'online')) return 'online'
  return failed || local?.lastStatus === 'error' ? 'error' : 'waiting'
}
