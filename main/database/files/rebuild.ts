import { failureCode } from '../../frame/failure'
import { type Db, PdvDatabase } from '../connection'
import { steps } from '../steps'
import type { Copy } from './backups'
import { isDamage } from './damage'

/** A place in a table where nothing can be read: between these two row numbers, or from the first to the table's end. */
export type Gap = { table: string; after: number; before: number | null }

export type Rebuilt = { gaps: Gap[]; filledFrom?: Copy | undefined }

const quoted = (name: string): string => `"${name.replaceAll('"', '""')}"`

/**
 * Writes what can still be read of a damaged database into a new file, table by table. What a damaged page held is taken
 * from a backup where there is one. All that follows from the rows is left to the next opening: indexes, triggers and
 * the tables that its steps fill. `damaged` is a copy: SQLite may write to what it opens.
 */
export function rebuildFromRows(damaged: string, fresh: string, findBackup: () => Copy | undefined): Rebuilt {
  const to = new PdvDatabase(fresh)
  try {
    // Of a file that was cut off, SQLite opens only with this what is left.
    to.unsafeMode().pragma('writable_schema = ON')
    to.pragma('journal_mode = MEMORY')
    to.pragma('synchronous = OFF')
    to.pragma('foreign_keys = OFF')
    to.prepare('ATTACH ? AS damaged').run(damaged)
    const tables = to
      .prepare<[], { name: string; sql: string }>(
        "SELECT name, sql FROM damaged.sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\'",
      )
      .all()
      .filter(({ name }) => !steps.some(({ fills }) => fills === name))
    for (const { sql } of tables) to.exec(sql)
    const gaps = tables.flatMap(({ name }) => copyTable(to, damaged, name))
    if (!to.prepare('SELECT total_changes()').pluck().get()) throw new Error('Nenhuma linha pode ser lida.')
    continueNumbers(to)
    to.exec('DETACH damaged')

    const filledFrom = gaps.length ? findBackup() : undefined
    if (filledFrom) fillFrom(to, filledFrom.filePath, gaps)
    const fillAgain = to.prepare('DELETE FROM settings WHERE key = ?')
    for (const { name, fills } of steps) if (fills) fillAgain.run(name)
    to.pragma('writable_schema = OFF')
    return { gaps, filledFrom }
  } finally {
    to.close()
  }
}

/** Row numbers stay as they are: other tables, and other computers, know a row by its number. */
const columnsOf = (db: Db, schema: string, table: string): string[] => [
  'rowid',
  ...db
    .prepare<[string, string], string>('SELECT name FROM pragma_table_info(?, ?)')
    .pluck()
    .all(table, schema)
    .map(quoted),
]

function copyTable(to: Db, damaged: string, table: string): Gap[] {
  const columns = columnsOf(to, 'main', table).join(', ')
  try {
    // Without the order SQLite would copy the old indexes instead of making new ones.
    to.exec(
      `INSERT INTO main.${quoted(table)} (${columns})
       SELECT ${columns} FROM damaged.${quoted(table)} NOT INDEXED ORDER BY rowid`,
    )
    return []
  } catch (error) {
    if (!isDamage(error) && !isRefusal(error)) throw error
    return copyAround(to, damaged, table)
  }
}

/** Row by row, past each place that cannot be read and each row that the table does not take. */
function copyAround(to: Db, damaged: string, table: string): Gap[] {
  const columns = columnsOf(to, 'main', table)
  const from = new PdvDatabase(damaged, { readonly: true })
  try {
    from.unsafeMode().pragma('writable_schema = ON')
    const rows = from
      .prepare<[number], unknown[]>(
        `SELECT ${columns.join(', ')} FROM ${quoted(table)} NOT INDEXED WHERE rowid > ? ORDER BY rowid`,
      )
      .raw()
      .safeIntegers()
    const insert = to.prepare(
      `INSERT OR IGNORE INTO main.${quoted(table)} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    )
    const gaps: Gap[] = []
    let last = 0
    const copyOn = to.transaction(() => {
      try {
        for (const row of rows.iterate(last)) {
          const number = Number(row[0])
          if (!insert.run(row).changes) gaps.push({ table, after: number - 1, before: number + 1 })
          // A damaged page may give its rows in any order.
          last = Math.max(last, number)
        }
        return true
      } catch (error) {
        if (!isDamage(error)) throw error
        return false
      }
    })
    while (!copyOn()) {
      const before = nextReadable(from, table, last + 1)
      gaps.push({ table, after: last, before })
      if (before === null) break
      last = before - 1
    }
    return gaps
  } finally {
    from.close()
  }
}

/** The first row behind a damaged place: far enough ahead something can be read again, and the edge lies between. */
function nextReadable(from: Db, table: string, lost: number): number | null {
  const seek = from
    .prepare<[number], number>(`SELECT rowid FROM ${quoted(table)} NOT INDEXED WHERE rowid > ? ORDER BY rowid LIMIT 1`)
    .pluck()
  const find = (after: number): number | null | undefined => {
    try {
      const found = seek.get(after) ?? null
      return found === null || found > after ? found : undefined
    } catch (error) {
      if (!isDamage(error)) throw error
      return undefined
    }
  }
  let low = lost
  let found = find(low)
  if (found !== undefined) return found
  let high = lost
  for (let step = 1; found === undefined; step *= 2) {
    low = high
    high = lost + step
    if (high > Number.MAX_SAFE_INTEGER) return null
    found = find(high)
  }
  while (high - low > 1) {
    const middle = low + Math.floor((high - low) / 2)
    const there = find(middle)
    if (there === undefined) low = middle
    else {
      high = middle
      found = there
    }
  }
  return found
}

/** New rows go on counting where the old ones ended, also where the last of them were deleted. */
function continueNumbers(to: Db): void {
  try {
    to.exec(`DELETE FROM main.sqlite_sequence; INSERT INTO main.sqlite_sequence SELECT * FROM damaged.sqlite_sequence`)
  } catch (error) {
    if (!isDamage(error)) throw error
  }
}

function fillFrom(to: Db, backup: string, gaps: readonly Gap[]): void {
  to.prepare('ATTACH ? AS backup').run(backup)
  for (const { table, after, before } of gaps) {
    const known = new Set(columnsOf(to, 'backup', table))
    const columns = columnsOf(to, 'main', table).filter(column => known.has(column))
    // Only the number of the row: the backup has no such table.
    if (columns.length < 2) continue
    to.prepare(
      `INSERT OR IGNORE INTO main.${quoted(table)} (${columns.join(', ')})
       SELECT ${columns.join(', ')} FROM backup.${quoted(table)} WHERE rowid > ? AND rowid < ?`,
    ).run(after, before ?? Number.MAX_SAFE_INTEGER)
  }
  to.exec('DETACH backup')
}

const isRefusal = (error: unknown): boolean => failureCode(error).startsWith('SQLITE_CONSTRAINT')
