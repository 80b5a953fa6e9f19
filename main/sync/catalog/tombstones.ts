/*
 * Deletes, in small steps, rows of products that are already marked as deleted. One pass lists the
 * candidates, gathers the ids that live products or other tables still name into one shared set,
 * filters the candidates against it and deletes the rest. The set has to be filled before the
 * filter runs, since an id missing from it counts as unnamed. The work is a generator that pauses
 * between steps, so whoever drives it can let other work in.
 */
import { partIdOf } from '../../../common/catalog/recipe-identity'
import { listOf, textOf } from '../../../common/fields'
import { unsentProduct } from '../../catalog/keys/indexes'
import type { Db } from '../../database/connection'
import { tables } from '../../database/schema/tables'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { setSettings } from '../../frame/settings'

const fewest = 1000
const rowsAtOnce = 20_000
const deletionsAtOnce = 50

type Tombstone = { id: number; key: string | null; identity: string; unsent: 0 | 1; cloud_revision: number }

/**
 * Years of imports leave thousands of deleted products behind. Those that nothing names any more go, once the cloud knows
 * of their deletion; of products that it never had, one for each identity stays and is still told.
 */
export function* compactProductTombstones(db: Db): Generator {
  const tombstones = db
    .prepare<[], Tombstone>(
      `SELECT id, cloud_sync_key AS key, cloud_revision, ${unsentProduct} AS unsent,
         concat_ws('|', lower(trim(name)), lower(trim(COALESCE(barcode, ''))), lower(trim(COALESCE(sku, ''))),
           lower(trim(COALESCE(category, ''))), upper(COALESCE(NULLIF(trim(unit), ''), 'UN'))) AS identity
       FROM products WHERE COALESCE(deleted_at, '') <> '' ORDER BY id DESC`,
    )
    .all()
  if (tombstones.length < fewest) return
  yield
  const named = namedByProducts(db)
  const protectedCount = named.size
  // The products table is left out because its live rows were read above; scanned here, deleted
  // products would keep each other.
  for (const { name, columns } of tables)
    for (const column of name === 'products' ? [] : Object.keys(columns).filter(namesProduct))
      yield* namedBy(db, name, column, named)

  const told = new Set<string>()
  // The list runs from the highest id down: if 9, 7 and 4 share an identity, unnamed and never
  // sent, 9 stays while 7 and 4 go.
  const done = tombstones.filter(({ id, key, identity, unsent, cloud_revision }) => {
    if (named.has(id)) return false
    if (!textOf(key) || !unsent) return true
    // The cloud holds a revision of this one and has yet to hear of the deletion, so the row must
    // stay to tell it.
    if (cloud_revision > 0) return false
    const repeated = told.has(identity)
    told.add(identity)
    return repeated
  })
  let removed = 0
  for (let at = 0; at < done.length; at += deletionsAtOnce) {
    removed += removeAll(db, done.slice(at, at + deletionsAtOnce))
    yield
  }
  if (!removed) return
  setSettings({ product_tombstone_compaction_version: 'r2090-1', product_tombstone_compacted_at: now() })
  audit(null, 'products.tombstones_compacted', {
    scanned: tombstones.length,
    removed,
    protected: protectedCount,
    salesPreserved: true,
    stockHistoryPreserved: true,
  })
  appendRuntimeLog(
    `Catálogo: ${removed} exclusão(ões) locais sem vínculo foram compactadas; vendas, compras, estoque e devoluções permaneceram preservados.`,
  )
}

const namesProduct = (column: string) => /(^|_)product_id$/.test(column) || column === 'service_id'

/** The containers and the combos' parts of products that are still there. */
function namedByProducts(db: Db): Set<number> {
  const rows = db
    .prepare<[], { return_product_id: number | null; recipe_items_json: string }>(
      `SELECT return_product_id, recipe_items_json FROM products WHERE COALESCE(deleted_at, '') = ''
         AND (return_product_id > 0 OR recipe_items_json <> '[]')`,
    )
    .all()
  return new Set(
    rows.flatMap(row => [row.return_product_id ?? 0, ...listOf(row.recipe_items_json).map(partIdOf)]).filter(Boolean),
  )
}

function* namedBy(db: Db, table: string, column: string, named: Set<number>): Generator {
  const last = db.prepare<[], number>(`SELECT COALESCE(max(rowid), 0) FROM ${table}`).pluck().get()!
  const ids = db
    .prepare<[number, number], number>(
      `SELECT DISTINCT ${column} FROM ${table} WHERE rowid > ? AND rowid <= ? AND ${column} > 0`,
    )
    .pluck()
  // With 45,000 as the highest rowid this takes three rounds, each starting just after the last;
  // an empty table gives 0 and takes none.
  for (let from = 0; from < last; from += rowsAtOnce) {
    for (const id of ids.all(from, from + rowsAtOnce)) named.add(id)
    yield
  }
}

/** Nothing names them, so nothing has to be searched for names again with each of them. */
function removeAll(db: Db, products: readonly Tombstone[]): number {
  // The condition is checked again because a product may have been restored during a pause; it
  // then stays and adds nothing to the count.
  const remove = db.prepare("DELETE FROM products WHERE id = ? AND COALESCE(deleted_at, '') <> ''")
  db.pragma('foreign_keys = OFF')
  try {
    return db.transaction(() => products.reduce((count, { id }) => count + remove.run(id).changes, 0))()
  } finally {
    db.pragma('foreign_keys = ON')
  }
}
