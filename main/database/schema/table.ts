import type { Db } from '../connection'

type Columns = Record<string, string>

export type Table<Name extends string = string, C extends Columns = Columns> = {
  name: Name
  /** Column names to their SQL definitions, in the order of a new database. */
  columns: C
  unique: readonly string[]
  indexes: readonly string[]
}

/** One table, written once: its creation, its missing columns in an older file and its row type all come from here. */
export function table<Name extends string, const C extends Columns>(
  name: Name,
  columns: C,
  extras: { unique?: readonly string[]; indexes?: readonly string[] } = {},
): Table<Name, C> {
  return { name, columns, unique: extras.unique ?? [], indexes: extras.indexes ?? [] }
}

type ValueOf<Definition extends string> = Definition extends `TEXT${string}` ? string : number
type Nullable<Definition extends string> = Definition extends `${string}NOT NULL${string}`
  ? never
  : Definition extends `${string}PRIMARY KEY${string}`
    ? never
    : null

/** The row of a table as a SELECT gives it. */
export type RowOf<T> =
  T extends Table<string, infer C> ? { -readonly [Column in keyof C]: ValueOf<C[Column]> | Nullable<C[Column]> } : never

export function createTable(db: Db, { name, columns, unique }: Table): void {
  const lines = Object.entries(columns).map(([column, definition]) => `${column} ${definition}`)
  if (unique.length) lines.push(`UNIQUE (${unique.join(', ')})`)
  db.exec(`CREATE TABLE IF NOT EXISTS ${name} (${lines.join(', ')})`)
}
