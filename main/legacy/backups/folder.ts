import { mkdirSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { textOf } from '../../../common/fields'
import { readActiveAccount } from '../../database/companies/active-account'
import { state } from '../../frame/state'

export type OlderBackup = { id: string; name: string; size: number; createdAt: string; path: string }

/** The older copies of the active company lie beside today's, under the name of its data folder. */
export function olderBackupFolder(): string {
  const key = textOf(readActiveAccount()?.folderKey).toLowerCase()
  const folder = join(state.desktop.folder('userData'), 'backups', /^[0-9a-f]{20}$/.test(key) ? key : 'legacy')
  mkdirSync(folder, { recursive: true })
  return folder
}

/** The newest first. */
export function listOlderBackups(): OlderBackup[] {
  const folder = olderBackupFolder()
  return readdirSync(folder)
    .filter(name => /\.(db|sqlite|sqlite3|bak)$/i.test(name))
    .flatMap(name => {
      const path = join(folder, name)
      const file = statSync(path, { throwIfNoEntry: false })
      return file?.isFile() ? [{ name, path, size: file.size, changed: file.mtime }] : []
    })
    .sort((one, other) => other.changed.getTime() - one.changed.getTime())
    .map(({ changed, ...backup }) => ({ id: backup.name, ...backup, createdAt: changed.toISOString() }))
}

/** A name from outside as one of a file; what leads elsewhere is in no list. */
export const plainFileName = (name: unknown): string =>
  (textOf(name).split(/[\\/]/).at(-1) ?? '').replace(/[^\w.-]/g, '_')
