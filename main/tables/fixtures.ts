import { julianaPin, openShop, type Shop, type ShopOptions } from '../../tests/shop'
import { pinHashOf } from '../access/operators/pin-hash'
import { stockProduct } from '../sale/sale-fixtures'

export const marcosPin = '4321'

/** A snack bar with two cashiers, Juliana and Marcos, who may serve tables. Nobody has opened a drawer yet. */
export async function openSnackBar(options: ShopOptions = {}): Promise<Shop> {
  const shop = await openShop({ login: julianaPin, at: '2026-07-31T21:00:00.000Z', ...options })
  const rights = '["sell","cash","tables","table_partial_payment"]'
  shop.db.prepare('UPDATE users SET permissions_json = ? WHERE username = ?').run(rights, 'juliana')
  shop.db
    .prepare(
      `INSERT INTO users (name, username, pin_hash, role, permissions_json, created_at, updated_at)
       VALUES ('Marcos', 'marcos', ?, 'cashier', ?, '', '')`,
    )
    .run(pinHashOf(marcosPin), rights)
  shop.login(options.login ?? julianaPin)
  return shop
}

/** Puts dishes on a table, in the order given, a second apart. */
export function serve(shop: Shop, tableId: number, dishes: Record<string, [quantity: number, price: number]>): void {
  const put = shop.db.prepare(
    `INSERT INTO restaurant_table_items (table_id, product_id, item_name, quantity, unit_price, total, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, '')`,
  )
  for (const [name, [quantity, price]] of Object.entries(dishes)) {
    shop.clock.advance(1000)
    put.run(tableId, stockProduct({ name, price }), name, quantity, price, quantity * price, new Date().toISOString())
  }
  shop.db.prepare("UPDATE restaurant_tables SET status = 'occupied', opened_at = 'x' WHERE id = ?").run(tableId)
}
