import { rmSync } from 'node:fs'
import { isSet, textOf } from '../../common/fields'
import { authorizeOwnerAdminPin } from '../access/authorize'
import { removeSideFiles } from '../database/files/sqlite-file'
import { audit } from '../frame/audit'
import { localBackupRows } from './local-backup'

/** One copy may be named without a list around it. */
export const chosenIds = (ids: unknown): string[] => [ids ?? []].flat().map(textOf).filter(Boolean)

/** Deletes copies of this computer. Only what its folder lists can be named. */
export function deleteLocalBackups(request: { ids?: unknown; all?: unknown; pin?: unknown }) {
  const approver = authorizeOwnerAdminPin(request.pin, 'excluir backups locais')
  const all = isSet(request.all)
  const ids = new Set(chosenIds(request.ids))
  let deleted = 0
  let bytesFreed = 0
  const failures: unknown[] = []
  for (const { id, filePath, sizeBytes } of localBackupRows()) {
    if (!all && !ids.has(id)) continue
    try {
      rmSync(filePath)
      removeSideFiles(filePath)
      deleted += 1
      bytesFreed += sizeBytes
    } catch (error) {
      failures.push(error)
    }
  }
  audit(approver.id, 'backup.local_deleted', { all, deleted, bytesFreed })
  // Told only now: the others are gone.
  if (failures.length) throw failures[0]
  return { ok: true as const, deleted, bytesFreed, local: localBackupRows() }
}
