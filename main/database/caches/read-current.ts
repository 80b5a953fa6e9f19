import type { Db } from '../connection'
import { statement } from '../statements'

type Cache = { changes: number; version: number; values: Map<string, unknown> }

const mostValues = 64
const caches = new WeakMap<Db, Cache>()

/**
 * A derived view that is computed again only after something was written, here or by another connection. Inside a
 * transaction it is always computed: what is read there may yet be rolled back.
 */
export function readCurrent<T>(db: Db, key: string, read: () => T): T {
  if (db.inTransaction) return read()
  const changes = statement<{ changes: number }>(db, 'SELECT total_changes() AS changes').get()!.changes
  const version = statement<{ data_version: number }>(db, 'PRAGMA data_version').get()!.data_version
  let cache = caches.get(db)
  if (cache?.changes !== changes || cache.version !== version) {
    cache = { changes, version, values: new Map() }
    caches.set(db, cache)
  }
  if (cache.values.has(key)) return cache.values.get(key) as T
  const value = read()
  if (cache.values.size >= mostValues) cache.values.delete(cache.values.keys().next().value!)
  cache.values.set(key, value)
  return value
}
