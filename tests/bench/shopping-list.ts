/*
 * Times the shopping list twice over: asked again and again with nothing changed between, and
 * asked right after a product's stock was altered. `runLow` has to come first, as it gives the
 * list its products and suppliers.
 */
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'

const low = 2000

/** One product in 25 has run low; they come from forty suppliers. */
function runLow(db: Db): void {
  db.exec(`BEGIN;
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 40)
      INSERT INTO suppliers (name, phone, created_at, updated_at)
      SELECT 'Fornecedor ' || n, '1193000' || (1000 + n), '', '' FROM numbers;
    UPDATE products SET stock = 1, supplier_id = (SELECT min(id) + products.id % 40 FROM suppliers)
      WHERE id IN (SELECT id FROM products WHERE id % 25 = 0 LIMIT ${low});
    COMMIT`)
}

export async function measureShoppingList(line: Line, db: Db): Promise<void> {
  heading(`What to buy, with ${low} products that have run low`)
  runLow(db)
  note({ name: 'purchase-list:get', ms: await time(20, () => line.invoke('purchase-list:get')), limit: { ms: 200 } })
  const times: number[] = []
  for (let run = 1; run <= 20; run++) {
    // Products 25, 50 and so on to 500 belong to the ids that `runLow` picks from and sets to a
    // stock of 1. Going to 0 is therefore a real change, made before the clock starts.
    await line.invoke('pos:product-quick-update', { productId: 25 * run, data: { stock: 0 } })
    const begun = performance.now()
    await line.invoke('purchase-list:get')
    times.push(performance.now() - begun)
  }
  note({ name: 'The same after the stock has changed', ms: median(times), limit: { ms: 200 } })
}
