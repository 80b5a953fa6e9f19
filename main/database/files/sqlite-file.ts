import {
  closeSync,
  existsSync,
  fstatSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { dirname } from 'node:path'
import { type Db, PdvDatabase } from '../connection'
import { isLogTorn, joinLog, wasMoved } from './torn-log'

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
    copyWhole(source, incoming)
    if (log) copyWhole(`${source}-wal`, `${incoming}-wal`)
    removeSideFiles(target)
    renameSync(incoming, target)
    if (log) renameSync(`${incoming}-wal`, `${target}-wal`)
  } finally {
    removeSqliteFamily(incoming)
  }
}

/**
 * Copies a file or fails. The system's own copying is no way to do it: where the disk can't read a sector, Node goes on with
 * the file's beginning and calls it a success.
 */
const copyWhole = (source: string, target: string): void =>
  copyInPieces(source, target, 1024 * 1024, (file, piece, at) => readSync(file, piece, 0, piece.length, at))

/** A disk that fails in one place still gives the rest: the copy has zeros there. */
export const copyBlocks = (source: string, target: string): void =>
  copyInPieces(source, target, 4096, (file, piece, at) => {
    try {
      return readSync(file, piece, 0, piece.length, at)
    } catch (error) {
      if ((error as { code?: string }).code !== 'EIO') throw error
      return piece.length
    }
  })

/** The same of a database with what stands beside it: whole where the disk gives all of it, and else what it gives. */
export function copyAsItStands(source: string, target: string): void {
  try {
    copySqliteFamily(source, target)
  } catch (error) {
    if ((error as { code?: string }).code !== 'EIO') throw error
    for (const side of ['', '-wal']) if (existsSync(source + side)) copyBlocks(source + side, target + side)
  }
}

/** With all that its log holds, behind a bad place too. */
export function copyWhatIsReadable(source: string, target: string): void {
  copyAsItStands(source, target)
  if (!hasTornLog(target)) return
  const isOnDisk = wasMoved(target)
  const last = joinLog(`${target}-wal`)
  // The power failed while it was being written. Half a sale would pass for one when it is confirmed again.
  if (!last.isWhole && !isOnDisk) truncateSync(`${target}-wal`, last.start)
}

/** Whether work that was finished stands where SQLite would not find it. */
export const hasTornLog = (database: string): boolean =>
  existsSync(`${database}-wal`) && isReadable(`${database}-wal`) && isLogTorn(`${database}-wal`)

/** Whether the disk gives all of a file. One that isn't there lacks nothing. */
export function isReadable(path: string): boolean {
  if (!existsSync(path)) return true
  const file = openSync(path, 'r')
  try {
    const piece = Buffer.alloc(1024 * 1024)
    for (let at = 0, length = 1; length; at += length) length = readSync(file, piece, 0, piece.length, at)
    return true
  } catch (error) {
    if ((error as { code?: string }).code !== 'EIO') throw error
    return false
  } finally {
    closeSync(file)
  }
}

/** `read` says how much it has read: a disk gives what stands before a place that it can't read, and fails there. */
type Read = (file: number, piece: Buffer, at: number) => number

function copyInPieces(source: string, target: string, size: number, read: Read): void {
  const from = openSync(source, 'r')
  try {
    const to = openSync(target, 'w')
    try {
      const end = fstatSync(from).size
      for (let at = 0, length = 1; at < end && length; at += length) {
        // Never beyond its own page: one that could be read in part takes nothing of the next one along.
        const piece = Buffer.alloc(Math.min(size - (at % size), end - at))
        length = read(from, piece, at)
        writeFileSync(to, piece.subarray(0, length))
      }
      // Whoever asked for the copy goes on to change or delete what it was made of.
      fsyncSync(to)
    } finally {
      closeSync(to)
    }
  } finally {
    closeSync(from)
  }
}

/** What takes another file's place, or is promised to, must survive the next power cut. */
export function flush(path: string): void {
  const file = openSync(path, 'r+')
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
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
