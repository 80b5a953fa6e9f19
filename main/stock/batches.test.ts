/*
 * Sells a lot of 1 in ten parts of 0.1 and then cancels the sale line, checking the quantity and
 * status of the lot after each stage.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { stockProduct } from '../sale/sale-fixtures'
import { allocateProductBatches, restoreSaleItemBatches } from './batches'

let shop: Shop
afterEach(() => shop.close())

test('a lot that is sold in small parts ends empty, and comes back whole', async () => {
  shop = await openShop()
  // Without lot_control the allocation would find no lot to take from.
  const cheese = stockProduct({ name: 'Queijo', lot_control: 1 })
  shop.db.exec(`
    INSERT INTO product_batches (product_id, available_quantity, created_at, updated_at) VALUES (${cheese}, 1, '', '');
    INSERT INTO sales (id, number, subtotal, total, payment_method, created_at) VALUES (1, '1', 0, 0, 'cash', '');
    INSERT INTO sale_items (id, sale_id, description, quantity, unit_price, cost, total) VALUES (1, 1, '', 1, 0, 0, 0)`)
  const lot = () => shop.db.prepare('SELECT status, available_quantity FROM product_batches').raw().get()

  // Plain floating point would leave about 1.4e-16 after ten subtractions, and the lot would stay
  // active. Rounding each update to nine places makes it 0.
  for (let sold = 0; sold < 10; sold++) allocateProductBatches(cheese, 0.1, 1)
  expect(lot()).toEqual(['depleted', 0])
  expect(allocateProductBatches(cheese, 0.1, 1)).toEqual([])
  restoreSaleItemBatches(1)
  expect(lot()).toEqual(['active', 1])
})
