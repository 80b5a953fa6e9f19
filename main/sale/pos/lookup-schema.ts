import type { Db } from '../../database/connection'
import { define } from '../../database/schema/define'

const live = "active = 1 AND COALESCE(deleted_at, '') = ''"

/** What the till needs to find a product between two scans. */
export function installProductLookup(db: Db): void {
  const byCode = (name: string, field: string) =>
    db.exec(`CREATE INDEX IF NOT EXISTS ${name} ON products (pdv_barcode_key(COALESCE(${field}, ''))) WHERE ${live}`)
  byCode('pos_barcode_515', 'barcode')
  byCode('pos_sale_unit_barcode_515', 'sale_unit_barcode')
  byCode('pos_sale_package_barcode_515', 'sale_package_barcode')
  // Few products have one of these marks, so the mark alone is the condition: see `forSale`.
  db.exec(`
    CREATE INDEX IF NOT EXISTS pos_combos ON products (id) WHERE recipe_enabled = 1;
    CREATE INDEX IF NOT EXISTS pos_favorites ON products (natural_sort_key, id) WHERE favorite = 1;
    CREATE INDEX IF NOT EXISTS pos_online_orders ON sales (online_order_id) WHERE online_order_id <> '';`)
  installRanking(db)
  installSearchChanges(db)
}

/**
 * Every product with how much of it was ever sold, in the order of the best sellers. Summing that up from years of sales
 * takes a second, so the sum is kept while sales are written; what else decides the order stands beside it, for one index
 * to hold it all.
 */
function installRanking(db: Db): void {
  const known = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'pos_ranking'").get()
  db.exec(`
    CREATE TABLE IF NOT EXISTS pos_ranking (
      product_id INTEGER PRIMARY KEY, quantity REAL NOT NULL DEFAULT 0, favorite, natural_sort_key, for_sale);
    CREATE INDEX IF NOT EXISTS pos_ranking_order
      ON pos_ranking (quantity DESC, favorite DESC, natural_sort_key, product_id) WHERE for_sale = 1;`)

  const columns = 'favorite, natural_sort_key, for_sale'
  const shown = "p.favorite = 1, p.natural_sort_key, p.active = 1 AND COALESCE(p.deleted_at, '') = ''"
  // Read from the table: another trigger may have changed the row since.
  const current = `FROM products p WHERE p.id = NEW.id`
  // Sums of thousandths leave a trace behind, which would rank what was never sold.
  const add = (row: string, sign: string) =>
    `UPDATE pos_ranking SET quantity = ROUND(quantity ${sign} ${row}.quantity, 3) WHERE product_id = ${row}.product_id
       AND (SELECT status FROM sales WHERE id = ${row}.sale_id) = 'completed';`
  const addSale = (sign: string) =>
    `UPDATE pos_ranking SET quantity = ROUND(quantity ${sign} i.sold, 3)
       FROM (SELECT product_id, sum(quantity) AS sold FROM sale_items WHERE sale_id = NEW.id GROUP BY product_id) i
       WHERE pos_ranking.product_id = i.product_id;`
  const triggers = {
    pos_ranking_insert: `AFTER INSERT ON products BEGIN DELETE FROM pos_ranking WHERE product_id = NEW.id;
      INSERT INTO pos_ranking (product_id, ${columns}) SELECT p.id, ${shown} ${current}; END`,
    pos_ranking_update: `AFTER UPDATE OF favorite, natural_sort_key, active, deleted_at ON products
      BEGIN UPDATE pos_ranking SET (${columns}) = (SELECT ${shown} ${current}) WHERE product_id = NEW.id; END`,
    pos_ranking_delete: 'AFTER DELETE ON products BEGIN DELETE FROM pos_ranking WHERE product_id = OLD.id; END',
    pos_sold_insert: `AFTER INSERT ON sale_items BEGIN ${add('NEW', '+')} END`,
    pos_sold_delete: `AFTER DELETE ON sale_items BEGIN ${add('OLD', '-')} END`,
    pos_sold_update: `AFTER UPDATE OF product_id, quantity, sale_id ON sale_items
      BEGIN ${add('OLD', '-')} ${add('NEW', '+')} END`,
    pos_sold_completed: `AFTER UPDATE OF status ON sales
      WHEN NEW.status = 'completed' AND OLD.status IS NOT 'completed' BEGIN ${addSale('+')} END`,
    pos_sold_undone: `AFTER UPDATE OF status ON sales
      WHEN OLD.status = 'completed' AND NEW.status IS NOT 'completed' BEGIN ${addSale('-')} END`,
  }
  for (const [name, body] of Object.entries(triggers)) define(db, 'TRIGGER', name, body)
  if (known) return
  db.exec(`INSERT INTO pos_ranking (product_id, ${columns}, quantity)
    SELECT p.id, ${shown}, COALESCE(s.sold, 0) FROM products p LEFT JOIN (
      SELECT i.product_id, ROUND(sum(i.quantity), 3) AS sold FROM sale_items i JOIN sales s ON s.id = i.sale_id
      WHERE s.status = 'completed' GROUP BY i.product_id) s ON s.product_id = p.id`)
}

/**
 * Puts a product at the end of the list of changed ones; part of a trigger. An "OR REPLACE" would not do: the policy of
 * the statement that fired the trigger takes its place, and the change goes by unnoticed.
 */
export const noteSearchChange = (id: string): string =>
  `DELETE FROM pos_search_changes WHERE product_id = ${id}; INSERT INTO pos_search_changes (product_id) VALUES (${id});`

/** The search keeps every product's text in memory; this names the products whose text it has to read again. */
function installSearchChanges(db: Db): void {
  const texts = `name, barcode, sku, scale_code, sale_unit_barcode, sale_package_barcode, category, brand,
    fashion_collection, fashion_gender, active, deleted_at`
  db.exec(
    'CREATE TABLE IF NOT EXISTS pos_search_changes (seq INTEGER PRIMARY KEY AUTOINCREMENT, product_id INTEGER UNIQUE)',
  )
  const note = (name: string, event: string, id: string) =>
    define(db, 'TRIGGER', `pos_search_${name}`, `AFTER ${event} BEGIN ${noteSearchChange(id)} END`)
  note('insert', 'INSERT ON products', 'NEW.id')
  note('delete', 'DELETE ON products', 'OLD.id')
  note('update', `UPDATE OF ${texts} ON products`, 'NEW.id')
  note('variant_insert', 'INSERT ON product_variants', 'NEW.product_id')
  note('variant_delete', 'DELETE ON product_variants', 'OLD.product_id')
  note('variant_update', 'UPDATE OF name, sku, barcode, active ON product_variants', 'NEW.product_id')
}
