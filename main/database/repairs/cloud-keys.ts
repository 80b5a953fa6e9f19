/*
 * Sees to it that a cloud key belongs to a single product, which a unique index then enforces. The
 * index stored in the database is compared with the one that the schema defines; where they
 * differ, shared keys are separated and the index is made anew in one transaction. That order
 * matters, because the unique index cannot be built while two rows still hold one key.
 */
import { Failure, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { Db } from '../connection'
import { products } from '../schema/catalog'

const moment = "strftime('%Y-%m-%dT%H:%M:%fZ')"

/**
 * One key names one product on all computers. Where several hold the same, the one that is sold and best known to the
 * cloud keeps it; the others become products of their own, with their stock and photo, and are sent anew.
 */
export function separateSharedCloudKeys(db: Db): void {
  // Keys are compared trimmed and in lower case. Of an inactive row with revision 9 and active
  // ones with 1 and 2, the one with 2 gets place 1 and the rest go into others. A key of spaces
  // becomes '' and names nothing, so all its rows are listed there.
  const groups = db
    .prepare<[], { key: string; keeps: number; others: string }>(
      `SELECT key, MAX(CASE place WHEN 1 THEN id END) AS keeps,
         JSON_GROUP_ARRAY(id) FILTER (WHERE place > 1 OR key = '') AS others
       FROM (SELECT id, LOWER(TRIM(cloud_sync_key)) AS key, ROW_NUMBER() OVER (
           PARTITION BY LOWER(TRIM(cloud_sync_key))
           ORDER BY active = 1 AND COALESCE(deleted_at, '') = '' DESC, cloud_revision DESC, cloud_stock_revision DESC, id
         ) AS place FROM products WHERE cloud_sync_key <> '')
       GROUP BY key HAVING COUNT(*) > 1 OR key = ''`,
    )
    .all()
  // Revisions and hashes go with the key: they describe a cloud product that the row no longer
  // stands for.
  const unbind = db.prepare(
    `UPDATE products SET cloud_sync_key = '', cloud_revision = 0, cloud_stock_revision = 0, cloud_payload_hash = '',
       cloud_image_hash = '', cloud_image_signature = '', cloud_image_url = '', cloud_image_remove_pending = 0,
       cloud_synced_at = '', cloud_stock_force = 1, updated_at = ${moment}
     WHERE id IN (SELECT value FROM json_each(?))`,
  )
  const note = db.prepare(
    `INSERT INTO audit_logs (action, details, created_at) VALUES ('products.cloud_binding_repaired', ?, ${moment})`,
  )
  let separated = 0
  for (const { key, keeps, others } of groups) {
    separated += unbind.run(others).changes
    if (key)
      note.run(
        JSON.stringify({
          catalogKey: key,
          canonicalProductId: keeps,
          detachedProductIds: JSON.parse(others),
          stockAndImagesPreserved: true,
        }),
      )
  }
  if (separated)
    appendRuntimeLog(
      `Catálogo: ${separated} vínculo(s) Cloud duplicado(s) ou inválido(s) foram separados sem apagar estoque nem fotos locais.`,
    )
}

const indexName = 'idx_products_cloud_sync_key'
const definition = products.indexes.find(index => index.includes(indexName))!
/**
 * SQLite stores an index without its IF NOT EXISTS, so neither this nor spacing, quotes or case
 * may count as a difference.
 */
const compact = (sql: string) => sql.replace(/IF NOT EXISTS|["\s]/gi, '').toLowerCase()

const isRight = (db: Db): boolean => {
  const index = db.prepare<[string], { sql: string }>('SELECT sql FROM sqlite_master WHERE name = ?').get(indexName)
  return index !== undefined && compact(index.sql) === compact(definition)
}

/** What keeps two products from one key. An earlier version may have left an index of this name that allows it. */
export function ensureProductCloudSyncUniqueIndex(db: Db): void {
  let reason = 'falha desconhecida'
  // A first attempt that succeeds returns at the check of the second; one that fails is rolled
  // back and tried once more.
  for (let attempt = 1; attempt <= 2; attempt++) {
    if (isRight(db)) return
    try {
      db.transaction(() => {
        separateSharedCloudKeys(db)
        db.exec(`DROP INDEX IF EXISTS ${indexName}; ${definition}`)
      })()
      appendRuntimeLog(`Catálogo: índice exclusivo cloud_sync_key validado na tentativa ${attempt}.`)
    } catch (error) {
      reason = messageOf(error)
      appendRuntimeLog(
        `Catálogo: falha ao validar o índice exclusivo cloud_sync_key (tentativa ${attempt}/2): ${reason}`,
      )
    }
  }
  // The loop checks only before each attempt, so the outcome of the second is checked here.
  if (!isRight(db))
    throw new Failure(
      'PRODUCT_CLOUD_SYNC_INDEX_FAILED',
      `Não foi possível garantir a identidade única dos produtos no Cloud após reparo automático: ${reason}`,
    )
}
