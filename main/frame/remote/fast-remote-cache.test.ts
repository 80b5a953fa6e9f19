/*
 * Runs the refresh against the real settings of a test shop, then once more with a bare context
 * and a clock made of a number. The first tests follow an answer into the store and to the page,
 * or see it dropped; the last checks the length of the rests.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { setSetting } from '../settings'
import { readFastRemoteCache, refreshFastRemote, writeFastRemoteCache } from './fast-remote-cache'
import { createRemoteRefresh } from './refresh'

let shop: Shop
beforeEach(async () => {
  // Without a token the refresh counts as offline and asks nothing.
  shop = await openShop({ settings: { auth_token: 'sessão' } })
})
afterEach(() => shop.close())

test('a newer answer is stored and told once; an equal one is not', async () => {
  expect(readFastRemoteCache('order_messages_42', { rows: [] })).toEqual({ rows: [] })
  const ask = () => refreshFastRemote('order_messages_42', async () => ({ rows: ['Oi'] }))
  // The second call gets the promise of the first, so both report a change while the pushes below
  // show a single one.
  expect(await Promise.all([ask(), ask()])).toEqual([{ changed: true }, { changed: true }])
  expect(await ask()).toEqual({ skipped: 'cooldown' })
  shop.clock.advance(2000)
  expect(await ask()).toEqual({ changed: false })
  // The rest doesn't last until a clock that was set back has caught up.
  shop.clock.advance(-3_600_000)
  expect(await ask()).toEqual({ changed: false })
  expect(shop.pushes).toMatchObject([
    { channel: 'fast-remote:updated', payload: { key: 'order_messages_42', value: { rows: ['Oi'] } } },
    { channel: 'storefront:order-messages-updated', payload: { id: 42, rows: ['Oi'] } },
  ])
  setSetting('fast_remote_broken', '{')
  expect(readFastRemoteCache('broken', 'nada')).toBe('nada')
})

test.each([
  ['local-edit', () => writeFastRemoteCache('store', 'aqui'), 'aqui'],
  ['account-changed', () => setSetting('auth_token', 'outra'), 'antes'],
])('a late answer loses: %s', async (skipped, meanwhile, kept) => {
  writeFastRemoteCache('store', 'antes')
  const refresh = refreshFastRemote('store', async () => {
    // Runs inside the request, after the old value was read for comparison.
    meanwhile()
    return 'nuvem'
  })
  expect(await refresh).toEqual({ skipped })
  expect(readFastRemoteCache('store', '')).toBe(kept)
  expect(shop.pushes).toEqual([])
})

// Three failures rest 5, 10 and 20 seconds; a wish of the cloud wins when it is longer, up to five
// minutes.
test.each([
  ['network failures', [{}, {}, {}], 20_000],
  ['a refused login', [{ status: 401 }], 300_000],
  ['a wait that the cloud asks for', [{ retryAfterMs: 90_000 }], 90_000],
  ['a wait without end', [{ body: { retryAfterMs: 9e9 } }], 300_000],
])('rests after %s', async (_, failures, restMs) => {
  let time = 0
  const refresh = createRemoteRefresh({
    context: () => ({ database: 1, identity: '' }),
    read: () => null,
    write: () => {},
    clock: () => time,
  })
  let outcome: unknown
  for (const failure of failures) {
    outcome = await refresh('key', () => Promise.reject(failure))
    // Further than the longest rest, so that the next failure is not skipped as a cooldown.
    time += 1_000_000
  }
  expect(outcome).toEqual({ ok: false, retryAt: time - 1_000_000 + restMs })
})
