import { byOperator } from '../../access/guards'
import { restoreCloudBackup } from './cloud'
import { restoreLocalBackup } from './local'

/** Whoever is logged in may open the dialog; the PIN that is typed there decides. */
export const restoreChannels = byOperator({
  'backup:restore': restoreLocalBackup,
  'backup:restore-cloud': restoreCloudBackup,
})
