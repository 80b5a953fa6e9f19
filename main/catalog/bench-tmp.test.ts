/*
 * Fills a shop with 50,000 products and prints how long the conflict checks and a price update
 * take on average. No duration is asserted, so only an error or the 100-second limit fails it.
 */
import { expect, test } from 'vitest'
import { openShop, ritaPin } from '../../tests/shop'
import { products } from '../database/schema/catalog'
import { insertRow } from '../sale/rows'
import { findProductBarcodeConflict, findProductNameConflict } from './conflicts'
import { assertUnique } from './codes/identity'
test('speed', async () => {
  const shop = await openShop({ login: ritaPin })
  const t0 = performance.now()
  const s = '2026-07-31T12:00:00.000Z'
  // One transaction spares a commit per row. Every hundredth product carries a fraction barcode,
  // 500 in all, so the barcode check has such lists to search too.
  shop.db.transaction(() => { for (let i = 0; i < 50000; i++) insertRow(shop.db, products, { name: `Produto ${i}`, sku: `S${i}`, barcode: String(7890000000000 + i), price: 10, cost: 4, stock: 5, created_at: s, updated_at: s, fraction_options_json: i % 100 ? '[]' : '[{"barcode":"f' + i + '"}]' }) })()
  console.log('insert per row ms', (performance.now() - t0) / 50000)
  const time = (n: string, f: (i: number) => void) => { const t = performance.now(); for (let i = 0; i < 200; i++) f(i); console.log(n, (performance.now() - t) / 200) }
  // None of the values looked up is stored, so these three time the search that finds nothing.
  time('barcode conflict', i => findProductBarcodeConflict('99' + i))
  time('name conflict', i => findProductNameConflict('novo ' + i))
  time('unique', i => assertUnique({ sku: 'n' + i, barcode: '99' + i }))
  time('update price', i => shop.db.prepare('UPDATE products SET price = ? WHERE id = ?').run(i, i + 1))
  expect(1).toBe(1)
  await shop.close()
}, 100000)
