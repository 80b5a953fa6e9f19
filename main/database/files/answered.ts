import { failureCode } from '../../frame/failure'
import type { Db } from '../connection'
import { isDamage } from './damage'
import { copyWhatIsReadable, readSqliteFile, removeSqliteFamily } from './sqlite-file'

/** The newest of what is on the disk before somebody hears that it is done: sales, and what else was done with money. */
const newestAnswered = (db: Db): string =>
  db
    .prepare<[], string>(
      `SELECT json_array((SELECT max(id) FROM sales), (SELECT max(id) FROM audit_logs
         WHERE substr(action, 1, instr(action, '.') - 1)
           IN ('cash', 'credit', 'fashion', 'finance', 'return', 'sale', 'table', 'technical', 'tef')))`,
    )
    .pluck()
    .get()!

/**
 * Whether SQLite, which takes a torn log to end at its first damaged page, would lose what somebody was answered. If not, the
 * power failed while the last pages were on their way, and what SQLite takes is whole: with the rest joined to it, rows
 * would be missing that had only moved to a lost page.
 */
export function lacksAnswered(database: string): boolean {
  const joined = `${database}.incoming-joined`
  try {
    removeSqliteFamily(joined)
    copyWhatIsReadable(database, joined)
    return readSqliteFile(database, newestAnswered) !== readSqliteFile(joined, newestAnswered)
  } catch (error) {
    // In a new shop the tables themselves may stand in the log alone.
    if (isDamage(error) || failureCode(error) === 'SQLITE_ERROR') return true
    throw error
  } finally {
    removeSqliteFamily(joined)
  }
}
