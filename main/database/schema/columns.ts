import type { Db } from '../connection'

export type EnsureColumn = (table: string, column: string, definition: string) => boolean

/**
 * Adds a column where an older database lacks it. One ensurer serves one opening: it reads each table's columns once
 * for as long as nobody else changes the schema. True when the column was added.
 */
export function createColumnEnsurer(db: Db): EnsureColumn {
  const known = new Map<string, Set<string>>()
  // Asked for each of some thousand columns while somebody waits for the window.
  const schemaVersion = db.prepare('PRAGMA schema_version').pluck()
  let version: unknown
  return (table, column, definition) => {
    if (![table, column].every(name => /^[A-Za-z_][A-Za-z0-9_]*$/.test(name)))
      throw new Error('Identificador de coluna inválido.')
    const current = schemaVersion.get()
    if (current !== version) known.clear()
    version = current
    const columns = known.get(table) ?? columnsOf(db, table)
    known.set(table, columns)
    if (columns.has(column)) return false
    db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`)
    columns.add(column)
    version = schemaVersion.get()
    return true
  }
}

export const columnsOf = (db: Db, table: string): Set<string> =>
  new Set(db.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table))

/**
 * The form in which a column can join a table that has rows: SQLite refuses a key, and a required value that the rows
 * there cannot have.
 */
export function addableDefinition(definition: string): string {
  const plain = definition.replace(/\s+(PRIMARY KEY( AUTOINCREMENT)?|UNIQUE)\b/g, '')
  if (!/NOT NULL/.test(plain) || /DEFAULT/.test(plain)) return plain
  if (/REFERENCES/.test(plain)) return plain.replace(/\s+NOT NULL/, '')
  return `${plain} DEFAULT ${plain.startsWith('TEXT') ? "''" : '0'}`
}
