import { statfsSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now } from '../frame/clock'
import { Failure, failureCode, messageOf } from '../frame/failure'
import { programVersion } from '../frame/program-version'
import { appendRuntimeLog } from '../frame/runtime-log'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { activeTenantId, databasePathForTenant, sameTenant } from './companies/active-account'
import { type DatabaseChoice, resolvePersistentDatabasePath } from './companies/select'
import { type Db, PdvDatabase } from './connection'
import { lacksAnswered } from './files/answered'
import { keepCopyBeforeUpdate, MissingRoom } from './files/before-update'
import { forgetDamageNote, hasDamageNote, isDamage } from './files/damage'
import { dropForeignObjects } from './files/foreign-objects'
import { moveAside, noCopyFound, type RecoveryResult, recoverSqliteAfterIoFailure } from './files/recovery'
import { checkFile, fileStamp, hasTornLog, sqliteReadSetting } from './files/sqlite-file'
import { applyPendingDatabaseRestoreSync } from './files/staged-restore'
import { hasTableList, keepTableList, knownObjects } from './files/table-list'
import { wasMoved } from './files/torn-log'
import { steps } from './steps'
import { upgrade, upgradeLater } from './upgrade'

/** What the person should be told about the last openings, once there is a window. */
export const opening: { recovery: RecoveryResult | null; notice: string } = { recovery: null, notice: '' }

function tell(text: string): void {
  appendRuntimeLog(text)
  opening.notice = [opening.notice, text].filter(Boolean).join('\n\n')
}

/** Opens the active company's database and brings it to today's form. The only way to `state.db`. */
export function initDb(): void {
  if (!steps.length) throw new Error('The program has not said yet what its subsystems need in a database.')
  const path = databasePathForTenant(activeTenantId())
  try {
    const restored = applyPendingDatabaseRestoreSync(tell)
    if (restored) console.log('Restauração concluída antes de abrir o banco:', restored.sourceLabel)
    const choice = resolvePersistentDatabasePath({ justRestored: !!restored })
    try {
      openAndUpgrade(choice)
    } catch (error) {
      if (!fileIsAtFault(error) || diskIsFull(error, path)) throw error
      appendRuntimeLog(`Falha de I/O ao abrir o banco ativo; iniciando recuperação validada: ${messageOf(error)}`)
      recover(path)
      openAndUpgrade(choice)
    }
  } catch (error) {
    throw inWords(error, path)
  }
  upgradeLater(state.db)
}

/** The copy before an update reads the file without SQLite, and is the first to meet what the disk can't read. */
const fileIsAtFault = (error: unknown): boolean => isDamage(error) || /^(SQLITE_CANTOPEN|EIO$)/.test(failureCode(error))

/** Much of a damaged file can still be read, so its damage may show at any step. */
function openAndUpgrade(choice: DatabaseChoice): void {
  const { path, recoveredFrom } = choice
  const db = connectOwn(path)
  state.useDatabase(db, path)
  try {
    if (hasDamageNote(path)) checkWhole(db)
    const version = programVersion()
    // Before anything of this version touches the shop's data. What this version made itself needs no copy.
    const known = !!db.prepare('SELECT 1 FROM sqlite_master LIMIT 1').get()
    if (known && sqliteReadSetting(db, 'database_program_version') !== version)
      keepCopyBeforeUpdate(db, path, { version, company: activeTenantId(), home: state.desktop.folder('userData') })
    if (recoveredFrom) console.log('Banco recuperado automaticamente de:', recoveredFrom)
    const own = knownObjects(path)
    if (own.size) dropForeignObjects(db, own)
    upgrade(db, tell)
    recordChoice(choice)
    setSetting('database_program_version', version)
    forgetDamageNote(path)
    keepTableList(db, path)
  } catch (error) {
    state.useDatabase(null)
    db.close()
    throw error
  }
}

/** Somebody met a damaged place while the shop was open. It takes seconds, so nobody looks for one without a reason. */
function checkWhole(db: Db): void {
  const found = checkFile(db, 'integrity_check')
  if (found !== 'ok') throw new Failure('SQLITE_CORRUPT', found)
}

/** SQLite and the system speak English, and the person at the counter must know where the data are. */
function inWords(error: unknown, path: string): unknown {
  if (!/^(SQLITE_\w+|E[A-Z]+)$/.test(failureCode(error))) return error
  const reason = diskIsFull(error, path)
    ? `O disco deste computador está cheio. Libere ${error instanceof MissingRoom ? error.wanted : 'espaço'} e abra o QuorvoOnline novamente.`
    : failureCode(error).startsWith('SQLITE_BUSY')
      ? 'Outro programa está usando o banco de dados. Feche-o e abra o QuorvoOnline novamente.'
      : `O banco de dados não pôde ser aberto (${messageOf(error)}).`
  return new Error(`${reason} O banco continua em ${path}.`, { cause: error })
}

/** SQLite reports some of a full disk's failures as ordinary read and write errors. */
function diskIsFull(error: unknown, path: string): boolean {
  if (['SQLITE_FULL', 'ENOSPC'].includes(failureCode(error))) return true
  try {
    const { bavail, bsize } = statfsSync(dirname(path))
    return bavail * bsize < 1024 * 1024
  } catch {
    return false
  }
}

function connectOwn(path: string): Db {
  const company = activeTenantId()
  // After a power cut a file may be gone or empty. A company that has backups is no new one.
  if (company && !statSync(path, { throwIfNoEntry: false })?.size) recoverIfPossible(path)
  const db = connect(path)
  const owner = sqliteReadSetting(db, 'tenant_id')
  if (!company || !owner || sameTenant(owner, company)) return db
  db.close()
  replaceForeignDatabase(path)
  return connect(path)
}

function recover(targetPath: string): void {
  opening.recovery = recoverSqliteAfterIoFailure({
    targetPath,
    tenantId: activeTenantId(),
    userDataPath: state.desktop.folder('userData'),
    logger: text => appendRuntimeLog(`Recuperação SQLite: ${text}`),
  })
  const { quarantineDirectory } = opening.recovery
  if (quarantineDirectory) tell(`O banco com defeito está guardado em ${quarantineDirectory}.`)
}

/** Without a copy of the company's own data on this computer it starts empty and is filled from the cloud. */
function recoverIfPossible(path: string): void {
  try {
    recover(path)
  } catch (error) {
    if (failureCode(error) !== noCopyFound) throw error
    if (hasTableList(path))
      tell('Não há neste computador uma cópia dos dados desta empresa: o programa abriu sem eles.')
  }
}

/** Another company's file in this one's folder is kept, never used: its sales and PINs are not ours. */
function replaceForeignDatabase(path: string): void {
  const folder = join(state.desktop.folder('userData'), 'database-recovery', `other-company-${fileStamp()}`)
  moveAside(path, folder)
  recoverIfPossible(path)
  tell(`O banco encontrado pertence a outra empresa e não foi usado. Ele está guardado em ${folder}.`)
}

/** SQLite reads nothing until it is asked, so the first reads belong to the opening: they tell a damaged file. */
function connect(path: string): Db {
  // SQLite goes by its log up to the first page that isn't as it was written, and writes over all that stands behind it.
  const isTorn = hasTornLog(path)
  if (isTorn && (wasMoved(path) || lacksAnswered(path)))
    throw new Failure('SQLITE_CORRUPT', 'Há páginas danificadas no meio do registro (WAL).')
  const db = new PdvDatabase(path)
  try {
    db.pragma('journal_mode = WAL')
    db.pragma('synchronous = NORMAL')
    db.pragma('busy_timeout = 5000')
    db.pragma('temp_store = MEMORY')
    db.pragma('cache_size = -32768')
    // Nothing is mapped into memory: where the disk can't read a sector, a mapped file ends the program without a word,
    // and a read says so.
    db.pragma('mmap_size = 0')
    db.pragma('wal_autocheckpoint = 1000')
    db.pragma('foreign_keys = ON')
    db.prepare('SELECT COUNT(*) FROM sqlite_master').get()
    // Behind what is written next, the rest would look like finished work at the next opening.
    if (isTorn) db.pragma('wal_checkpoint(TRUNCATE)')
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

function recordChoice({ path, recoveredFrom, replacedEmptyDatabase }: DatabaseChoice): void {
  setSetting('database_stable_path', path)
  if (!recoveredFrom) return
  setSetting('database_recovered_from', recoveredFrom)
  setSetting('database_recovered_at', now())
  setSetting('database_replaced_empty', replacedEmptyDatabase ? '1' : '0')
}
