/*
 * Makes, thins out and deletes copies of the open company's database, and keeps the settings for
 * them. A copy is a database file with a JSON file beside it, and the two are removed together.
 * Deleting asks for the administrator's PIN; thinning out after a new copy does not. The lists
 * returned are read from the folder again, so they show what is really there.
 */
import { existsSync, rmSync, statSync } from 'node:fs'
import { basename, join } from 'node:path'
import { type Fields, textOf } from '../../../common/fields'
import { now } from '../../frame/clock'
import { programVersion } from '../../frame/program-version'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { replaceWhole, writeWhole } from '../../frame/whole-file'
import { makeBeside } from '../../reports/reading/beside'
import { verifyAdminPin } from '../admin-pin'
import { readSystemState, writeSystemState } from '../system-state'
import { listOlderBackups, type OlderBackup, olderBackupFolder, plainFileName } from './folder'

const sideFile = (backup: string): string => `${backup}.json`

/** Copies the open company's database beside the till; the oldest copies make room. */
export async function createOlderBackup(label: 'manual' | 'antes-atualizacao' = 'manual'): Promise<OlderBackup[]> {
  const company = tenantRequestContext()
  const source = state.databasePath
  if (!state.databaseOpen || !existsSync(source)) throw new Error('Banco local não encontrado.')
  const createdAt = now()
  // Colons cannot stand in a Windows file name, so the time has dashes in their place.
  const path = join(olderBackupFolder(), `QuorvoOnline-${label}-${createdAt.replace(/[:.]/g, '-')}.sqlite`)
  await replaceWhole(path, async target => {
    await makeBeside('databaseCopy', { source, target })
    // Copying takes a while, and another company may have been opened in the meantime.
    assertTenantRequestContext(company)
  })
  const { size } = statSync(path)
  writeWhole(
    sideFile(path),
    JSON.stringify({ source: basename(source), createdAt, version: programVersion(), size }, null, 2),
  )
  // The list begins with the newest, so with a retention of 10 the copies from the eleventh on go.
  // Manual copies and those made before an update count together.
  for (const backup of listOlderBackups().slice(olderBackupSettings().retention))
    quietly('Backup antigo', () => remove(backup))
  return listOlderBackups()
}

/** One copy for each version that is about to be installed. */
export async function backUpBeforeVersion(version: string): Promise<void> {
  const { preUpdateBackupVersion, preUpdateBackupAt } = readSystemState()
  if (preUpdateBackupVersion === version && preUpdateBackupAt) return
  await createOlderBackup('antes-atualizacao')
  // Noted after the copy has succeeded: if it fails, the next call for this version tries again.
  writeSystemState({ preUpdateBackupVersion: version, preUpdateBackupAt: now() })
}

function remove({ path }: OlderBackup): void {
  // With force, a file that is already gone is no error, so a copy without its JSON file can be
  // removed too.
  rmSync(path, { force: true })
  rmSync(sideFile(path), { force: true })
}

export function deleteOlderBackups({ ids, pin }: { ids?: unknown; pin?: unknown }) {
  // Takes one id or a list, and nothing at all as an empty list. The names are only compared with
  // those in the folder, so a path such as a/b.sqlite can mean no more than the b.sqlite found
  // there.
  const wanted = new Set([ids ?? []].flat().map(plainFileName))
  return deleteThose(pin, ({ name }) => wanted.has(name))
}

export const deleteAllOlderBackups = ({ pin }: { pin?: unknown }) => deleteThose(pin, () => true)

function deleteThose(pin: unknown, chosen: (backup: OlderBackup) => boolean) {
  const { ok, message } = verifyAdminPin(pin)
  if (!ok) return { ok, message }
  const backups = listOlderBackups().filter(chosen)
  for (const backup of backups) remove(backup)
  return { ok, deleted: backups.length, items: listOlderBackups() }
}

export function olderBackupSettings() {
  const { cloudBackupEnabled, localBackupEnabled, backupRetention } = readSystemState()
  // A setting that was never stored counts as switched on.
  return {
    cloudBackupEnabled: cloudBackupEnabled !== false,
    localBackupEnabled: localBackupEnabled !== false,
    retention: withinRetention(backupRetention) ?? 10,
  }
}

/**
 * Whole numbers from 1 to 100: 250 becomes 100, 0 becomes 1 and 7.9 becomes 7. What is no number
 * gives undefined, so that the caller keeps its own value.
 */
const withinRetention = (count: unknown): number | undefined =>
  typeof count === 'number' && Number.isFinite(count) ? Math.min(100, Math.max(1, Math.trunc(count))) : undefined

/** Whether copies leave this computer is the administrator's decision; how many stay is anybody's. */
export function changeOlderBackupSettings({ cloudBackupEnabled, retention, pin }: Fields) {
  const kept = withinRetention(retention)
  const switched = typeof cloudBackupEnabled === 'boolean'
  // A wrong PIN stops the whole change, including a retention sent along with the switch.
  const { ok, message } = switched ? verifyAdminPin(textOf(pin)) : { ok: true, message: '' }
  if (!ok) return { ok, message, ...olderBackupSettings() }
  // Writes just the values that were sent. A lower retention deletes nothing yet; the next new
  // copy does that.
  writeSystemState({ ...(switched && { cloudBackupEnabled }), ...(kept && { backupRetention: kept }) })
  return { ok, ...olderBackupSettings() }
}
