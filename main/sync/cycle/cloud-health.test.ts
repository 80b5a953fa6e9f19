/*
 * Checks what cloud:health answers when the probe succeeds, when it fails, and when it fails
 * shortly after a successful exchange.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'

let shop: Shop
afterEach(() => shop.close())

test('the badge hears whether the cloud answers, and a silent one is no failure', async () => {
  shop = await openShop({ cloud: true, login: julianaPin })
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: true, base: shop.cloud.url })
  shop.cloud.when('/api/health', { status: 500, body: { error: 'Em manutenção' } })
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: false, error: 'Em manutenção' })
})

// The last exchange lies 60 seconds back, within the limit of 120, so the failed probe becomes a
// warning. Once the clock has moved on by 120 seconds it lies 180 back, and the same failure
// counts.
test('what was exchanged a minute ago counts for more than one slow question', async () => {
  shop = await openShop({ cloud: true, login: julianaPin, at: '2026-03-02T12:00:00Z' })
  shop.cloud.when('/api/health', { status: 500, body: { error: 'Em manutenção' } })
  setSetting('background_sync_last_success_at', '2026-03-02T11:59:00.000Z')
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: true, degraded: true, warning: 'Em manutenção' })
  shop.clock.advance(120_000)
  expect(await shop.invoke('cloud:health')).toMatchObject({ ok: false })
})
