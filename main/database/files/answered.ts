import { linkSync } from 'node:fs'
import { failureCode } from '../../frame/failure'
import type { Db } from '../connection'
import { isDamage } from './damage'
import { copyBlocks, copyWhatIsReadable, readSqliteFile, removeSqliteFamily } from './sqlite-file'
import { joinLog } from './torn-log'

/** The newest of what is on the disk before somebody hears that it is done: sales, and what else was done with money. */
const newestAnswered = (db: Db): number[] =>
  db
    .prepare<[], number[]>(
      `SELECT (SELECT ifnull(max(id), 0) FROM sales), (SELECT ifnull(max(id), 0) FROM audit_logs
         WHERE substr(action, 1, instr(action, '.') - 1)
           IN ('cash', 'credit', 'fashion', 'finance', 'return', 'sale', 'table', 'technical', 'tef'))`,
    )
    .raw()
    .get()!

/** The shop's file under a second name, to be read alone: a copy may find no room, and would keep the shop waiting. */
function joinBeside(database: string, joined: string): void {
  try {
    linkSync(database, joined)
  } catch {
    // Not every disk knows two names for one file.
    copyWhatIsReadable(database, joined)
    return
  }
  copyBlocks(`${database}-wal`, `${joined}-wal`)
  joinLog(`${joined}-wal`)
}

function newestIn(path: string): number[] {
  try {
    return readSqliteFile(path, newestAnswered)
  } catch (error) {
    // In a new shop the tables themselves may stand in the log alone.
    if (failureCode(error) === 'SQLITE_ERROR') return [0, 0]
    throw error
  }
}

/** While a new shop or an update makes its tables, their list moves too: without a page of it the rest is no database. */
function listsTables(path: string): boolean {
  try {
    readSqliteFile(path, db => db.prepare('SELECT count(*) FROM sqlite_master').get())
    return true
  } catch (error) {
    if (isDamage(error)) return false
    throw error
  }
}

/**
 * Whether SQLite, which takes a torn log to end at its first damaged page, would lose what somebody was answered. If not, the
 * power failed while the last pages were on their way, and what SQLite takes is whole: with the rest joined to it, rows
 * would be missing that had only moved to a lost page.
 */
export function lacksAnswered(database: string): boolean {
  const joined = `${database}.incoming-joined`
  try {
    removeSqliteFamily(joined)
    joinBeside(database, joined)
    const taken = newestIn(database)
    // A clean-up takes the newest away, and is no loss.
    return listsTables(joined) && newestIn(joined).some((newest, at) => newest > taken[at]!)
  } catch (error) {
    if (isDamage(error)) return true
    throw error
  } finally {
    removeSqliteFamily(joined)
  }
}
