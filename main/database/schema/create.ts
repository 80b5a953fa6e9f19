import type { Db } from '../connection'
import { schemaSteps } from '../steps'
import { createTable } from './table'
import { tables } from './tables'

/** Brings a database to today's schema. Nothing that exists is touched, so a second run changes nothing. */
export function createSchema(db: Db): void {
  db.transaction(() => {
    for (const table of tables) createTable(db, table)
    for (const table of tables) for (const index of table.indexes) db.exec(index)
  })()
  for (const step of schemaSteps) step(db)
}
