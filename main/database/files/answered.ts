import { linkSync, truncateSync } from 'node:fs'
import { failureCode } from '../../frame/failure'
import { isDamage } from './damage'
import { copyAsItStands, copyBlocks, readSqliteFile, removeSqliteFamily } from './sqlite-file'
import { joinLog } from './torn-log'

/** How many times somebody was told only once it was on the disk. */
const answeredIn = (path: string): number =>
  readSqliteFile(path, db => Number(db.pragma('user_version', { simple: true })))

/** Where the page with that count is lost, the newest sale tells. */
function newestSaleIn(path: string): number {
  const newest = "SELECT id FROM audit_logs WHERE action = 'sale.created' ORDER BY id DESC LIMIT 1"
  try {
    return readSqliteFile(path, db => db.prepare<[], number>(newest).pluck().get()) ?? 0
  } catch (error) {
    // In a new shop the tables themselves may stand in the log alone, and lack a page.
    if (isDamage(error) || failureCode(error) === 'SQLITE_ERROR') return 0
    throw error
  }
}

/**
 * The shop with all that its log holds, but for the last work: nothing else is begun before somebody's sale is on the disk, so
 * only what is followed by more can have been answered.
 */
function joinBeside(database: string, joined: string): void {
  const log = `${joined}-wal`
  // Under a second name, to be read alone: a copy may find no room, and would keep the shop waiting.
  if (isLinked(database, joined)) copyBlocks(`${database}-wal`, log)
  else copyAsItStands(database, joined)
  truncateSync(log, joinLog(log).start)
}

function isLinked(database: string, joined: string): boolean {
  try {
    linkSync(database, joined)
    return true
  } catch {
    // Not every disk knows two names for one file.
    return false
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
    return answeredIn(joined) > answeredIn(database) || newestSaleIn(joined) > newestSaleIn(database)
  } catch (error) {
    if (isDamage(error)) return true
    throw error
  } finally {
    removeSqliteFamily(joined)
  }
}
