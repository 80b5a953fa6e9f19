import type { Db } from '../connection'

/** Creates a view, trigger or index, or replaces it when its text is another one than the file holds. */
export function define(db: Db, type: 'VIEW' | 'TRIGGER' | 'INDEX', name: string, body: string): void {
  const sql = `CREATE ${type} ${name} ${body}`
  const stored = db.prepare('SELECT sql FROM sqlite_master WHERE name = ?').pluck().get(name)
  if (stored === sql) return
  if (stored) db.exec(`DROP ${type} ${name}`)
  db.exec(sql)
}
