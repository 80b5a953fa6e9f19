import { randomUUID } from 'node:crypto'
import { messageOf } from '../../frame/failure'
import type { Db } from '../connection'
import { separateSharedCloudKeys } from './cloud-keys'

/** Raise it when a repair is added: every database then runs them all once more. */
const currentRepairs = '2'

const marker = 'old_records_repaired'

/** What earlier versions stored in other shapes, put right once for each database. */
export function repairOldRecords(db: Db): void {
  leaveOldStockMovementsUnsent(db)
  const value = db.prepare<[string], string>('SELECT value FROM settings WHERE key = ?').pluck()
  if (value.get(marker) === currentRepairs) return

  for (const repair of [...products, variantKeys, tableItems, ...fiscal]) db.exec(repair)
  separateSharedCloudKeys(db)
  // The triggers keep the key from now on.
  db.exec("UPDATE products SET natural_sort_key = pdv_natural_key(name) WHERE COALESCE(natural_sort_key, '') = ''")
  correctDemonstrationBarcodes(db)
  identifyReturnLines(db)
  db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(marker, currentRepairs)
}

/** Stock movements from before they were shared with the cloud are never sent. */
function leaveOldStockMovementsUnsent(db: Db): void {
  const version = db.prepare("SELECT value FROM settings WHERE key = 'stock_movement_outbox_version'").pluck().get()
  if (version === '1') return
  db.exec(`
    UPDATE stock_adjustments SET sync_eligible = 0, synced_at = created_at WHERE COALESCE(synced_at, '') = '';
    INSERT OR REPLACE INTO settings (key, value) VALUES ('stock_movement_outbox_version', '1');`)
}

const type = "LOWER(COALESCE(product_type, 'product'))"
const unit = "UPPER(COALESCE(unit, ''))"
const noRecipe = "package_quantity = 1, stock_in_use = 0, recipe_enabled = 0, recipe_items_json = '[]'"
const noScale = "scale_code = '', scale_label_value_type = 'auto', scale_label_profile = ''"

const products = [
  "UPDATE products SET barcode = NULL WHERE TRIM(barcode) = ''",
  `UPDATE products SET product_type = 'weight', unit = 'KG', package_unit = 'KG', ${noRecipe}
   WHERE ${type} = 'weight' OR (${unit} = 'KG' AND ${type} NOT IN ('service', 'meter', 'kit'))`,
  `UPDATE products SET product_type = 'meter', unit = 'M', package_unit = 'M', ${noRecipe}, ${noScale}
   WHERE ${type} = 'meter' OR (${unit} = 'M' AND ${type} NOT IN ('service', 'weight'))`,
  `UPDATE products SET unit = 'UN', ${noScale} WHERE ${type} NOT IN ('weight', 'meter') AND ${unit} = 'G'`,
  'UPDATE products SET package_quantity = 1 WHERE COALESCE(package_quantity, 0) <= 0',
  `UPDATE products SET package_unit = CASE WHEN ${unit} IN ('KG', 'G', 'M') THEN ${unit} ELSE 'UN' END
   WHERE TRIM(COALESCE(package_unit, '')) = ''`,
  "UPDATE products SET recipe_items_json = '[]' WHERE TRIM(COALESCE(recipe_items_json, '')) = ''",
  `UPDATE products SET recipe_enabled = 0, recipe_cost = 0, recipe_items_json = '[]', recipe_stock_mode = 'auto'
   WHERE recipe_enabled = 1 AND ${type} NOT IN ('kit', 'service')
     AND LOWER(TRIM(recipe_items_json)) IN ('', '[]', 'null')`,
  'UPDATE products SET stock_in_use = 0 WHERE COALESCE(stock_in_use, -1) < 0',
  "UPDATE products SET recipe_stock_mode = 'auto' WHERE COALESCE(recipe_stock_mode, '') NOT IN ('auto', 'manual')",
  'UPDATE products SET recipe_allow_negative = 1 WHERE recipe_allow_negative IS NULL',
]

/** A random key names a variant on all computers. */
const variantKeys = `UPDATE product_variants
  SET cloud_sync_key = LOWER(HEX(RANDOMBLOB(32))), updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
  WHERE TRIM(COALESCE(cloud_sync_key, '')) = ''`

const ownOr = (column: string, productColumn: string) =>
  `${column} = COALESCE(NULLIF(TRIM(${column}), ''), TRIM(COALESCE(p.${productColumn}, '')))`

/** An item takes its product's codes only where the name leaves no doubt which product was meant. */
const tableItems = `UPDATE restaurant_table_items SET
    ${ownOr('product_cloud_sync_key', 'cloud_sync_key')},
    ${ownOr('product_barcode', 'barcode')},
    ${ownOr('product_sku', 'sku')}
  FROM (SELECT MAX(id) AS id, LOWER(TRIM(name)) AS name FROM products
    WHERE active = 1 AND COALESCE(deleted_at, '') = '' GROUP BY LOWER(TRIM(name)) HAVING COUNT(*) = 1) only
  JOIN products p ON p.id = only.id
  WHERE product_id = only.id AND LOWER(TRIM(item_name)) = only.name`

/** The kind of an invoice stands in its model or, by law, at this place of its key. */
const modelOf = `CASE WHEN TRIM(model) IN ('55', '65') THEN TRIM(model)
  WHEN LENGTH(TRIM(access_key)) = 44 THEN SUBSTR(TRIM(access_key), 21, 2) END`

const fiscal = [
  `UPDATE fiscal_documents SET document_type = CASE ${modelOf} WHEN '55' THEN 'nfe' ELSE 'nfce' END, model = ${modelOf},
     updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
   WHERE LOWER(document_type) NOT IN ('nfe', 'nfce') AND ${modelOf} IN ('55', '65')`,
  "UPDATE sales SET status = 'completed' WHERE status IN ('pending_fiscal', 'fiscal_pending')",
  // TODO(fiscal): those that were never authorized go into the queue again.
  `UPDATE sales SET requested_fiscal_environment = 'production'
   WHERE fiscal_requested = 1 AND requested_document_type IN ('nfe', 'nfce') AND TRIM(requested_fiscal_environment) = ''
     AND id NOT IN (SELECT sale_id FROM fiscal_documents
       WHERE LOWER(environment) IN ('homologation', 'homologacao', 'training', 'local'))`,
]

/** The first installations came with four products whose barcodes no scanner would have read. */
function correctDemonstrationBarcodes(db: Db): void {
  const correct = db.prepare(
    "UPDATE OR IGNORE products SET barcode = ?, updated_at = strftime('%Y-%m-%dT%H:%M:%fZ') WHERE barcode = ? AND name = ?",
  )
  correct.run('7891000000014', '7891000000011', 'Café Tradicional 500g')
  correct.run('7891000000021', '7891000000028', 'Açúcar Refinado 1kg')
  correct.run('7891000000038', '7891000000035', 'Refrigerante Cola 2L')
  correct.run('7891000000045', '7891000000042', 'Sabonete Neutro 90g')
}

/** The cloud and the other computers know a returned line by a key of its own. */
function identifyReturnLines(db: Db): void {
  try {
    db.transaction(() => {
      const blank = db
        .prepare<[], number>(
          "SELECT id FROM product_return_items WHERE TRIM(COALESCE(item_sync_uuid, '')) = '' ORDER BY id",
        )
        .pluck()
      const give = db.prepare('UPDATE product_return_items SET item_sync_uuid = ? WHERE id = ?')
      for (const id of blank.all()) give.run(randomUUID(), id)
    })()
  } catch (error) {
    console.error('Não foi possível consolidar as chaves dos itens de devolução:', messageOf(error))
  }
}
