import {
  closeSync,
  copyFileSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  writeSync,
} from 'node:fs'
import { dirname } from 'node:path'
import { type Db, PdvDatabase } from '../connection'

const firstBytes = 'SQLite format 3\0'
/** What SQLite keeps beside a database that is open, or was when the power failed. */
export const sideFiles = ['-wal', '-shm'] as const

export function sqliteLooksValid(path: string): boolean {
  try {
    if (!path || statSync(path).size < 100) return false
    const head = Buffer.alloc(16)
    const file = openSync(path, 'r')
    try {
      return readSync(file, head, 0, 16, 0) === 16 && head.toString('latin1') === firstBytes
    } finally {
      closeSync(file)
    }
  } catch {
    return false
  }
}

/**
 * Copies a database together with what SQLite had not yet written into its main file. A full disk or a power cut leaves
 * whatever stood in the copy's place.
 */
export function copySqliteFamily(source: string, target: string): void {
  mkdirSync(dirname(target), { recursive: true })
  const incoming = `${target}.incoming`
  const log = !!statSync(`${source}-wal`, { throwIfNoEntry: false })?.size
  try {
    copyFileSync(source, incoming)
    if (log) copyFileSync(`${source}-wal`, `${incoming}-wal`)
    removeSideFiles(target)
    renameSync(incoming, target)
    if (log) renameSync(`${incoming}-wal`, `${target}-wal`)
  } finally {
    removeSqliteFamily(incoming)
  }
}

const blockSize = 4096

/** A disk that fails in one place still gives the rest: the copy has zeros there. */
export function copyBlocks(source: string, target: string): void {
  const from = openSync(source, 'r')
  const to = openSync(target, 'w')
  try {
    const { size } = fstatSync(from)
    for (let at = 0; at < size; at += blockSize) {
      const block = Buffer.alloc(Math.min(blockSize, size - at))
      try {
        readSync(from, block, 0, block.length, at)
      } catch (error) {
        if ((error as { code?: string }).code !== 'EIO') throw error
      }
      writeSync(to, block)
    }
  } finally {
    closeSync(from)
    closeSync(to)
  }
}

export function removeSideFiles(path: string): void {
  for (const side of sideFiles) rmSync(path + side, { force: true })
}

export function removeSqliteFamily(path: string): void {
  rmSync(path, { force: true })
  removeSideFiles(path)
}

/** Looks into a database that is not the open one, and leaves nothing beside it that was not there. */
export function readSqliteFile<T>(path: string, read: (db: PdvDatabase) => T): T {
  const created = sideFiles.filter(side => !existsSync(path + side))
  const db = new PdvDatabase(path, { readonly: true, fileMustExist: true, timeout: 3000 })
  try {
    return read(db)
  } finally {
    db.close()
    for (const side of created) rmSync(path + side, { force: true })
  }
}

/** A setting of a database that is not the open one; nothing when it cannot be read. */
export function sqliteReadSetting(db: Db, key: string): string {
  try {
    const row = db.prepare<[string], { value: unknown }>('SELECT value FROM settings WHERE key = ? LIMIT 1').get(key)
    return String(row?.value ?? '').trim()
  } catch {
    return ''
  }
}

/** Rows of a table; none when it cannot be counted. */
export function countRows(db: Db, table: string): number {
  try {
    return db.prepare<[], number>(`SELECT COUNT(*) FROM ${table}`).pluck().get() ?? 0
  } catch {
    return 0
  }
}

/** Rows that contradict a rule of their table can be read all the same; no copy is better for lacking them. */
const rowsOwnFault = /^(NULL value in|CHECK constraint failed in|non-unique entry in) /

/** What SQLite finds wrong with a file; "ok" when it can read it to its end. The whole check compares the indexes too. */
export function checkFile(db: PdvDatabase, check: 'quick_check' | 'integrity_check' = 'quick_check'): string {
  const found = db.prepare<[], string>(`PRAGMA ${check}`).pluck().all()
  return found.find(fault => !rowsOwnFault.test(fault)) ?? 'ok'
}

/** Whether SQLite can read a table of an attached database to its end, each row in its place. */
export const isTableSound = (db: Db, schema: string, table: string): boolean =>
  db
    .prepare<[], string>(`PRAGMA ${schema}.quick_check("${table.replaceAll('"', '""')}")`)
    .pluck()
    .all()
    .every(found => found === 'ok' || rowsOwnFault.test(found))

/** Fails unless the file is a database that SQLite can read to its end. */
export function validateSqliteFileIntegrity(path: string): true {
  if (!sqliteLooksValid(path)) throw new Error('O arquivo selecionado não é um banco SQLite válido.')
  const answer = readSqliteFile(path, db => checkFile(db))
  if (answer !== 'ok') throw new Error(`Falha de integridade: ${answer}`)
  return true
}

/** "20260304150607": year to second in UTC, as in the names of every copy that is kept. */
export const fileStamp = (moment = new Date()): string => moment.toISOString().replace(/\D/g, '').slice(0, 14)
