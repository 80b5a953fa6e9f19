import type { Db } from '../../../../database/connection'
import { masterSources } from '../lists'
import type { Changes } from '../travel'
import { watchedBy } from './sources'

/** What travels of a table is watched, and with a number of columns only those: a product's stock changes with every sale. */
function watchedTables(): Map<string, readonly string[]> {
  const tables = new Map<string, readonly string[]>()
  for (const [table, columns] of masterSources.flatMap(source => Object.entries(watchedBy(source)))) {
    const known = tables.get(table)
    tables.set(table, !known || (known.length && columns.length) ? [...(known ?? []), ...columns] : [])
  }
  return tables
}

const watching = new WeakMap<Db, Map<string, Set<number>>>()

/**
 * What changed since the last call; null at first, when nobody knows. Reading thousands of customers every few seconds to
 * find out would cost a slow till a third of its time. The triggers belong to the connection, no file carries them.
 */
export function takeChanges(db: Db): Changes | null {
  const known = watching.get(db)
  watching.set(db, new Map())
  if (!known) watch(db)
  return known ?? null
}

/** The upload failed: what it held is still to be sent. */
export function giveBackChanges(db: Db, changes: Changes | null): void {
  if (!changes) watching.delete(db)
  else for (const [table, ids] of changes) for (const id of ids) note(db, table, id)
}

/** What is sent of a list may have changed without any of its rows. */
export const sendAllAnew = (db: Db): void => giveBackChanges(db, null)

function note(db: Db, table: string, id: number): void {
  const changes = watching.get(db)
  if (!changes) return
  const ids = changes.get(table)
  if (ids) ids.add(id)
  else changes.set(table, new Set([id]))
}

function watch(db: Db): void {
  db.function('host_master_changed', { deterministic: false }, (table, id) => {
    note(db, String(table), Number(id))
    return null
  })
  for (const [table, columns] of watchedTables()) {
    const of = columns.length ? ` OF ${columns.join(', ')}` : ''
    for (const [event, row] of [
      ['INSERT', 'NEW'],
      [`UPDATE${of}`, 'NEW'],
      ['DELETE', 'OLD'],
    ])
      db.exec(`CREATE TEMP TRIGGER IF NOT EXISTS host_master_${table}_${event!.slice(0, 6).toLowerCase()}
        AFTER ${event} ON ${table} BEGIN SELECT host_master_changed('${table}', ${row}.id); END`)
  }
}
