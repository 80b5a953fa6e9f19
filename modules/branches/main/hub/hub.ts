import { existsSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { PdvDatabase } from '../../../../main/database/connection'
import { isDamage } from '../../../../main/database/files/damage'
import {
  checkFile,
  copySqliteFamily,
  fileStamp,
  readSqliteFile,
  removeSideFiles,
  sideFiles,
} from '../../../../main/database/files/sqlite-file'
import { createTable } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { Failure, messageOf } from '../../../../main/frame/failure'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { state } from '../../../../main/frame/state'
import { replaceWhole } from '../../../../main/frame/whole-file'
import { searchedText } from './searched'
import { links, transfers } from './tables'

const userData = () => state.desktop.folder('userData')
const copies = () => join(userData(), 'backups', 'branches')

let opened: { path: string; db: PdvDatabase } | null = null

/** What the companies of this computer share: who knows whom, and which goods are on their way. Opened when first needed. */
export function hub(): PdvDatabase {
  const path = join(userData(), 'branches-514.sqlite')
  if (opened?.path !== path) {
    closeHub()
    opened = { path, db: openOrReplace(path) }
  }
  return opened!.db
}

/** A hub that can't be read is kept aside, and the newest copy of it takes its place. */
function openOrReplace(path: string): PdvDatabase {
  try {
    return open(path)
  } catch (error) {
    if (!isDamage(error)) throw error
    const aside = `${path}.damaged-${fileStamp()}`
    for (const side of ['', ...sideFiles]) if (existsSync(path + side)) renameSync(path + side, aside + side)
    const copy = newestReadable()
    if (copy) copySqliteFamily(copy, path)
    const instead = copy ? `a cópia ${copy} tomou o seu lugar` : 'não havia cópia, e ele começa vazio'
    appendRuntimeLog(`Histórico de filiais ilegível (${messageOf(error)}), guardado em ${aside}; ${instead}.`)
    return open(path)
  }
}

function open(path: string): PdvDatabase {
  mkdirSync(dirname(path), { recursive: true })
  // To SQLite a file that lost its content is a new one.
  if (statSync(path, { throwIfNoEntry: false })?.size === 0) throw new Failure('SQLITE_CORRUPT', 'arquivo vazio')
  const db = new PdvDatabase(path, { timeout: 4000 })
  try {
    db.pragma('journal_mode = WAL')
    db.pragma('synchronous = FULL')
    const fault = checkFile(db)
    if (fault !== 'ok') throw new Failure('SQLITE_CORRUPT', fault)
    for (const table of [links, transfers]) createTable(db, table)
    makeSearchable(db)
    for (const index of transfers.indexes) db.exec(index)
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

/** Older files look for goods in the whole record, names of its fields included. */
function makeSearchable(db: PdvDatabase): void {
  const columns = db.pragma('table_info(transfers)') as { name: string }[]
  if (columns.some(({ name }) => name === 'searched')) return
  db.exec(`ALTER TABLE transfers ADD COLUMN searched ${transfers.columns.searched}`)
  db.function('branch_searched', { deterministic: true }, searchedText)
  db.exec('UPDATE transfers SET searched = branch_searched(id, note, lines)')
}

function newestReadable(): string | undefined {
  if (!existsSync(copies())) return undefined
  const names = readdirSync(copies()).filter(name => /^branches-[\d-]+\.sqlite$/.test(name))
  return names
    .sort()
    .reverse()
    .map(name => join(copies(), name))
    .find(path => {
      try {
        return readSqliteFile(path, checkFile) === 'ok'
      } catch {
        return false
      }
    })
}

const pauseMs = 1000
let waiting: NodeJS.Timeout | null = null
let copying = false

/** Somebody wrote into the hub: a copy of it follows, once for everything that happens in the same second. */
export function copyHubSoon(): void {
  if (waiting || copying) return
  waiting = setTimeout(() => {
    waiting = null
    void copyHub()
  }, pauseMs)
  waiting.unref()
}

const copyOfToday = (): string => join(copies(), `branches-${new Date().toISOString().slice(0, 10)}.sqlite`)

async function copyHub(): Promise<void> {
  copying = true
  try {
    mkdirSync(copies(), { recursive: true })
    const target = copyOfToday()
    await replaceWhole(target, unfinished => hub().backup(unfinished))
    removeSideFiles(target)
  } catch (error) {
    appendRuntimeLog(`Backup do histórico de filiais pendente: ${messageOf(error)}`)
  } finally {
    copying = false
  }
}

/** At the end of the program. A copy that is still due is made on the way out. */
export function closeHub(): void {
  const isDue = waiting !== null || copying
  if (waiting) clearTimeout(waiting)
  waiting = null
  if (!opened) return
  const { db, path } = opened
  opened = null
  db.pragma('wal_checkpoint(TRUNCATE)')
  db.close()
  if (isDue) copySqliteFamily(path, copyOfToday())
}

/** One row of the hub, by its id. */
export const hubRow = <Row>(table: 'links' | 'transfers', id: unknown): Row | undefined =>
  statement<Row>(hub(), `SELECT * FROM ${table} WHERE id = ?`).get(String(id ?? ''))
