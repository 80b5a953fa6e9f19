import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { isRecord } from '../../../../common/json'
import { archiveProduct } from '../../../catalog/product/archive'
import { statement } from '../../../database/statements'
import { now } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { clearProductPages } from '../../../sale/pos/page-cache'
import { retryWaiting, waitingProducts, waitingRow } from './conflicts'
import type { CatalogPage } from './page'
import { findLocalProductForCatalog } from './product/find'
import { readRow } from './row'

/*
 * When a terminal reads the whole catalog, whatever the Host doesn't have leaves this computer too. What was read is
 * noted beside the open database; nothing of it is kept.
 */

export function beginHostCopy(): void {
  state.db.exec(`CREATE TEMP TABLE IF NOT EXISTS sync_catalog_seen (catalog_key TEXT PRIMARY KEY, active INTEGER NOT NULL);
    DELETE FROM sync_catalog_seen`)
}

export function noteSeen({ rows }: CatalogPage): void {
  const { db } = state
  const note = statement(
    db,
    `INSERT INTO temp.sync_catalog_seen VALUES (?, ?) ON CONFLICT (catalog_key) DO UPDATE SET active = excluded.active`,
  )
  db.transaction(() => {
    for (const { catalogKey, deleted, product } of rows) {
      const key = cleanCatalogKey(catalogKey)
      const active = deleted !== true && isRecord(product) && Number(product.active ?? 1) !== 0
      if (key) note.run(key, active ? 1 : 0)
    }
  })()
}

/** One answer that lost its products must not empty a till: there have to be as many as the cloud says it has. */
export function sawWholeCatalog({ activeCount }: CatalogPage): boolean {
  const { total, active } = statement<{ total: number; active: number }>(
    state.db,
    'SELECT count(*) AS total, COALESCE(sum(active), 0) AS active FROM temp.sync_catalog_seen',
  ).get()!
  return activeCount !== null && total > 0 && active >= activeCount
}

const span = 2000

/**
 * Takes what the Host doesn't have out of the catalog. A product here that a waiting one will become stays. Answers how
 * many went; their codes are free now, and what waited for them is tried at once.
 */
export function* retireExtras(): Generator<void, number> {
  const { db } = state
  const awaited = waitingProducts().flatMap(product => {
    const remote = readRow(waitingRow(product))
    return (remote && findLocalProductForCatalog(remote.key, remote.record)?.id) || []
  })
  const last = statement<{ id: number | null }>(db, 'SELECT max(id) AS id FROM products').get()!.id ?? 0
  const stamp = now()
  let retired = 0
  for (let from = 0; from < last; from += span) {
    yield
    const extras = statement<{ id: number }>(
      db,
      `SELECT id FROM products WHERE id > ? AND id <= ? AND COALESCE(deleted_at, '') = ''
         AND COALESCE(cloud_sync_key, '') NOT IN (SELECT catalog_key FROM temp.sync_catalog_seen)
         AND id NOT IN (SELECT value FROM json_each(?))`,
    ).all(from, from + span, JSON.stringify(awaited))
    for (let at = 0; at < extras.length; at += 20) {
      yield
      db.transaction(() => {
        for (const { id } of extras.slice(at, at + 20)) {
          if (archiveProduct(id, stamp)) retired++
          statement(db, 'UPDATE products SET cloud_synced_at = ? WHERE id = ?').run(stamp, id)
        }
      })()
    }
  }
  if (retired) {
    retryWaiting()
    clearProductPages()
  }
  return retired
}
