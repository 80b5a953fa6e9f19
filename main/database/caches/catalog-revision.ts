import type { Db } from '../connection'
import { columnsOf } from '../schema/columns'
import { define } from '../schema/define'
import { statement } from '../statements'

/** What a search for a product looks at. Stock and prices are left out: a sale must not empty the search's caches. */
const searched = {
  products: [
    'id',
    'name',
    'barcode',
    'sku',
    'sale_unit_barcode',
    'sale_package_barcode',
    'category',
    'subcategory',
    'brand',
    'location',
    'fashion_collection',
    'fashion_gender',
    'fashion_season',
    'fashion_style',
    'active',
    'deleted_at',
  ],
  supplier_products: ['product_id', 'supplier_id', 'supplier_code', 'active'],
  product_variants: ['id', 'product_id', 'barcode', 'sku', 'name', 'attributes_json', 'active'],
}

/** Counts every change of the catalog's searchable text, by whatever connection it is made. */
export function installCatalogRevision(db: Db): void {
  db.exec(
    'CREATE TABLE IF NOT EXISTS local_query_revisions452 (name TEXT PRIMARY KEY, revision INTEGER NOT NULL DEFAULT 0)',
  )
  if (!db.prepare("SELECT 1 FROM local_query_revisions452 WHERE name = 'catalog-text'").get())
    db.exec("INSERT INTO local_query_revisions452 (name) VALUES ('catalog-text')")
  const raise = "BEGIN UPDATE local_query_revisions452 SET revision = revision + 1 WHERE name = 'catalog-text'; END"
  for (const [table, fields] of Object.entries(searched)) {
    const existing = columnsOf(db, table)
    const watched = fields.filter(field => existing.has(field))
    if (!watched.length) continue
    const changed = watched.map(field => `OLD.${field} IS NOT NEW.${field}`).join(' OR ')
    const note = (event: string, when: string) =>
      define(db, 'TRIGGER', `search_${table}_${event}452`, `${when} ${raise}`)
    note('insert', `AFTER INSERT ON ${table}`)
    note('delete', `AFTER DELETE ON ${table}`)
    note('update', `AFTER UPDATE OF ${watched.join(', ')} ON ${table} WHEN ${changed}`)
  }
}

/** Part of the key of everything that is derived from the catalog's searchable text. */
export function catalogRevision(db: Db): string {
  const revision = statement<{ revision: number }>(
    db,
    "SELECT revision FROM local_query_revisions452 WHERE name = 'catalog-text'",
  ).get()
  return String(revision?.revision ?? 0)
}

type Views = { revision: string; values: Map<string, unknown> }

const views = new WeakMap<Db, Views>()

/** What is derived from that text alone and takes long to compute: a sale in between does not make it anew. */
export function readByCatalog<T>(db: Db, key: string, read: () => T): T {
  if (db.inTransaction) return read()
  const revision = catalogRevision(db)
  let known = views.get(db)
  if (known?.revision !== revision) {
    known = { revision, values: new Map() }
    views.set(db, known)
  }
  if (!known.values.has(key)) known.values.set(key, read())
  return known.values.get(key) as T
}
