import { foldSearchText } from '../../common/text'
import type { Db } from '../database/connection'
import { define } from '../database/schema/define'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { noteSearchChange } from '../sale/pos/lookup-schema'
import { SearchableTexts } from './searchable-texts'

const raise = "BEGIN UPDATE local_query_revisions452 SET revision = revision + 1 WHERE name = 'catalog-text'; END"

/**
 * The till's search already notes the products whose text changed. What only the back office searches joins that list,
 * and a new scale code counts as a change of the catalog's text too.
 */
export function installCatalogSearch(db: Db): void {
  const partCodes = ['part_number', 'manufacturer_code', 'oem_code', 'cross_reference']
  const differs = (columns: readonly string[]) =>
    columns.map(column => `OLD.${column} IS NOT NEW.${column}`).join(' OR ')
  const whenChanged = (columns: readonly string[], noted: string) =>
    `AFTER UPDATE OF ${columns.join(', ')} ON products WHEN ${differs(columns)} ${noted}`
  const triggers = {
    search_scale_code526: whenChanged(['scale_code'], raise),
    catalog_search_place: whenChanged(['subcategory', 'location'], `BEGIN ${noteSearchChange('NEW.id')} END`),
    catalog_search_part_codes: whenChanged(partCodes, `BEGIN ${noteSearchChange('NEW.id')} END`),
    catalog_search_supplier_insert: `AFTER INSERT ON supplier_products BEGIN ${noteSearchChange('NEW.product_id')} END`,
    catalog_search_supplier_delete: `AFTER DELETE ON supplier_products BEGIN ${noteSearchChange('OLD.product_id')} END`,
    catalog_search_supplier_update: `AFTER UPDATE OF product_id, supplier_code, active ON supplier_products
      BEGIN ${noteSearchChange('OLD.product_id')} ${noteSearchChange('NEW.product_id')} END`,
  }
  for (const [name, body] of Object.entries(triggers)) define(db, 'TRIGGER', name, body)
}

type Row = { id: number; text: string }
type Known = { db: Db; seq: number; texts: SearchableTexts }

/** Every product's searchable text, deleted ones included: which of them count is the asker's matter. */
let known: Known | null = null

export const forgetCatalogTexts = (): void => {
  known = null
}

const read = (db: Db, ids: readonly number[] | null): Row[] =>
  statement<Row>(
    db,
    `SELECT id, concat_ws(char(10), name, barcode, sku, category, subcategory, brand, location, scale_code,
       sale_unit_barcode, sale_package_barcode, part_number, manufacturer_code, oem_code, cross_reference,
       (SELECT group_concat(supplier_code, ' ') FROM supplier_products s WHERE s.product_id = products.id AND s.active = 1),
       id) AS text
     FROM products ${ids ? 'WHERE id IN (SELECT value FROM json_each(?))' : ''}`,
  ).all(...(ids ? [JSON.stringify(ids)] : []))

/** Above this many changes, as after an import, reading everything again is quicker. */
const mostSingleChanges = 2000

function currentTexts(): SearchableTexts {
  const { db } = state
  const seq = statement<{ seq: number }>(db, 'SELECT COALESCE(max(seq), 0) AS seq FROM pos_search_changes').get()!.seq
  if (known?.db === db && known.seq === seq) return known.texts

  const changed =
    known?.db === db &&
    statement<{ id: number }>(db, 'SELECT product_id AS id FROM pos_search_changes WHERE seq > ?').all(known.seq)
  const ids = known && changed && changed.length <= mostSingleChanges ? changed.map(({ id }) => id) : null
  // What is read within a transaction may still be taken back, so it goes into a copy that nobody keeps.
  const texts = !ids ? new SearchableTexts() : db.inTransaction ? known!.texts.copy() : known!.texts
  for (const id of ids ?? []) texts.delete(id)
  for (const { id, text } of read(db, ids)) texts.set(id, foldSearchText(text))
  if (!db.inTransaction) known = { db, seq, texts }
  return texts
}

/** The products that hold every word somewhere in their names, codes, categories or supplier codes. */
export function searchProductIds(search: unknown): number[] {
  const words = [...new Set(foldSearchText(search).split(/\s+/).filter(Boolean))].slice(0, 12)
  return currentTexts().withAll(words)
}
