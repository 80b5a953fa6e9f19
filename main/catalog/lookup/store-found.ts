import { textOf } from '../../../common/fields'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import type { ProductRow } from '../product-rows'

/** A product or a variant, as it stands in the catalog now. */
export type Entry = { kind: 'product' | 'variant'; id: number; productId: number }
export type EntryValues = { name: string; barcode: string; image_path: string }

/** Null when it is gone or its product is deleted. */
export function currentEntry(db: Db, { kind, id }: Entry): (EntryValues & { active: number }) | null {
  const sql =
    kind === 'product'
      ? 'SELECT name, barcode, image_path, active FROM products p WHERE id = ?'
      : `SELECT v.name, v.barcode, v.image_path, v.active FROM product_variants v
         JOIN products p ON p.id = v.product_id WHERE v.id = ?`
  const row = statement<EntryValues & { active: number }>(db, `${sql} AND COALESCE(p.deleted_at, '') = ''`).get(id)
  return row ? { ...row, barcode: textOf(row.barcode), image_path: textOf(row.image_path) } : null
}

/** Gives an entry the name and photo that were found for its barcode, and has its product sent to the cloud again. */
export function storeFound(
  db: Db,
  { kind, id, productId }: Entry,
  before: EntryValues,
  after: Pick<EntryValues, 'name' | 'image_path'>,
  stamp: string,
): void {
  const table = kind === 'product' ? 'products' : 'product_variants'
  statement(db, `UPDATE ${table} SET name = ?, image_path = ?, updated_at = ? WHERE id = ?`).run(
    after.name,
    after.image_path,
    stamp,
    id,
  )
  if (after.image_path !== before.image_path) {
    const removal = kind === 'product' ? ', cloud_image_remove_pending = 0' : ''
    statement(
      db,
      `UPDATE ${table} SET cloud_image_hash = '', cloud_image_signature = '', cloud_image_url = ''${removal} WHERE id = ?`,
    ).run(id)
  }
  statement(db, "UPDATE products SET cloud_synced_at = '', updated_at = ? WHERE id = ?").run(stamp, productId)
}

/** Who made a photo or a text must be named where it is used. */
export function addAttribution(db: Db, productId: number, attribution: string): void {
  if (!attribution) return
  const row = statement<Pick<ProductRow, 'notes'>>(db, 'SELECT notes FROM products WHERE id = ?').get(productId)
  const notes = row?.notes ?? ''
  if (notes.includes(attribution)) return
  statement(db, 'UPDATE products SET notes = ? WHERE id = ?').run(
    notes ? `${notes}\n${attribution}` : attribution,
    productId,
  )
}
