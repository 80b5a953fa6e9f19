import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../tests/shop'
import { openSnackBar, serve } from './fixtures'
import { openTableRows } from './rows'
import { takeOverBills } from './take-over'
import { tableSource } from './travel'

let shop: Shop
beforeEach(async () => {
  shop = await openSnackBar()
  for (const id of [1, 2])
    shop.db
      .prepare("INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (?, ?, ?, 'x', '')")
      .run(id, String(id), `Mesa ${id}`)
})
afterEach(() => shop.close())

const bills = () => openTableRows().map(({ code, status, item_count, total }) => [code, status, item_count, total])

test('a Host that was put back from the noon’s copy has the bills of the evening: nobody pays twice, or not at all', () => {
  serve(shop, 1, { Prato: [1, 60] })
  serve(shop, 2, { Suco: [2, 10] })
  // What happens after the copy, and is told before the disk dies.
  shop.db.exec('SAVEPOINT noon')
  shop.db.exec(`UPDATE restaurant_table_items SET status = 'completed' WHERE table_id = 1;
    UPDATE restaurant_tables SET status = 'available' WHERE id = 1;
    UPDATE restaurant_table_items SET quantity = 3, total = 30 WHERE table_id = 2`)
  serve(shop, 2, { Café: [1, 5] })
  const told = [...(tableSource as { read(): Iterable<Record<string, unknown>[]> }).read()].flat()
  const copiedAt = new Date().toISOString()
  const evening = bills()
  shop.db.exec('ROLLBACK TO noon; RELEASE noon')
  expect(bills()).not.toEqual(evening)

  // An exchange that was cut off begins anew.
  for (let time = 0; time < 2; time++) takeOverBills(told, copiedAt)
  expect(bills()).toEqual(evening)
})
