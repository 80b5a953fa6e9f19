import type { Db } from '../database/connection'
import { define } from '../database/schema/define'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/**
 * Another till, an online order or a combo empties a shelf without a movement here: that something stood there is noted by
 * itself.
 */
export function rememberFilledShelves(db: Db): void {
  db.exec(`CREATE TABLE IF NOT EXISTS filled_shelves (
    product_id INTEGER PRIMARY KEY REFERENCES products(id) ON DELETE CASCADE)`)
  define(
    db,
    'TRIGGER',
    'trg_products_shelf_emptied',
    `AFTER UPDATE OF stock ON products WHEN OLD.stock > 0 AND NEW.stock <= 0 BEGIN
     INSERT OR IGNORE INTO filled_shelves (product_id) VALUES (NEW.id);
   END`,
  )
}

/** What moved that often since anything last stood there is counted by nobody any more; and a busy product has many rows. */
const lookedThrough = 1000

/**
 * Whether somebody ever counted or filled a product's shelf: typed its stock, took in a delivery, or moved goods there. Of
 * all others, such as what is cooked when it is ordered, the books know only how many were sold.
 */
export const wasEverCounted = (productId: number): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM products WHERE id = ? AND (stock > 0
       OR EXISTS (SELECT 1 FROM filled_shelves WHERE product_id = products.id)
       OR EXISTS (SELECT 1 FROM shelf_counts WHERE product_id = products.id)
       OR EXISTS (SELECT 1 FROM product_batches WHERE product_id = products.id)
       OR EXISTS (SELECT 1 FROM purchase_items WHERE product_id = products.id AND stock_applied_quantity > 0)
       OR EXISTS (SELECT 1 FROM (SELECT previous_stock, new_stock FROM stock_adjustments
                                 WHERE product_id = products.id ORDER BY id DESC LIMIT ${lookedThrough})
                  WHERE previous_stock > 0 OR new_stock > 0))`,
  ).get(productId) !== undefined
