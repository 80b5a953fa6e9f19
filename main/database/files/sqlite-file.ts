import { closeSync, copyFileSync, mkdirSync, openSync, readSync, rmSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import { PdvDatabase } from '../connection'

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

/** Copies a database with its side files; none of the replaced one stays beside the copy. */
export function copySqliteFamily(source: string, target: string): void {
  mkdirSync(dirname(target), { recursive: true })
  removeSideFiles(target)
  copyFileSync(source, target)
  for (const side of sideFiles) {
    try {
      copyFileSync(source + side, target + side)
    } catch {
      // A database that was closed properly has none.
    }
  }
}

export function removeSideFiles(path: string): void {
  for (const side of sideFiles) rmSync(path + side, { force: true })
}

export function removeSqliteFamily(path: string): void {
  rmSync(path, { force: true })
  removeSideFiles(path)
}

/** Fails unless the file is a database that SQLite can read to its end. */
export function validateSqliteFileIntegrity(path: string): true {
  if (!sqliteLooksValid(path)) throw new Error('O arquivo selecionado não é um banco SQLite válido.')
  const db = new PdvDatabase(path, { readonly: true, fileMustExist: true })
  try {
    const answer = String(db.pragma('quick_check', { simple: true }) ?? 'ok')
    if (answer.trim().toLowerCase() !== 'ok') throw new Error(`Falha de integridade: ${answer}`)
    return true
  } finally {
    db.close()
  }
}

/** "20260304150607": year to second in UTC, as in the names of every copy that is kept. */
export const fileStamp = (moment = new Date()): string => moment.toISOString().replace(/\D/g, '').slice(0, 14)
