import { randomUUID } from 'node:crypto'
import type { Db } from '../connection'

/* What earlier versions stored in other shapes, put right once for each database. */

/** Stock movements from before they were shared with the cloud are never sent. */
export const leaveOldStockMovementsUnsent = (db: Db): void =>
  void db.exec(
    "UPDATE stock_adjustments SET sync_eligible = 0, synced_at = created_at WHERE COALESCE(synced_at, '') = ''",
  )

/** A random key names a variant on all computers. */
export const giveVariantKeys = (db: Db): void =>
  void db.exec(
    `UPDATE product_variants
     SET cloud_sync_key = LOWER(HEX(RANDOMBLOB(32))), updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
     WHERE TRIM(COALESCE(cloud_sync_key, '')) = ''`,
  )

/** From here on the triggers keep the key. */
export const sortProducts = (db: Db): void =>
  void db.exec("UPDATE products SET natural_sort_key = pdv_natural_key(name) WHERE COALESCE(natural_sort_key, '') = ''")

const ownOr = (column: string, productColumn: string) =>
  `${column} = COALESCE(NULLIF(TRIM(${column}), ''), TRIM(COALESCE(p.${productColumn}, '')))`

/** An item takes its product's codes only where the name leaves no doubt which product was meant. */
export const completeTableItems = (db: Db): void =>
  void db.exec(
    `UPDATE restaurant_table_items SET
       ${ownOr('product_cloud_sync_key', 'cloud_sync_key')},
       ${ownOr('product_barcode', 'barcode')},
       ${ownOr('product_sku', 'sku')}
     FROM (SELECT MAX(id) AS id, LOWER(TRIM(name)) AS name FROM products
       WHERE active = 1 AND COALESCE(deleted_at, '') = '' GROUP BY LOWER(TRIM(name)) HAVING COUNT(*) = 1) only
     JOIN products p ON p.id = only.id
     WHERE product_id = only.id AND LOWER(TRIM(item_name)) = only.name`,
  )

/** The kind of an invoice stands in its model or, by law, at this place of its key. */
const modelOf = `CASE WHEN TRIM(model) IN ('55', '65') THEN TRIM(model)
  WHEN LENGTH(TRIM(access_key)) = 44 THEN SUBSTR(TRIM(access_key), 21, 2) END`

export const nameInvoiceKinds = (db: Db): void =>
  void db.exec(
    `UPDATE fiscal_documents SET document_type = CASE ${modelOf} WHEN '55' THEN 'nfe' ELSE 'nfce' END, model = ${modelOf},
       updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
     WHERE LOWER(document_type) NOT IN ('nfe', 'nfce') AND ${modelOf} IN ('55', '65')`,
  )

export const settleFiscalSales = (db: Db): void =>
  void db.exec(
    `UPDATE sales SET status = 'completed', synced_at = NULL WHERE status IN ('pending_fiscal', 'fiscal_pending');
     UPDATE sales SET requested_fiscal_environment = 'production'
     WHERE fiscal_requested = 1 AND requested_document_type IN ('nfe', 'nfce') AND TRIM(requested_fiscal_environment) = ''
       AND id NOT IN (SELECT sale_id FROM fiscal_documents
         WHERE LOWER(environment) IN ('homologation', 'homologacao', 'training', 'local'))`,
  )

/** The first installations came with four products whose barcodes no scanner would have read. */
export function correctDemonstrationBarcodes(db: Db): void {
  const correct = db.prepare(
    "UPDATE OR IGNORE products SET barcode = ?, updated_at = strftime('%Y-%m-%dT%H:%M:%fZ') WHERE barcode = ? AND name = ?",
  )
  correct.run('7891000000014', '7891000000011', 'Café Tradicional 500g')
  correct.run('7891000000021', '7891000000028', 'Açúcar Refinado 1kg')
  correct.run('7891000000038', '7891000000035', 'Refrigerante Cola 2L')
  correct.run('7891000000045', '7891000000042', 'Sabonete Neutro 90g')
}

/** The cloud and the other computers know a returned line by a key of its own. */
export function identifyReturnLines(db: Db): void {
  const blank = db
    .prepare<[], number>(
      "SELECT id FROM product_return_items WHERE TRIM(COALESCE(item_sync_uuid, '')) = '' ORDER BY id",
    )
    .pluck()
  const give = db.prepare('UPDATE product_return_items SET item_sync_uuid = ? WHERE id = ?')
  for (const id of blank.all()) give.run(randomUUID(), id)
}
