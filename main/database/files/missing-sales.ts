import { statSync } from 'node:fs'
import type { Db } from '../connection'
import type { Copy } from './backups'
import type { Gap } from './rebuild'
import { readSqliteFile } from './sqlite-file'

/** Sales that a repaired or restored database lacks: made between two moments, and how many at most where that is known. */
export type MissingSales = { from: string; to: string; count: number | null }

/** What stood in the places that nobody can read any more. A number that was never given or was deleted counts too. */
export function missingInGaps(path: string, gaps: readonly Gap[], lastWritten: number): MissingSales | null {
  const lost = gaps.filter(gap => gap.table === 'sales')
  if (!lost.length) return null
  return readSqliteFile(path, db => {
    const last = Number(db.prepare("SELECT seq FROM sqlite_sequence WHERE name = 'sales'").pluck().get() ?? 0)
    const kept = db.prepare<[number, number], number>('SELECT count(*) FROM sales WHERE id > ? AND id < ?').pluck()
    const missing = lost
      .map(({ after, before }) => {
        const end = before ?? last + 1
        return { after, before, count: end - after - 1 - kept.get(after, end)! }
      })
      .filter(({ count }) => count > 0)
    if (!missing.length) return null
    const soldAt = (condition: string, id: number) =>
      db.prepare<[number], string>(`SELECT created_at FROM sales WHERE ${condition} LIMIT 1`).pluck().get(id)
    const { before } = missing.at(-1)!
    return {
      from: soldAt('id <= ? ORDER BY id DESC', missing[0]!.after) ?? '',
      to: (before && soldAt('id >= ? ORDER BY id', before)) || new Date(lastWritten).toISOString(),
      count: missing.reduce((sum, gap) => sum + gap.count, 0),
    }
  })
}

/** What was sold after a backup was made, until the damaged database was last written. */
export function missingSince(backup: Copy, damaged: string): MissingSales | null {
  const to = Math.max(
    ...[damaged, `${damaged}-wal`].map(file => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0),
  )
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
