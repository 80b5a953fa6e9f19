/*
 * Checks which controller events reach the settings and the screens, and how the state behaves
 * when the network goes or the company changes. The first test feeds hand-made events straight
 * into the persisting function and counts the pushes; the second goes through the shop's channels
 * and a started controller.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { getSetting } from '../../frame/settings'
import { startBackgroundSyncController } from './background'
import type { ControllerEvent } from './controller'
import { persistBackgroundSyncState } from './status'

let shop: Shop
afterEach(() => shop.close())

const event = (fields: object) => ({ online: true, failureCount: 0, lastError: '', ...fields }) as ControllerEvent
const told = () => shop.pushes.filter(({ channel }) => channel === 'sync:background-state').length

test('what nobody would want to know is neither stored nor shown', async () => {
  shop = await openShop({ at: '2026-03-02T12:00:00Z' })
  persistBackgroundSyncState(event({ status: 'success' }))
  // Only the success before this loop is told. Scheduled and running are not worth telling, and
  // the two successes here bring no change within 30 seconds of it.
  for (const status of ['scheduled', 'running', 'success', 'success']) persistBackgroundSyncState(event({ status }))
  expect(told()).toBe(1)
  persistBackgroundSyncState(event({ status: 'success', result: { changed: true } }))
  persistBackgroundSyncState(event({ status: 'error', failureCount: 2, lastError: 'Sem rede' }))
  expect([told(), getSetting('background_sync_last_error'), getSetting('background_sync_failures')]).toEqual([
    3,
    'Sem rede',
    '2',
  ])
  // After 30,000 ms the quiet time is over, so a success without changes counts again and makes
  // the fourth push.
  shop.clock.advance(30_000)
  persistBackgroundSyncState(event({ status: 'success' }))
  expect([told(), getSetting('background_sync_status')]).toEqual([4, 'success'])
})

test('the page says that the network is gone and back; another company begins anew', async () => {
  shop = await openShop({ login: julianaPin })
  expect(await shop.invoke('sync:background-status')).toMatchObject({ status: 'stopped', online: true })
  expect(await shop.invoke('sync:network-state', { online: false })).toMatchObject({ online: false, stopped: false })
  const controller = startBackgroundSyncController()
  expect(await shop.invoke('sync:network-state', { online: true })).toMatchObject({ online: true, failureCount: 0 })
  expect(startBackgroundSyncController()).toBe(controller)
  // Closed by hand, since the hook after the test sees only the shop that was opened last.
  await shop.close()
  shop = await openShop({ login: julianaPin })
  expect(controller.snapshot().stopped).toBe(true)
  expect(await shop.invoke('sync:background-status')).toMatchObject({ status: 'stopped', lastSuccessAt: 0 })
})
