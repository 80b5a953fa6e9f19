import type { Db } from '../connection'

type Kind = 'VIEW' | 'TRIGGER' | 'INDEX' | 'UNIQUE INDEX'

/**
 * Creates a view, trigger or index, or replaces it when its text is another one than the file holds. Created only where it
 * is missing, a changed one would reach new shops alone.
 */
export function define(db: Db, kind: Kind, name: string, body: string): void {
  const sql = `CREATE ${kind} ${name} ${body}`
  const stored = db.prepare('SELECT sql FROM sqlite_master WHERE name = ?').pluck().get(name)
  if (stored === sql) return
  if (stored) db.exec(`DROP ${kind.replace('UNIQUE ', '')} ${name}`)
  db.exec(sql)
}
