import { createHash } from 'node:crypto'
import { createReadStream, statSync } from 'node:fs'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { PdvDatabase } from '../database/connection'
import { checkFile, readSqliteFile, sqliteLooksValid } from '../database/files/sqlite-file'
import { assertRoom } from '../frame/disk-room'

const sizeOf = (path: string): number => statSync(path, { throwIfNoEntry: false })?.size ?? 0

/** A page of garbage is copied like any other. Ten days later no copy would be left that can be put back. */
function assertReadable(copy: string): void {
  const found = readSqliteFile(copy, db => checkFile(db))
  if (found !== 'ok') throw Object.assign(new Error(found), { code: 'SQLITE_CORRUPT' })
}

/**
 * Copies a database as it is at this moment, and answers with the copy's SHA-256. It has a connection of its own, so that
 * it can work beside the till: the last step waits until the disk has everything.
 */
export async function copyDatabase({ source, target }: { source: string; target: string }): Promise<string> {
  assertRoom(dirname(target), sizeOf(source) + sizeOf(`${source}-wal`))
  const db = new PdvDatabase(source, { readonly: true, fileMustExist: true })
  try {
    // One reading from the first page to the last: otherwise the copy would begin anew with every sale.
    db.exec('BEGIN; SELECT COUNT(*) FROM sqlite_schema')
    await db.backup(target, { progress: () => 128 })
  } finally {
    db.close()
  }
  if (!sqliteLooksValid(target)) throw new Error('O conteúdo restaurado não é um banco SQLite válido.')
  assertReadable(target)
  const sha256 = createHash('sha256')
  await pipeline(createReadStream(target), sha256)
  return sha256.digest('hex')
}
