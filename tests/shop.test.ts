import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from './shop'

let shop: Shop
afterEach(() => shop.close())

test('a shop is open within milliseconds, with its people, and each has a database of its own', async () => {
  shop = await openShop({ settings: { company_name: 'Mercearia' }, at: '2026-03-10T15:00:00Z' })
  expect(shop.login('5678')).toMatchObject({ name: 'Juliana', role: 'cashier' })
  expect(await shop.invoke('settings:business-clock')).toMatchObject({ date: '2026-03-10', time: '12:00:00' })
  shop.clock.advance(90_000)
  expect(await shop.invoke('settings:business-clock')).toMatchObject({ time: '12:01:30' })
  shop.db.prepare('DELETE FROM users').run()
  shop.close()

  const started = performance.now()
  shop = await openShop()
  expect(performance.now() - started).toBeLessThan(500)
  expect(shop.db.prepare('SELECT COUNT(*) FROM users').pluck().get()).toBe(2)
})
