import type { Db } from '../../database/connection'
import type { Table } from '../../database/schema/table'
import { tables } from '../../database/schema/tables'
import { linksOf, parts, renumbered, signs } from './records'

export type Value = string | number | Buffer | null
export type Row = Record<string, Value>

/** Under this name the copy stands beside the open database while a part of it is brought back. */
export const source = 'recovery_source'

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

const namesOf = (db: Db, schema: string): Set<string> =>
  new Set(
    db
      .prepare<[], string>(`SELECT name FROM ${schema}.sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'`)
      .pluck()
      .all(),
  )

const columnsIn = (db: Db, schema: string, table: string): string[] =>
  db.prepare<[string, string], string>('SELECT name FROM pragma_table_info(?, ?)').pluck().all(table, schema)

/** By what a row without a number is known. */
const keyOf = ({ columns, unique }: Table): readonly string[] =>
  unique.length ? unique : Object.keys(columns).filter(column => columns[column]!.includes('PRIMARY KEY'))

/** The open database and a copy of it, row by row. Rows are named by their numbers. */
export class Copy {
  /** Tables that both have. */
  readonly tables: ReadonlySet<string>
  readonly #columns = new Map<string, string[]>()
  readonly #links = new Map<string, string[]>()
  readonly #signs = new Map<string, (readonly string[])[]>()
  readonly #numbered = new Map<string, boolean>()
  readonly #statements = new Map<string, ReturnType<Db['prepare']>>()
  #last: { table: string; id: number; row: Row | undefined } | undefined

  constructor(readonly db: Db) {
    const here = namesOf(db, 'main')
    this.tables = new Set([...namesOf(db, source)].filter(name => here.has(name)))
    // The copy is a file of our own: what is looked for in it again and again gets its index.
    for (const { part, column } of parts)
      if (this.columns(part).includes(column))
        db.exec(`CREATE INDEX IF NOT EXISTS ${source}.restore_${part}_${column} ON ${part} (${column})`)
  }

  /** Compiled for as long as the copy is there. */
  run = <Result = unknown>(sql: string) => this.#known<Result>(sql, () => sql)

  /** Years of sales are millions of rows: what is run for each has a short name, and its text is written once. */
  #known<Result = unknown>(name: string, sql: () => string) {
    const found = this.#statements.get(name) ?? this.db.prepare(sql())
    this.#statements.set(name, found)
    return found as import('better-sqlite3').Statement<unknown[], Result>
  }

  /** Those that both know; an older copy lacks some. */
  columns(table: string): string[] {
    const known = this.#columns.get(table)
    if (known) return known
    const theirs = this.tables.has(table) ? new Set(columnsIn(this.db, source, table)) : new Set()
    const both = columnsIn(this.db, 'main', table).filter(column => theirs.has(column))
    this.#columns.set(table, both)
    return both
  }

  /** The columns are the open database's: a copy may hold others, and nothing of those is written. */
  theirs(table: string, id: number): Row | undefined {
    const columns = this.columns(table)
    if (!columns.length) return undefined
    return this.#known<Row>(
      `theirs ${table}`,
      () => `SELECT ${columns.map(quoted).join(', ')} FROM ${source}.${table} WHERE rowid = ?`,
    ).get(id)
  }

  /** By what a row is known and where it leads. Of one that comes as it is, nobody reads more. */
  outline(table: string, id: number): Row | undefined {
    // Whoever has just looked for a row brings it next.
    if (this.#last?.table === table && this.#last.id === id) return this.#last.row
    if (!this.columns(table).length) return undefined
    const row = this.#known<Row>(`outline ${table}`, () => {
      const keys = parts.filter(({ record }) => record === table).map(({ key }) => key)
      const known = new Set(['id', 'created_at', ...keys, ...this.signsOf(table).flat(), ...this.#linksIn(table)])
      const columns = this.columns(table).filter(column => known.has(column))
      return `SELECT ${columns.map(quoted).join(', ')} FROM ${source}.${table} WHERE rowid = ?`
    }).get(id)
    this.#last = { table, id, row }
    return row
  }

  #linksIn(table: string): string[] {
    const known = this.#links.get(table)
    if (known) return known
    const names = new Set(linksOf(table).map(({ column }) => column))
    const links = this.columns(table).filter(column => names.has(column))
    this.#links.set(table, links)
    return links
  }

  ours(table: string, id: number): Row | undefined {
    return this.#known<Row>(`ours ${table}`, () => `SELECT * FROM main.${table} WHERE rowid = ?`).get(id)
  }

  /** The numbers of their rows that have this value. */
  among(table: string, column: string, value: Value): number[] {
    if (value === null || !this.columns(table).includes(column)) return []
    return this.#known(
      `among ${table} ${column}`,
      () => `SELECT rowid FROM ${source}.${table} WHERE ${column} = ? ORDER BY rowid`,
    )
      .pluck()
      .all(value) as number[]
  }

  all = (table: string): number[] =>
    this.run(`SELECT rowid FROM ${source}.${table} ORDER BY rowid`).pluck().all() as number[]

  /** Their rows that are not here under the same number. */
  notHere(table: string, condition: string): number[] {
    const sames = this.signsOf(table).map(
      ([first, ...others]) =>
        `(${[`h.${first} = s.${first} AND s.${first} <> ''`, ...others.map(name => `h.${name} IS s.${name}`)].join(' AND ')})`,
    )
    const moment = this.columns(table).includes('created_at') ? ['h.created_at = s.created_at'] : []
    const same = this.hasNumber(table)
      ? `h.rowid = s.rowid AND (${[...sames, ...moment].join(' OR ') || 'TRUE'})`
      : sames[0]
    return this.run(
      `SELECT s.rowid FROM ${source}.${table} s
       WHERE ${condition} AND NOT EXISTS (SELECT 1 FROM main.${table} h WHERE ${same}) ORDER BY s.rowid`,
    )
      .pluck()
      .all() as number[]
  }

  hasNumber(table: string): boolean {
    const known = this.#numbered.get(table)
    if (known !== undefined) return known
    const { columns } = tables.find(({ name }) => name === table) ?? { columns: {} }
    const has = Object.values<string>(columns).some(definition => definition.startsWith('INTEGER PRIMARY KEY'))
    this.#numbered.set(table, has)
    return has
  }

  /** The signs that both databases can tell. */
  signsOf(table: string): (readonly string[])[] {
    const known = this.#signs.get(table)
    if (known) return known
    const definition = tables.find(({ name }) => name === table)
    const own = signs[table] ?? (definition && !this.hasNumber(table) ? [keyOf(definition)] : [])
    const both = own.filter(sign => sign.every(column => this.columns(table).includes(column)))
    this.#signs.set(table, both)
    return both
  }

  /** Rows here that bear one of the signs, those first that bear the best one. */
  alike(table: string, row: Row): number[] {
    return this.signsOf(table).flatMap(sign => {
      if (!row[sign[0]!]) return []
      const [first, ...others] = sign
      const condition = [`${first} = ?`, ...others.map(column => `${column} IS ?`)].join(' AND ')
      return this.run(`SELECT rowid FROM main.${table} WHERE ${condition} ORDER BY rowid`)
        .pluck()
        .all(...sign.map(column => row[column] ?? null)) as number[]
    })
  }

  /**
   * Records are looked for one by one, by signs for which there is no index: hours for years of bills. The missing ones
   * last as long as the work, inside its transaction.
   */
  withSignIndexes<Result>(work: () => Result): Result {
    const isIndexed = this.db.prepare(
      `SELECT 1 FROM pragma_index_list(?) i, pragma_index_info(i.name) c
       WHERE c.seqno = 0 AND c.name = ? AND NOT i.partial`,
    )
    const wanted = Object.keys(signs).flatMap(table => this.signsOf(table).map(([column]) => `${table} ${column}`))
    const missing = [...new Set(wanted)]
      .map(name => name.split(' ') as [string, string])
      .filter(([table, column]) => !isIndexed.get(table, column))
    for (const [table, column] of missing)
      this.db.exec(`CREATE INDEX main.restore_${table}_${column} ON ${table} (${column})`)
    const result = work()
    for (const [table, column] of missing) this.db.exec(`DROP INDEX main.restore_${table}_${column}`)
    return result
  }

  /** Brings a row as it is, with its links as `row` has them. */
  take(table: string, id: number, row: Row, keepsNumber: boolean): number {
    const links = this.#linksIn(table)
    const insert = this.#known(`take ${table} ${keepsNumber}`, () => {
      const columns = this.columns(table).filter(column => keepsNumber || column !== 'id')
      const values = columns.map(column => (links.includes(column) ? '?' : quoted(column)))
      return `INSERT INTO main.${table} (${columns.map(quoted).join(', ')})
        SELECT ${values.join(', ')} FROM ${source}.${table} WHERE rowid = ?`
    })
    return Number(insert.run(...links.map(column => row[column]), id).lastInsertRowid)
  }

  insert(table: string, row: Row, keepsNumber: boolean): number {
    const columns = this.columns(table).filter(column => keepsNumber || column !== 'id')
    const insert = this.#known(
      `insert ${table} ${keepsNumber}`,
      () =>
        `INSERT INTO main.${table} (${columns.map(quoted).join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    )
    return Number(insert.run(...columns.map(column => row[column])).lastInsertRowid)
  }

  update(table: string, id: number, row: Row): void {
    const set = Object.keys(row).map(column => `${quoted(column)} = ?`)
    this.run(`UPDATE main.${table} SET ${set.join(', ')} WHERE rowid = ?`).run(...Object.values(row), id)
  }

  takesNewNumber = (table: string): boolean => renumbered.has(table) || !this.hasNumber(table)
}
