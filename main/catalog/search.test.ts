/*
 * Checks the catalog search against a real shop database: which texts and codes it finds, and that
 * it notices changes made by plain SQL, including those rolled back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { catalogRevision } from '../database/caches/catalog-revision'
import { stockProduct } from '../sale/sale-fixtures'
import { searchProductIds } from './search'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

test('a product is found by any of its words and codes, and by what changed a moment ago', () => {
  const coffee = stockProduct({ name: 'Café Açaí 500g', subcategory: 'Grãos', location: 'Gôndola 7', barcode: '78910' })
  stockProduct({ name: 'Chá', scale_code: '42' })
  // “891” sits in the middle of the barcode, so any part of a code matches. “açaí 42” finds
  // nothing because its words belong to two products, and an empty search finds both.
  expect(['ACAI cafe', '891', 'graos gondola', 'açaí 42', ''].map(searchProductIds)).toEqual([
    [coffee],
    [coffee],
    [coffee],
    [],
    [1, 2],
  ])
  shop.db.exec(`INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (1, 'F', '', '');
    INSERT INTO supplier_products (supplier_id, product_id, supplier_code, created_at, updated_at) VALUES (1, 2, 'XK9', '', '')`)
  expect(searchProductIds('xk9')).toEqual([2])
  const revision = Number(catalogRevision(shop.db))
  shop.db.exec("UPDATE products SET scale_code = '43', stock = 1 WHERE id = 2")
  expect([searchProductIds('43'), Number(catalogRevision(shop.db))]).toEqual([[2], revision + 1])

  // The open savepoint makes the search work on a copy, so the rollback leaves no trace of “Mate”
  // in the kept texts.
  shop.db.exec("SAVEPOINT trial; UPDATE products SET name = 'Mate' WHERE id = 2")
  expect(searchProductIds('mate')).toEqual([2])
  shop.db.exec('ROLLBACK TO trial; RELEASE trial')
  expect([searchProductIds('mate'), searchProductIds('cha')]).toEqual([[], [2]])
})
