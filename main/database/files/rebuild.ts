import type { Statement } from 'better-sqlite3'
import { failureCode } from '../../frame/failure'
import { type Db, PdvDatabase } from '../connection'
import { steps } from '../steps'
import type { Copy } from './backups'
import { isDamage } from './damage'
import { isTableSound } from './sqlite-file'
import { type DamagedTable, type FoundRow, hasLostSector, hole, TablePages } from './table-pages'

/** A place in a table where nothing can be read: between these two row numbers, or from the first to the table's end. */
export type Gap = { table: string; after: number; before: number | null }

export type Rebuilt = {
  gaps: Gap[]
  filledFrom?: Copy | undefined
  /** Of what was written last, in SQLite's log, some could not be read. */
  lacksLog?: boolean | undefined
}

type Column = { type: string; pk: number; notnull: number; dflt_value: string | null }
type Listed = { name: string; sql: string; rootpage: number }

const quoted = (name: string): string => `"${name.replaceAll('"', '""')}"`

/**
 * Writes what can still be read of a damaged database into a new file, table by table. What a damaged page held is taken
 * from a backup where there is one. All that follows from the rows is left to the next opening: indexes, triggers and
 * the tables that its steps fill. `damaged` is a copy: SQLite may write to what it opens. So is `before`, the same database
 * with its log up to the first bad place.
 */
export function rebuildFromRows(
  damaged: string,
  fresh: string,
  findBackup: () => Copy | undefined,
  before?: string,
): Rebuilt {
  const to = new PdvDatabase(fresh)
  try {
    // Of a file that was cut off, SQLite opens only with this what is left.
    to.unsafeMode().pragma('writable_schema = ON')
    to.pragma('journal_mode = MEMORY')
    to.pragma('synchronous = OFF')
    to.pragma('foreign_keys = OFF')
    to.prepare('ATTACH ? AS damaged').run(damaged)
    const all = to
      .prepare<[], Listed>("SELECT name, sql, rootpage FROM damaged.sqlite_master WHERE type = 'table'")
      .all()
    const tables = all.filter(({ name }) => !name.startsWith('sqlite_') && !steps.some(({ fills }) => fills === name))
    for (const { sql } of tables) to.exec(sql)
    const torn = tables.filter(table => !copyTable(to, damaged, table))
    const gaps = torn.length ? copyFromPages(to, damaged, torn, all) : []
    if (!to.prepare('SELECT total_changes()').pluck().get()) throw new Error('Nenhuma linha pode ser lida.')
    if (before) fetchMoved(to, before, tables)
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

/** As a whole, where SQLite can read it to its end. */
function copyTable(to: Db, damaged: string, { name: table, rootpage }: Listed): boolean {
  const columns = columnsOf(to, 'main', table).join(', ')
  try {
    if (!isTableSound(to, 'damaged', table) || hasLostSector(damaged, [rootpage])) return false
    // Without the order SQLite would copy the old indexes instead of making new ones.
    to.exec(
      `INSERT INTO main.${quoted(table)} (${columns})
       SELECT ${columns} FROM damaged.${quoted(table)} NOT INDEXED ORDER BY rowid`,
    )
    return true
  } catch (error) {
    if (!isDamage(error) && !isRefusal(error)) throw error
    return false
  }
}

/** Row by row, past each place that cannot be read and each row that the table does not take. */
function copyFromPages(to: Db, damaged: string, torn: readonly Listed[], all: readonly Listed[]): Gap[] {
  const tables = torn.map(({ name, rootpage }): DamagedTable => {
    const columns = to
      .prepare<[string], Column>('SELECT type, pk, "notnull", dflt_value FROM pragma_table_info(?, \'main\')')
      .all(name)
    return {
      name,
      root: rootpage,
      columns: columns.map(({ type, pk }) => ({
        isText: /TEXT|CHAR|CLOB/i.test(type),
        isNumber: pk === 1 && /^INTEGER$/i.test(type),
      })),
      least: columns.findLastIndex(({ notnull, dflt_value }) => notnull && dflt_value === null) + 1,
      last: lastNumber(to, name),
    }
  })
  const others = all.filter(table => !torn.includes(table)).map(({ rootpage }) => rootpage)
  const pages = new TablePages(damaged, tables, others)
  try {
    return tables.flatMap(table => to.transaction(() => copyRows(to, table, pages.rows(table)))())
  } finally {
    pages.close()
  }
}

function copyRows(to: Db, { name, columns }: DamagedTable, rows: Iterable<FoundRow | typeof hole>): Gap[] {
  const names = columnsOf(to, 'main', name)
  const inserts = new Map<number, Statement>()
  // A row from before a column was added ends without it.
  const insertOf = (length: number) => {
    const known = inserts.get(length)
    if (known) return known
    const given = names.slice(0, length + 1)
    const insert = to.prepare(
      `INSERT OR IGNORE INTO main.${quoted(name)} (${given.join(', ')}) VALUES (${given.map(() => '?').join(', ')})`,
    )
    inserts.set(length, insert)
    return insert
  }
  const gaps: Gap[] = []
  let last = 0
  let lost = false
  for (const row of rows) {
    if (row === hole) {
      lost = true
      continue
    }
    const number = BigInt(row.number)
    // The column that is the row's number is stored nowhere else.
    const values = row.values.map((value, at) => (columns[at]!.isNumber ? number : value))
    if (!insertOf(values.length).run(number, ...values).changes) {
      lost = true
      continue
    }
    if (lost && row.number - last > 1) gaps.push({ table: name, after: last, before: row.number })
    last = row.number
    lost = false
  }
  if (lost) gaps.push({ table: name, after: last, before: null })
  return gaps
}

/** How far the table has counted; any number may be right where that cannot be read either. */
function lastNumber(to: Db, table: string): number {
  try {
    const last = to.prepare<[string], number>('SELECT seq FROM damaged.sqlite_sequence WHERE name = ?').pluck()
    return last.get(table) ?? Number.MAX_SAFE_INTEGER
  } catch (error) {
    if (!isDamage(error)) throw error
    return Number.MAX_SAFE_INTEGER
  }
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

/**
 * Rows that had moved to a lost page of the log still stand where they were before. The indexes tell them from rows that were
 * deleted since.
 */
function fetchMoved(to: Db, before: string, tables: readonly Listed[]): void {
  const indexesOf = to
    .prepare<[string], string>("SELECT name FROM pragma_index_list(?, 'damaged') WHERE NOT partial")
    .pluck()
  to.prepare('ATTACH ? AS before').run(before)
  for (const { name } of tables) {
    const table = quoted(name)
    try {
      const known = new Set(columnsOf(to, 'before', name))
      const columns = columnsOf(to, 'main', name).filter(column => known.has(column))
      // A bare row number would be looked for in the table after all.
      const listed = indexesOf
        .all(name)
        .map(index => `AND rowid IN (SELECT +rowid FROM damaged.${table} INDEXED BY ${quoted(index)})`)
      if (!listed.length || columns.length < 2) continue
      to.exec(
        `INSERT OR IGNORE INTO main.${table} (${columns.join(', ')}) SELECT ${columns.join(', ')} FROM before.${table}
         WHERE rowid IN (SELECT rowid FROM before.${table} EXCEPT SELECT rowid FROM main.${table}) ${listed.join(' ')}`,
      )
    } catch (error) {
      // What can't be compared stays as it was found.
      if (!isDamage(error)) throw error
    }
  }
  to.exec('DETACH before')
}

const isRefusal = (error: unknown): boolean => failureCode(error).startsWith('SQLITE_CONSTRAINT')
