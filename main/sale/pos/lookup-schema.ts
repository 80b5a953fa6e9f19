import type { Db } from '../../database/connection'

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
  installSoldQuantities(db)
  installSearchChanges(db)
}

/**
 * How much of each product was ever sold. Summing it up from years of sales takes a second, so the sum is kept while
 * sales are written.
 */
function installSoldQuantities(db: Db): void {
  const known = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'pos_sold_quantities'").get()
  const add = (row: string, sign: string) =>
    `INSERT INTO pos_sold_quantities (product_id, quantity)
       SELECT ${row}.product_id, ${sign}${row}.quantity WHERE ${row}.product_id IS NOT NULL
         AND (SELECT status FROM sales WHERE id = ${row}.sale_id) = 'completed'
       ON CONFLICT (product_id) DO UPDATE SET quantity = quantity + excluded.quantity;`
  const addSale = (sign: string) =>
    `INSERT INTO pos_sold_quantities (product_id, quantity)
       SELECT product_id, ${sign}sum(quantity) FROM sale_items
       WHERE sale_id = NEW.id AND product_id IS NOT NULL GROUP BY product_id
       ON CONFLICT (product_id) DO UPDATE SET quantity = quantity + excluded.quantity;`
  db.exec(`
    CREATE TABLE IF NOT EXISTS pos_sold_quantities (product_id INTEGER PRIMARY KEY, quantity REAL NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS pos_best_sellers ON pos_sold_quantities (quantity DESC);
    CREATE TRIGGER IF NOT EXISTS pos_sold_insert AFTER INSERT ON sale_items BEGIN ${add('NEW', '')} END;
    CREATE TRIGGER IF NOT EXISTS pos_sold_delete AFTER DELETE ON sale_items BEGIN ${add('OLD', '-')} END;
    CREATE TRIGGER IF NOT EXISTS pos_sold_update AFTER UPDATE OF product_id, quantity, sale_id ON sale_items
      BEGIN ${add('OLD', '-')} ${add('NEW', '')} END;
    CREATE TRIGGER IF NOT EXISTS pos_sold_completed AFTER UPDATE OF status ON sales
      WHEN NEW.status = 'completed' AND OLD.status IS NOT 'completed' BEGIN ${addSale('')} END;
    CREATE TRIGGER IF NOT EXISTS pos_sold_undone AFTER UPDATE OF status ON sales
      WHEN OLD.status = 'completed' AND NEW.status IS NOT 'completed' BEGIN ${addSale('-')} END;`)
  if (!known)
    db.exec(`INSERT INTO pos_sold_quantities
      SELECT i.product_id, sum(i.quantity) FROM sale_items i JOIN sales s ON s.id = i.sale_id
      WHERE s.status = 'completed' AND i.product_id IS NOT NULL GROUP BY i.product_id`)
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
  const note = (id: string) => `BEGIN ${noteSearchChange(id)} END;`
  db.exec(`
    CREATE TABLE IF NOT EXISTS pos_search_changes (seq INTEGER PRIMARY KEY AUTOINCREMENT, product_id INTEGER UNIQUE);
    CREATE TRIGGER IF NOT EXISTS pos_search_insert AFTER INSERT ON products ${note('NEW.id')}
    CREATE TRIGGER IF NOT EXISTS pos_search_delete AFTER DELETE ON products ${note('OLD.id')}
    CREATE TRIGGER IF NOT EXISTS pos_search_update AFTER UPDATE OF ${texts} ON products ${note('NEW.id')}
    CREATE TRIGGER IF NOT EXISTS pos_search_variant_insert AFTER INSERT ON product_variants ${note('NEW.product_id')}
    CREATE TRIGGER IF NOT EXISTS pos_search_variant_delete AFTER DELETE ON product_variants ${note('OLD.product_id')}
    CREATE TRIGGER IF NOT EXISTS pos_search_variant_update
      AFTER UPDATE OF name, sku, barcode, active ON product_variants ${note('NEW.product_id')}`)
}
