/*
 * Checks what the status tells when the cloud is of no help: without a login nothing is asked, and
 * a refused request appears as an error beside the local figures.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'

let shop: Shop
afterEach(() => shop.close())

test('without a login the cloud is not asked, and nobody hears that something was exchanged', async () => {
  // A stored payload that can't be parsed must come out as an empty record and not break the
  // status.
  shop = await openShop({ login: julianaPin, settings: { sync_last_payload: 'broken' } })
  const { local, cloud } = await shop.invoke('sync:status')
  expect([local.authenticated, local.lastPayload, local.lastStatus, cloud]).toEqual([false, {}, 'never', null])
  await expect(shop.invoke('sync:now')).rejects.toThrow('Entre com o login da empresa')
})

test('a cloud that does not answer is told beside what this computer knows', async () => {
  shop = await openShop({ cloud: true, login: julianaPin })
  expect(await shop.invoke('sync:status')).toMatchObject({ local: { authenticated: true }, cloud: { ok: true } })
  setSetting('sync_last_status', 'online')
  // `syncStatus` asks with a `cacheTtl` of 5000 ms; within that time the earlier good answer could
  // hide the refusal.
  shop.clock.advance(6000)
  shop.cloud.when('/api/sync/status', { status: 400, body: { error: 'Em manutenção' } })
  expect(await shop.invoke('sync:status')).toMatchObject({
    local: { lastStatus: 'error', lastError: 'Em manutenção' },
    cloud: null,
    error: 'Em manutenção',
  })
})
