import { setNetworkState } from './background'
import { cloudHealth } from './cloud-health'
import { localSyncStatus, syncStatus } from './local-status'
import { backgroundSyncStatus } from './status'

export const syncChannels = {
  'sync:status': syncStatus,
  'sync:local-status': localSyncStatus,
  'sync:background-status': backgroundSyncStatus,
  'sync:network-state': setNetworkState,
  'cloud:health': cloudHealth,
}
