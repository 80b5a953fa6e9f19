/*
 * Prepares the restore of an older backup copy, which the next start then carries out. There are
 * two ways in: an administrator's request with a PIN, which goes through restoreFrom, and a marker
 * file found in userData, which is turned into a pending restore marker. Both label the copy with
 * the same prefix and its file name.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs'
import { basename, join, resolve, sep } from 'node:path'
import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { restoreFrom } from '../../backup/restore/run'
import { takeIn } from '../../backup/restore/staging'
import {
  type PendingRestoreMarker,
  pendingRestoreMarkerPath,
  restoreStagingFolder,
} from '../../database/files/staged-restore'
import { now } from '../../frame/clock'
import { assertRoom } from '../../frame/disk-room'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import { type PinAnswer, verifyAdminPin } from '../admin-pin'
import { listOlderBackups, olderBackupFolder, plainFileName } from './folder'

const labelOf = (path: string): string => `v653:${basename(path)}`

/** Prepares an older copy as every other one: checked, with a way back, and put in place by the next start. */
export async function restoreOlderBackup({ id, pin }: { id?: unknown; pin?: unknown }): Promise<PinAnswer> {
  const answer = verifyAdminPin(pin)
  if (!answer.ok) return answer
  // The id is only compared with the names in the list, and the path is taken from the list entry.
  // An id therefore cannot name a file that listOlderBackups does not show.
  const chosen = listOlderBackups().find(({ name }) => name === plainFileName(id))
  if (!chosen) return { ok: false, message: 'Backup não encontrado.' }
  const message = 'Restauração preparada. O PDV será reiniciado.'
  try {
    await restoreFrom({ pin }, async () => ({
      taken: await takeIn(chosen.path, 'inspect'),
      label: labelOf(chosen.path),
      staged: { action: 'backup.restore.staged', details: { source: chosen.name }, message },
    }))
    return { ok: true, message }
  } catch (error) {
    return { ok: false, message: messageOf(forOperator('v653:backups-restore', error)) }
  }
}

/**
 * The separator at the end keeps neighbours out: "/data/backups-old/a.db" begins with
 * "/data/backups" but not with "/data/backups/". The folder itself does not count as inside
 * either.
 */
const isInside = (path: string, folder: string): boolean => resolve(path).startsWith(resolve(folder) + sep)

/**
 * A former version noted a restore in its own way and was to copy the file over the database. It is handed on to the road
 * that checks the copy first. Called before any database is opened.
 */
export function takeOverOlderRestore(): void {
  const userData = state.desktop.folder('userData')
  const marker = join(userData, 'v653-pending-restore.json')
  if (!existsSync(marker)) return
  try {
    const { source, target } = storedRecord(readFileSync(marker, 'utf8'))
    const [copy, database] = [textOf(source), textOf(target)]
    // The target only has to lie in userData; it is not passed on. The new marker names the staged
    // copy alone.
    if (!isInside(copy, olderBackupFolder()) || !isInside(database, userData) || !existsSync(copy))
      throw new Error('Marcador de restauração inválido.')
    mkdirSync(restoreStagingFolder(), { recursive: true })
    assertRoom(restoreStagingFolder(), statSync(copy).size)
    const staged = join(restoreStagingFolder(), `quorvo-restore-${Date.now()}.db`)
    copyFileSync(copy, staged)
    const pending: PendingRestoreMarker = { staged, sourceLabel: labelOf(copy), createdAt: now() }
    // The copy is complete before the new marker names it, and the old marker goes last. If the
    // program stops in between, the old marker is still there and the next call starts over.
    writeWhole(pendingRestoreMarkerPath(), JSON.stringify(pending, null, 2))
    rmSync(marker)
  } catch (error) {
    appendRuntimeLog(`Restauração antiga não aplicada: ${messageOf(error)}`)
    // Under its new name the marker is no longer found at the next start, so the same failure does
    // not come back each time. Its content is kept.
    renameSync(marker, `${marker}.failed-${Date.now()}`)
  }
}
