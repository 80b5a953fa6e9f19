/*
 * Checks the life of a low-stock alert against a real shop database, the replenishment that starts
 * from an alert, and the arithmetic of the purchase recommendation. The steps inside a test build
 * on each other: stock, alert status and settings carry over from one expectation to the next.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { smartPurchaseRecommendation } from './recommendation'
import { currentLowStockAlertRows, refreshLowStockAlerts, refreshLowStockAlertsForProducts } from './refresh'

let shop: Shop
afterEach(() => shop?.close())

test('an alert opens, stays seen while the product is low, and opens anew after the next shortage', async () => {
  shop = await openShop()
  const { db } = shop
  const rice = stockProduct({ name: 'Arroz', stock: 3 })
  stockProduct({ name: 'Café', stock: 1, min_stock: 10 })
  stockProduct({ name: 'Sal', stock: -1 })
  stockProduct({ name: 'Leite', stock: 4 })
  stockProduct({ name: 'Frete', stock: 0, product_type: 'service' })
  stockProduct({ name: 'Cesta', stock: 0, recipe_enabled: 1 })
  // Sal is gone, so it leads although Café lacks more: 10 - 1 = 9 against 3 - (-1) = 4. Arroz, at
  // exactly its threshold, is low as well.
  expect(refreshLowStockAlerts().map(({ name, threshold }) => [name, threshold])).toEqual([
    ['Sal', 3],
    ['Café', 10],
    ['Arroz', 3],
  ])
  // SQLite counts here the rows that this connection has changed, so an equal figure shows that
  // the second refresh wrote nothing.
  const changes = () => db.prepare('SELECT total_changes()').pluck().get()
  const before = changes()
  refreshLowStockAlerts()
  expect(changes()).toBe(before)

  const status = () => db.prepare('SELECT status FROM stock_alerts WHERE product_id = ?').pluck().get(rice)
  const stocked = (stock: number) => {
    db.prepare('UPDATE products SET stock = ? WHERE id = ?').run(stock, rice)
    refreshLowStockAlertsForProducts([rice])
    return status()
  }
  db.exec("UPDATE stock_alerts SET status = 'seen'")
  // With a threshold of 3, a stock of 2 keeps the seen mark, 3.5 resolves the alert, and 3 is a
  // new shortage that nobody has seen.
  expect([stocked(2), stocked(3.5), stocked(3)]).toEqual(['seen', 'resolved', 'open'])

  setSetting('low_stock_alert_enabled', '0')
  expect([refreshLowStockAlerts(), currentLowStockAlertRows(), status()]).toEqual([[], [], 'disabled'])
  setSetting('low_stock_alert_enabled', '1')
  expect(refreshLowStockAlerts()).toHaveLength(3)
})

test('from its alert more of a product is put into the stock, where it has one', async () => {
  shop = await openShop({ login: ritaPin })
  const rice = stockProduct({ name: 'Arroz', stock: 1 })
  const shirt = stockProduct({ name: 'Camisa', stock: 0 })
  stockVariant({ product_id: shirt, name: 'M', stock: 0 })
  const { alerts } = await shop.invoke('stock-alerts:list')
  // A product keeps its one alert row, so these ids from the first list still work after an alert
  // is resolved.
  const idOf = (product: number) => alerts.find(({ product_id }) => product_id === product)!.id
  expect(await shop.invoke('stock-alerts:seen', { id: idOf(rice) })).toMatchObject({
    alerts: [
      { name: 'Camisa', status: 'open' },
      { name: 'Arroz', status: 'seen' },
    ],
  })
  const replenish = (id: number, quantity: string) => shop.invoke('stock-alerts:replenish', { id, quantity })
  expect(await replenish(idOf(rice), '2,5')).toMatchObject({ product: { stock: 3.5 }, alerts: [{ name: 'Camisa' }] })
  expect(shop.db.prepare('SELECT quantity, reason, sync_eligible FROM stock_adjustments').raw().all()).toEqual([
    [2.5, 'Reposição manual', 1],
  ])
  await expect(replenish(idOf(rice), '-2')).rejects.toThrow('Informe a quantidade reposta.')
  await expect(replenish(idOf(shirt), '1')).rejects.toThrow('Camisa: selecione a variação recebida.')
  await expect(replenish(99, '1')).rejects.toThrow('Alerta não encontrado.')

  shop.db.exec(`UPDATE products SET stock = 1 WHERE id = ${rice}`)
  // At a stock of 2 the resolved alert would open again, and this trigger makes that write fail.
  // The goods must arrive all the same.
  shop.db.exec("CREATE TRIGGER broken BEFORE UPDATE ON stock_alerts BEGIN SELECT RAISE(ABORT, 'broken'); END")
  expect(await replenish(idOf(rice), '1')).toMatchObject({ product: { stock: 2 } })
})

// The expected values follow the order of the result's fields: low or not, threshold, target,
// quantity to buy. A stock of 2.4 with a minimum of 3 has the target 6, and its gap of 3.6 becomes
// 4 whole pieces.
test.each([
  [{ stock: 1 }, 3, [true, 3, 6, 5]],
  [{ stock: 2.5, min_stock: 2.5, unit: 'kg' }, 3, [true, 2.5, 5, 2.5]],
  [{ stock: 4, min_stock: 5, max_stock: 20 }, 3, [true, 5, 20, 16]],
  [{ stock: 4, min_stock: 5, max_stock: 4 }, 3, [true, 5, 10, 6]],
  [{ stock: 0 }, 0, [true, 0, 1, 1]],
  [{ stock: 0, unit: 'KG' }, 0, [true, 0, 0.001, 0.001]],
  [{ stock: -2 }, 3, [true, 3, 6, 8]],
  [{ stock: 3.0000005, min_stock: 3 }, 3, [true, 3, 6, 3]],
  [{ stock: 2.4, min_stock: 3 }, 3, [true, 3, 6, 4]],
  [{ stock: 1.2345, unit: 'KG' }, 3, [true, 3, 6, 4.766]],
  [{ stock: 90 }, 3, [false, 3, 6, 1]],
])('of %j, with %d as the shop’s minimum', (product, threshold, expected) => {
  expect(Object.values(smartPurchaseRecommendation(product, threshold))).toEqual(expected)
})
