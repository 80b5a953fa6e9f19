/*
 * Checks how the shop decides whether it has an online store, and what becomes of settings the
 * cloud doesn't have yet. The tests write the cached settings, the cloud's answer and the
 * `storefront_pending_…` settings directly, then read the combined result. The later ones also run
 * `flushStorefrontPending` and look at what the cloud was sent.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { openShop, type Shop } from '../../tests/shop'
import { writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { getSetting, setSetting } from '../frame/settings'
import { flushStorefrontPending } from './pending'
import {
  cachedStorefrontProvisioning,
  cacheStorefrontProvisioning,
  requireStorefrontCreated,
  storefrontOnlineReady,
} from './provisioning'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true })
})
afterEach(() => shop.close())

// Each row is the cached settings, the cloud's answer and the expected result. Without an answer,
// `enabled` needs a slug beside it, while `provisionedAt` is enough alone. A plain `created:
// false` outweighs settings that look like a store, and the text '0' counts as no.
test.each<[Fields, Fields | null, boolean]>([
  [{}, null, false],
  [{ enabled: 1, slug: 'loja' }, null, true],
  [{ enabled: 1 }, null, false],
  [{ provisionedAt: '2026-01-02' }, null, true],
  [{ enabled: 1, slug: 'loja' }, { created: false }, false],
  [{}, { module: { created: true } }, true],
  [{}, { created: '0' }, false],
])('with the settings %j and the answer %j there is a store: %s', (config, answer, created) => {
  writeFastRemoteCache('storefront_config', config)
  if (answer) cacheStorefrontProvisioning(answer)
  // Both ways of asking must agree in each row.
  expect([storefrontOnlineReady(), cachedStorefrontProvisioning().created]).toEqual([created, created])
})

test('without a store it says why', () => {
  expect(requireStorefrontCreated).toThrow('Clique em Criar loja online')
  // The same shop passes through three states here, so the order of these lines matters: no store,
  // one that was asked for, one that exists.
  setSetting('storefront_pending_create', '1')
  expect(requireStorefrontCreated).toThrow('aguardando conexão')
  cacheStorefrontProvisioning({ created: true })
  expect(requireStorefrontCreated()).toMatchObject({ created: true, canCreate: false, creationPending: false })
})

test('what is known already is not written again, and an answer that is stored again doesn’t grow', () => {
  const answer = { created: true, slug: 'loja', config: { trade_name: 'Loja' } }
  const first = cacheStorefrontProvisioning(answer)
  // SQLite counts the rows changed on this connection since it was opened, so an equal count means
  // that nothing was written.
  const writes = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = writes()
  cacheStorefrontProvisioning(answer)
  expect(writes()).toBe(before)
  // Feeds the stored result back in as an answer. Neither the nested `provisioning` nor `queued`
  // may end up in the stored settings.
  cacheStorefrontProvisioning({ config: { ...first.config, provisioning: first, queued: false } })
  expect(getSetting('fast_remote_storefront_config')).toBe('{"trade_name":"Loja","created":true}')
})

test('an unsent setting of the store wins over what the cloud says, until the cloud has it', async () => {
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  setSetting('storefront_pending_config', JSON.stringify({ trade_name: 'Nova', provisioning: {} }))
  cacheStorefrontProvisioning({ created: true, config: { trade_name: 'Velha' } })
  expect(getSetting('fast_remote_storefront_config')).toContain('Nova')

  const config = { trade_name: 'Nova', slug: 'nova', enabled: 1 }
  shop.cloud.when('/api/storefront/config', { status: 200, body: { config } })
  await flushStorefrontPending()
  const sent = shop.cloud.calls.at(-1)?.body
  expect(sent).toMatchObject({ trade_name: 'Nova' })
  expect(sent).not.toHaveProperty('provisioning')
  // After the flush nothing waits any more, and the cloud's answer has taken over: its slug is
  // there, and `enabled: 1` reads as true.
  expect([getSetting('storefront_pending_config'), cachedStorefrontProvisioning()]).toMatchObject([
    ...['', { slug: 'nova', enabled: true }],
  ])
})

test('a pass that began for another company sends nothing', async () => {
  setSetting('storefront_pending_waiters', '[{"name":"Léo"}]')
  // Not awaited on purpose: the token has to change while the pass is under way.
  const pass = flushStorefrontPending()
  setSetting('auth_token', 'outra')
  await expect(pass).rejects.toMatchObject({ code: 'ACCOUNT_SWITCHED' })
  expect(shop.cloud.calls).toEqual([])
})
