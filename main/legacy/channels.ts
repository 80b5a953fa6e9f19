/*
 * Binds the channel names of the older operations to their handlers and sorts them by guard: the
 * version, the PIN check and the reopening of the window go through byAnybody, the backups and the
 * updater through byOperator. Small wrappers stand in where a handler may reject or its input has
 * to be looked at first.
 */
import { byAnybody, byOperator } from '../access/guards'
import { messageOf } from '../frame/failure'
import { forOperator } from '../frame/operator-message'
import { programVersion } from '../frame/program-version'
import { state } from '../frame/state'
import { verifyAdminPin } from './admin-pin'
import {
  changeOlderBackupSettings,
  createOlderBackup,
  deleteAllOlderBackups,
  deleteOlderBackups,
  olderBackupSettings,
} from './backups/backups'
import { listOlderBackups } from './backups/folder'
import { restoreOlderBackup } from './backups/restore'
import { readSystemState, writeSystemState } from './system-state'
import { checkOlderUpdate, downloadPublished } from './updater/download'
import { installPublished } from './updater/install'
import { olderUpdaterStatus, tellFailure } from './updater/status'

/**
 * downloadPublished rejects, for example, on a wrong checksum. The caller then still gets a
 * status, with phase "error", and the same status is pushed to the page.
 */
const download = (wanted: Parameters<typeof downloadPublished>[0]) =>
  downloadPublished(wanted).catch(error => tellFailure(forOperator('v653:updater-download', error)))

/**
 * Only a real boolean is stored. The text "true" or a missing argument just reads, and both ways
 * answer with the whole state.
 */
const updaterSettings = ({ autoUpdateEnabled }: { autoUpdateEnabled?: unknown } = {}) =>
  typeof autoUpdateEnabled === 'boolean' ? writeSystemState({ autoUpdateEnabled }) : readSystemState()

const createBackup = () =>
  createOlderBackup().then(
    items => ({ ok: true, items }),
    error => ({ ok: false, message: messageOf(forOperator('v653:backups-create', error)) }),
  )

/**
 * Shows the first window that is not destroyed. With none left nothing happens, and the answer is
 * still ok.
 */
function showProgram() {
  state.desktop
    .windows()
    .find(window => !window.destroyed())
    ?.show()
  return { ok: true as const }
}

/** Operations of former versions, which scripts of the page still reach through the second bridge. */
export const legacyChannels = {
  ...byAnybody({
    'v653:app-version': programVersion,
    'v653:verify-admin-pin': ({ pin }: { pin?: unknown } = {}) => verifyAdminPin(pin),
    'support:reopen': showProgram,
  }),
  ...byOperator({
    'v653:updater-status': olderUpdaterStatus,
    'v653:updater-check': checkOlderUpdate,
    'v653:updater-download': download,
    'v653:updater-install': installPublished,
    'v653:updater-settings': updaterSettings,
    'v653:backups-list': () => ({ items: listOlderBackups(), settings: olderBackupSettings() }),
    'v653:backups-create': createBackup,
    'v653:backups-delete': deleteOlderBackups,
    'v653:backups-delete-all': deleteAllOlderBackups,
    'v653:backups-restore': restoreOlderBackup,
    'v653:backups-settings': changeOlderBackupSettings,
  }),
}
