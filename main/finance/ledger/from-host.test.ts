/*
 * Checks the guard that keeps a terminal from changing entries it received from the Host,
 * switching the device role between calls.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { assertNotHostManaged } from './from-host'

let shop: Shop
afterEach(() => shop.close())

test('a terminal leaves alone what the Host sent, and only that', async () => {
  shop = await openShop()
  setSettings({ host_master_local_id_map: JSON.stringify({ accounts: { 70: 3 } }), device_role: 'terminal' })
  expect(() => assertNotHostManaged([2, 3])).toThrow('Os lançamentos recebidos do Host são gerenciados')
  // 70 is the Host's own id, a key of the map; only its value, the local id 3, is barred.
  assertNotHostManaged([2, 70])
  // It may have been a terminal before.
  setSettings({ device_role: 'host' })
  assertNotHostManaged([3])
})
