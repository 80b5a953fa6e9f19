import { byAnybody, byOperator } from '../../access/guards'
import { setNetworkState } from './background'
import { cloudHealth } from './cloud-health'
import { localSyncStatus, syncStatus } from './local-status'
import { backgroundSyncStatus } from './status'

export const syncChannels = byOperator({
  'sync:status': syncStatus,
  'sync:local-status': localSyncStatus,
  'sync:background-status': backgroundSyncStatus,
  // A company that has just signed in begins to arrive while its first PIN is typed.
  'sync:network-state': byAnybody(setNetworkState),
  'cloud:health': cloudHealth,
})
