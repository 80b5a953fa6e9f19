/*
 * Checks that the low-stock count sent to the phones agrees with the alerts that the shop builds
 * from the same products. Each test gets a till of its own, which is closed afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../../tests/shop'
import { inTurns } from '../../../frame/turns'
import { openTill, putIntoKit, stockProduct } from '../../../sale/sale-fixtures'
import { refreshLowStockAlerts } from '../../../stock/alerts/refresh'
import { mobileSnapshot } from './mobile'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

test('the phone counts as low what the shop’s own list does', async () => {
  const oil = stockProduct({ name: 'Óleo', stock: 20 })
  // Stock 0 alone does not make a product low: neither this one, tied to the oil as a kit, nor the
  // service below may be counted.
  putIntoKit(stockProduct({ name: 'Troca de óleo', stock: 0 }), oil)
  stockProduct({ name: 'Mão de obra', product_type: 'service', stock: 0 })
  stockProduct({ name: 'Filtro', stock: 2 })
  // Its own minimum decides: 9 is not above 10.
  stockProduct({ name: 'Vela', stock: 9, min_stock: 10 })
  expect(refreshLowStockAlerts().map(({ name }) => name)).toEqual(['Filtro', 'Vela'])
  expect(await inTurns(mobileSnapshot(false))).toMatchObject({ lowStockCount: 2 })
})
