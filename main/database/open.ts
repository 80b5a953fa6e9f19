import { copyFileSync, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { activeTenantId, sameTenant } from './companies/active-account'
import { type DatabaseChoice, resolvePersistentDatabasePath, sqliteReadSetting } from './companies/select'
import { type Db, PdvDatabase } from './connection'
import { moveAside, type RecoveryResult, recoverableOpenError, recoverSqliteAfterIoFailure } from './files/recovery'
import { fileStamp } from './files/sqlite-file'
import { applyPendingDatabaseRestoreSync } from './files/staged-restore'
import { createSchema } from './schema/create'
import { seedDefaults } from './seed/seed'
import { openingSteps } from './steps'

/** What the person should be told about the last openings, once there is a window. */
export const opening: { recovery: RecoveryResult | null; notice: string } = { recovery: null, notice: '' }

/** Opens the active company's database and brings it to today's form. The only way to `state.db`. */
export function initDb(): void {
  const restored = applyPendingDatabaseRestoreSync()
  if (restored) console.log('Restauração concluída antes de abrir o banco:', restored.sourceLabel)

  const choice = resolvePersistentDatabasePath({ justRestored: !!restored })
  const db = openGuarded(choice.path)
  state.useDatabase(db, choice.path)
  try {
    // Before anything of this version touches the shop's data.
    if (db.prepare('SELECT 1 FROM sqlite_master LIMIT 1').get()) keepCopyBeforeUpdate(db, choice.path)
    if (choice.recoveredFrom) console.log('Banco recuperado automaticamente de:', choice.recoveredFrom)
    createSchema(db)
    seedDefaults(db)
    if (restored) setSetting('database_restored_at', now())
    recordChoice(choice)
    for (const step of openingSteps) step(db)
  } catch (error) {
    state.useDatabase(null)
    db.close()
    throw error
  }
}

function openGuarded(path: string): Db {
  const company = activeTenantId()
  let db: Db
  try {
    db = connect(path)
  } catch (error) {
    if (!recoverableOpenError(error)) throw error
    appendRuntimeLog(`Falha de I/O ao abrir o banco ativo; iniciando recuperação validada: ${messageOf(error)}`)
    opening.recovery = recover(path, company)
    db = connect(path)
  }
  const owner = sqliteReadSetting(db, 'tenant_id')
  if (!company || !owner || sameTenant(owner, company)) return db
  db.close()
  return replaceForeignDatabase(path, company)
}

const recover = (targetPath: string, tenantId: string): RecoveryResult =>
  recoverSqliteAfterIoFailure({
    targetPath,
    tenantId,
    userDataPath: state.desktop.folder('userData'),
    Database: PdvDatabase,
    logger: text => appendRuntimeLog(`Recuperação SQLite: ${text}`),
  })

/** Another company's file in this one's folder is kept, never used: its sales and PINs are not ours. */
function replaceForeignDatabase(path: string, company: string): Db {
  const folder = join(state.desktop.folder('userData'), 'database-recovery', `other-company-${fileStamp()}`)
  moveAside(path, folder)
  try {
    opening.recovery = recover(path, company)
  } catch {
    // No copy of this company's own data on this computer: it starts empty and is filled from the cloud.
  }
  opening.notice = `O banco encontrado pertence a outra empresa e não foi usado. Ele está guardado em ${folder}.`
  appendRuntimeLog(opening.notice)
  return connect(path)
}

/** SQLite reads nothing until it is asked, so the first reads belong to the opening: they tell a damaged file. */
function connect(path: string): Db {
  const db = new PdvDatabase(path)
  try {
    db.pragma('journal_mode = WAL')
    db.pragma('synchronous = NORMAL')
    db.pragma('busy_timeout = 5000')
    db.pragma('temp_store = MEMORY')
    db.pragma('cache_size = -32768')
    try {
      db.pragma('mmap_size = 268435456')
    } catch {
      // Mapped reading is only faster.
    }
    db.pragma('wal_autocheckpoint = 1000')
    db.pragma('foreign_keys = ON')
    db.prepare('SELECT COUNT(*) FROM sqlite_master').get()
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

/** One copy for each version of the program, taken before that version changes anything. */
function keepCopyBeforeUpdate(db: Db, path: string): void {
  const version = (state.desktop.version || '1.0.6').replace(/[^A-Za-z0-9._-]/g, '-')
  const folder = join(dirname(path), 'backups')
  const done = join(folder, `.pre-migration-${version}.done`)
  if (existsSync(done)) return
  mkdirSync(folder, { recursive: true })
  db.pragma('wal_checkpoint(TRUNCATE)')
  const copy = join(folder, `quorvo-before-update-v${version}-${fileStamp()}.db`)
  copyFileSync(path, copy)
  writeFileSync(done, new Date().toISOString())
  console.log('Backup obrigatório antes da atualização:', copy)
}

function recordChoice({ path, recoveredFrom, replacedEmptyDatabase }: DatabaseChoice): void {
  setSetting('database_stable_path', path)
  if (!recoveredFrom) return
  setSetting('database_recovered_from', recoveredFrom)
  setSetting('database_recovered_at', now())
  setSetting('database_replaced_empty', replacedEmptyDatabase ? '1' : '0')
}
