import { statSync } from 'node:fs'
import type { Db } from '../connection'
import { sales } from '../schema/sales'
import { tables } from '../schema/tables'
import type { Copy } from './backups'
import type { Gap, Rebuilt } from './rebuild'
import { readSqliteFile } from './sqlite-file'

/** What a repaired or restored database lacks, for the people who have to look after it. */
export type Losses = {
  /** What was sold and is not in the database any more; null when nothing is known to be missing. */
  missingSales: MissingSales | null
  /** Other tables of which not every row could be read, and from when the copy is that stood in. */
  incomplete: { tables: string[]; filledFrom: string | null } | null
}

/** Among the tables that could not be read whole: whatever was written shortly before. */
export const lastChanges = 'log'

/** Sales made between two moments, and how many at most where that is known. */
export type MissingSales = { from: string; to: string; count: number | null }

const givesNumbers: ReadonlySet<string> = new Set(
  tables.filter(({ columns }) => columns.id?.includes('AUTOINCREMENT')).map(({ name }) => name),
)

/** What stood in the places that nobody can read any more. */
export function lossesInGaps(path: string, { gaps, filledFrom, lacksLog }: Rebuilt, lastWritten: number): Losses {
  if (!gaps.length && !lacksLog) return { missingSales: null, incomplete: null }
  return readSqliteFile(path, db => {
    const lastId = db.prepare<[string], number>('SELECT seq FROM sqlite_sequence WHERE name = ?').pluck()
    // A table that never gave a number out lost no row. One that gives out none may have lost some.
    const endOf = ({ table, before }: Gap) =>
      before ?? (givesNumbers.has(table) ? (lastId.get(table) ?? 0) + 1 : Number.POSITIVE_INFINITY)
    const lost = gaps.map(gap => ({ ...gap, before: endOf(gap) })).filter(({ after, before }) => before - after > 1)
    const torn = tables
      .map(({ name }) => name)
      .filter(name => name !== sales.name && lost.some(({ table }) => table === name))
    const incomplete = lacksLog ? [lastChanges, ...torn] : torn
    return {
      missingSales: missingBetween(
        db,
        lost.filter(({ table }) => table === sales.name),
        lastWritten,
      ),
      incomplete: incomplete.length
        ? { tables: incomplete, filledFrom: filledFrom ? new Date(filledFrom.mtimeMs).toISOString() : null }
        : null,
    }
  })
}

/** Sales that no backup had either. A number that was never given or was deleted counts too. */
function missingBetween(db: Db, gaps: { after: number; before: number }[], lastWritten: number): MissingSales | null {
  const newest = db.prepare<[number], number>('SELECT max(id) FROM sales WHERE id < ?').pluck()
  const soldAt = db.prepare<[number], string>('SELECT created_at FROM sales WHERE id = ?').pluck()
  const missing = gaps
    .map(({ after, before }) => {
      // A backup holds what is older, so it fills a gap from its beginning.
      const known = newest.get(before) ?? 0
      return { known, before, count: before - Math.max(after, known) - 1 }
    })
    .filter(({ count }) => count > 0)
  if (!missing.length) return null
  return {
    from: soldAt.get(missing[0]!.known) ?? '',
    to: soldAt.get(missing.at(-1)!.before) ?? new Date(lastWritten).toISOString(),
    count: missing.reduce((sum, { count }) => sum + count, 0),
  }
}

/** What was sold after a backup was made, until the damaged database was last written. */
export function missingSince(backup: Copy, damaged: string): MissingSales | null {
  const files = [damaged, `${damaged}-wal`].map(file => statSync(file, { throwIfNoEntry: false }))
  // Of a file that is gone nobody knows when it was last written.
  const to = files[0] ? Math.max(...files.map(file => file?.mtimeMs ?? 0)) : Date.now()
  const had = salesIn(damaged)
  const count = had === null ? null : Math.max(0, had - (salesIn(backup.filePath) ?? 0))
  if (to <= backup.mtimeMs || count === 0) return null
  return { from: new Date(backup.mtimeMs).toISOString(), to: new Date(to).toISOString(), count }
}

function salesIn(path: string): number | null {
  const count = (db: Db) => db.prepare<[], number>('SELECT count(*) FROM sales NOT INDEXED').pluck().get() ?? 0
  try {
    return readSqliteFile(path, count)
  } catch {
    return null
  }
}
