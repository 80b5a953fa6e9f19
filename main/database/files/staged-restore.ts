import { createHash, timingSafeEqual } from 'node:crypto'
import {
  closeSync,
  copyFileSync,
  existsSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  renameSync,
  rmSync,
} from 'node:fs'
import { dirname, join, resolve, sep } from 'node:path'
import { failureCode, messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import { activeTenantId, databasePathForTenant, sameTenant } from '../companies/active-account'
import { PdvDatabase } from '../connection'
import { dropForeignObjects } from './foreign-objects'
import { keepIdentity, readReplaced } from './own-identity'
import {
  copyWhatIsReadable,
  fileStamp,
  readSqliteFile,
  removeSideFiles,
  removeSqliteFamily,
  sqliteReadSetting,
  validateSqliteFileIntegrity,
} from './sqlite-file'
import { knownObjects } from './table-list'
import { passUsedNumbers } from './used-numbers'

export type PendingRestoreMarker = {
  staged: string
  sourceLabel: string
  sha256?: string
  createdAt: string
  /** This computer takes the place of the one whose copy it is. */
  replacesRegister?: true
}

export const pendingRestoreMarkerPath = (): string =>
  join(state.desktop.folder('userData'), 'pending-database-restore.json')

export const restoreStagingFolder = (): string => join(state.desktop.folder('userData'), 'restore-staging')

/**
 * Puts a restore that was prepared before the last exit in place, before any database is opened. One that cannot be
 * applied is set aside and `refused` is told why; the shop opens with the data that it had.
 */
export function applyPendingDatabaseRestoreSync(refused: (why: string) => void): PendingRestoreMarker | null {
  const marker = pendingRestoreMarkerPath()
  if (!existsSync(marker)) return null
  try {
    return apply(marker)
  } catch (error) {
    renameSync(marker, `${marker}.invalid-${Date.now()}`)
    // The shop needs the room, and the copy that was chosen is still where it was.
    if (/^(ENOSPC|EDQUOT|SQLITE_FULL)/.test(failureCode(error)))
      rmSync(restoreStagingFolder(), { recursive: true, force: true })
    refused(
      `Restauração pendente não aplicada: ${messageOf(forOperator('Restauração pendente', error))} O banco atual foi mantido e a restauração ficou isolada em ${dirname(marker)}.`,
    )
    return null
  }
}

/** Puts the copy that a marker names in place of the open company's database, or fails and changes nothing. */
function apply(marker: string): PendingRestoreMarker {
  const pending = readMarker(marker)
  const staged = resolve(String(pending.staged ?? ''))
  if (!staged.startsWith(resolve(restoreStagingFolder()) + sep) || !existsSync(staged))
    throw new Error('O arquivo preparado para restauração não foi encontrado.')
  validateSqliteFileIntegrity(staged)
  if (pending.sha256) {
    const wanted = Buffer.from(String(pending.sha256).toLowerCase())
    const found = Buffer.from(sha256OfFile(staged))
    if (wanted.length !== found.length || !timingSafeEqual(wanted, found))
      throw new Error('A cópia preparada para restauração foi alterada.')
  }
  // The marker names no company, and another one may have been opened since.
  const company = activeTenantId()
  const owner = readSqliteFile(staged, db => sqliteReadSetting(db, 'tenant_id'))
  if (!sameTenant(owner, company))
    throw new Error('Este backup não foi identificado como pertencente à empresa aberta. Nenhum dado foi alterado.')

  const target = databasePathForTenant(company)
  const backups = join(dirname(target), 'backups')
  for (const folder of [dirname(target), backups]) removeUnfinished(folder)
  const incoming = `${target}.incoming-${Date.now()}`
  try {
    const replaced = readReplaced(target)
    if (existsSync(target)) copyWhatIsReadable(target, join(backups, `quorvo-before-restore-${fileStamp()}.db`))
    copyFileSync(staged, incoming)
    validateSqliteFileIntegrity(incoming)
    // Before anything of this computer is written there: a trigger of the copy would run with it.
    withoutForeignObjects(incoming, target)
    passUsedNumbers(incoming, replaced.used)
    keepIdentity(incoming, replaced, pending.replacesRegister === true)
    removeSideFiles(incoming)
    // Both files are whole on the disk without what stands beside them: whatever ends here leaves one or the other.
    removeSideFiles(target)
    renameSync(incoming, target)
  } finally {
    removeSqliteFamily(incoming)
  }
  rmSync(marker, { force: true })
  removeSqliteFamily(staged)
  writeWhole(
    join(state.desktop.folder('userData'), 'last-restore-success.json'),
    JSON.stringify({ ...pending, restoredAt: new Date().toISOString() }, null, 2),
  )
  return pending
}

function withoutForeignObjects(incoming: string, target: string): void {
  const db = new PdvDatabase(incoming)
  try {
    dropForeignObjects(db, knownObjects(target))
  } finally {
    db.close()
  }
}

/** A start that was ended in the middle of copying left files as large as the shop. */
export function removeUnfinished(folder: string): void {
  if (!existsSync(folder)) return
  for (const name of readdirSync(folder)) if (name.includes('.db.incoming')) rmSync(join(folder, name), { force: true })
}

/** A large shop's database never lies in memory. */
function sha256OfFile(path: string): string {
  const hash = createHash('sha256')
  const piece = Buffer.alloc(1024 * 1024)
  const file = openSync(path, 'r')
  try {
    for (let read = readSync(file, piece); read > 0; read = readSync(file, piece)) hash.update(piece.subarray(0, read))
  } finally {
    closeSync(file)
  }
  return hash.digest('hex')
}

function readMarker(marker: string): PendingRestoreMarker {
  try {
    const record = JSON.parse(readFileSync(marker, 'utf8'))
    if (typeof record === 'object' && record !== null) return record
  } catch {
    // Told below.
  }
  throw new Error('A restauração pendente estava ilegível e foi isolada.')
}
