import { linkSync, mkdirSync, readdirSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { roomIn, roomToSell } from '../../frame/disk-room'
import { Failure } from '../../frame/failure'
import { tenantBackupKey } from '../companies/active-account'
import type { Db } from '../connection'
import { databaseFiles } from './backups'
import { copySqliteFamily, fileStamp, removeSqliteFamily } from './sqlite-file'
import { removeUnfinished } from './staged-restore'

/** The disk lacks this much for a copy of the shop's data. */
export class MissingRoom extends Failure {
  constructor(readonly wanted: string) {
    super('ENOSPC', `Faltam ${wanted} no disco para a cópia antes da atualização.`)
  }
}

type Update = { version: string; company: string; home: string }

/**
 * Before a new version touches a shop's data it is sure of a copy of them, one for each version. An update that was
 * interrupted has its own already.
 */
export function keepCopyBeforeUpdate(db: Db, path: string, { version, company, home }: Update): void {
  const folder = join(dirname(path), 'backups')
  mkdirSync(folder, { recursive: true })
  removeUnfinished(folder)
  const before = oldestFirst(readdirSync(folder).map(name => join(folder, name))).filter(file =>
    /^quorvo-before-update-v.*\.db$/.test(basename(file)),
  )
  const name = `quorvo-before-update-v${version.replace(/[^A-Za-z0-9._-]/g, '-')}-`
  if (before.some(file => basename(file).startsWith(name))) return
  const copy = join(folder, `${name}${fileStamp()}.db`)
  if (takeUpdatersCopy(path, join(home, 'backups', tenantBackupKey(company)), copy)) return
  try {
    db.pragma('wal_checkpoint(TRUNCATE)')
  } catch {
    // What stays in the log is copied with it.
  }
  makeRoom(folder, sizeOf(path) + sizeOf(`${path}-wal`), before)
  copySqliteFamily(path, copy)
  console.log('Backup obrigatório antes da atualização:', copy)
}

const sizeOf = (path: string): number => statSync(path, { throwIfNoEntry: false })?.size ?? 0
const changedAt = (path: string): number => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0
const oldestFirst = (files: string[]) => files.sort((one, other) => changedAt(one) - changedAt(other))

const lastMinutes = 5 * 60_000

/** The version before has copied the shop's data and closed: a second copy of the same would only fill the disk. */
function takeUpdatersCopy(path: string, folder: string, copy: string): boolean {
  const made = oldestFirst(databaseFiles(folder)).findLast(file => basename(file).startsWith('quorvo-pre_update-'))
  // Opening the shop's file has put a new log beside it, with nothing in it.
  const lastWritten = Math.max(changedAt(path), sizeOf(`${path}-wal`) && changedAt(`${path}-wal`))
  if (!made || Math.abs(lastWritten - changedAt(made)) > lastMinutes) return false
  try {
    linkSync(made, copy)
    return true
  } catch {
    // Not every disk knows two names for one file.
    return false
  }
}

/** Copies before earlier updates make way, the oldest first; the newest one stays. */
function makeRoom(folder: string, bytes: number, copies: readonly string[]): void {
  for (const copy of copies.slice(0, -1)) {
    if (roomIn(folder) >= bytes + roomToSell) return
    removeSqliteFamily(copy)
  }
  const room = roomIn(folder)
  if (room >= bytes) return
  const missing = Math.ceil((bytes + roomToSell - room) / 1_048_576)
  throw new MissingRoom(`${missing.toLocaleString('pt-BR')} MB`)
}
