/*
 * Joins the names of the backup requests to the functions that answer them, each group behind its
 * guard: byOperator for the copies, the settings right for the recovery key. Restoring brings its
 * own list. The PIN isn't asked for here: deleteLocalBackups, for one, does that itself before it
 * removes anything.
 */
import { textOf } from '../../common/fields'
import { byOperator, byRight } from '../access/guards'
import { state } from '../frame/state'
import { deleteLocalBackups } from './delete'
import { copyRecoveryKey, exportBackupRecoveryKey, recoveryKey } from './key/hand-out'
import { backupDirectory, createLocalBackup } from './local-backup'
import { deleteCloudBackups, setCloudBackupPreference } from './remote/change'
import { listBackups } from './remote/list'
import { restoreChannels } from './restore/channels'

/**
 * Called without input, it asks for a manual copy with the cloud included; only an explicit false
 * for cloud leaves that out.
 */
const createBackup = ({ type, cloud }: { type?: string; cloud?: boolean } = {}) =>
  createLocalBackup(textOf(type) || 'manual', cloud !== false)

async function openBackupFolder() {
  await state.desktop.openPath(backupDirectory())
  return { ok: true as const }
}

/** Copies are made and seen by whoever is there; what takes something away asks for a PIN. */
export const backupChannels = {
  ...byOperator({
    'backup:list': listBackups,
    'backup:create': createBackup,
    'backup:open-folder': openBackupFolder,
    'backup:delete-local': deleteLocalBackups,
    'backup:cloud-setting': setCloudBackupPreference,
    'backup:delete-cloud': deleteCloudBackups,
  }),
  // Whoever has the key opens every sealed copy.
  ...byRight('settings', {
    'backup:key:get': recoveryKey,
    'backup:key:copy': copyRecoveryKey,
    'backup:key:export': exportBackupRecoveryKey,
  }),
  ...restoreChannels,
}
