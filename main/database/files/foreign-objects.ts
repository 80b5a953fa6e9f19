import type { Db } from '../connection'
import { steps } from '../steps'

type Stored = { type: 'trigger' | 'view'; name: string; sql: string }

/**
 * A trigger works with every sale, and a view answers in the place of a table. Where the file has one that is not `known`
 * as the program's own, all of them go, and with them the tables that triggers keep: the steps of the opening make them
 * anew, as for a repaired file.
 */
export function dropForeignObjects(db: Db, known: ReadonlySet<string>): void {
  const stored = db.prepare<[], Stored>("SELECT type, name, sql FROM sqlite_master WHERE type IN ('trigger', 'view')")
  const objects = stored.all()
  if (objects.every(({ sql }) => known.has(sql))) return
  db.transaction(() => {
    for (const { type, name } of objects) db.exec(`DROP ${type} "${name.replaceAll('"', '""')}"`)
    for (const { name, fills } of steps) {
      if (!fills) continue
      db.exec(`DROP TABLE IF EXISTS ${fills}`)
      db.prepare('DELETE FROM settings WHERE key = ?').run(name)
    }
  })()
}
