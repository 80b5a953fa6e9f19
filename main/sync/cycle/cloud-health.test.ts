import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'

let shop: Shop
afterEach(() => shop.close())

test('the badge hears whether the cloud answers, and a silent one is no failure', async () => {
  shop = await openShop({ cloud: true })
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: true, base: shop.cloud.url })
  shop.cloud.when('/api/health', { status: 500, body: { error: 'Em manutenção' } })
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: false, error: 'Em manutenção' })
})
