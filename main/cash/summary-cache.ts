import type { Db } from '../database/connection'
import { statement } from '../database/statements'

const mostSummaries = 100
const caches = new WeakMap<Db, { version: string; values: Map<string, unknown> }>()

/** Changes with every write: this connection's own by the first number, everybody else's by the second. */
function versionOf(db: Db): string {
  const changes = statement<{ changes: number }>(db, 'SELECT total_changes() AS changes').get()!.changes
  return `${changes}:${db.pragma('data_version', { simple: true })}`
}

/** A value computed once between two writes to the database. Each caller gets a copy of its own. */
export function readUnchanged<Value>(db: Db, key: string, compute: () => Value): Value {
  const version = versionOf(db)
  let cache = caches.get(db)
  if (cache?.version !== version) {
    cache = { version, values: new Map() }
    caches.set(db, cache)
  }
  if (!cache.values.has(key)) {
    const value = compute()
    if (cache.values.size >= mostSummaries) cache.values.clear()
    cache.values.set(key, value)
  }
  return structuredClone(cache.values.get(key)) as Value
}
