/*
 * Tests the comparing of versions and the older updater from the check to the start of the
 * installer, against a test cloud that publishes releases. Each test opens its own shop and cloud,
 * and mocks such as the pretended platform are taken back afterwards.
 */
import { appendFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShopWithPhotos } from '../../../tests/photo-shop'
import { julianaPin, ritaPin } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { compareVersions } from './versions'

let opened: Awaited<ReturnType<typeof openShopWithPhotos>>
beforeEach(async () => {
  // Older programs load over a safe connection alone, as photos come.
  opened = await openShopWithPhotos()
  setSetting('host_operators_ready', '1')
})
afterEach(async () => {
  vi.restoreAllMocks()
  await opened.shop.close()
  await opened.cloud.close()
})

test.each([
  ['7.0.0', '7.0.0-beta.1', 1],
  ['7.0.0-beta.2', '7.0.0-beta.10', -1],
  ['7.0.0.1', '7.0.0', -1],
  ['v07.1.0', '7.1.0', 0],
  ['9', '7.1.0', 0],
])('%s against %s', (one, other, order) => {
  expect(compareVersions(one, other)).toBe(order)
})

test('a newer version is found, loaded and checked, and starts only as it was published and for an administrator', async () => {
  const { shop, cloud } = opened
  // The first address fails, so the check can only succeed by going on to the next one.
  cloud.when('/updates/latest.php', { status: 500 })
  cloud.publishRelease('2.0.0')
  expect(await shop.invoke('v653:updater-check')).toMatchObject({ phase: 'available', relation: 'newer' })
  const { downloadedPath, ...told } = await shop.invoke('v653:updater-download', {})
  expect(told).toMatchObject({ phase: 'downloaded', progress: 100, error: '' })

  const install = (pin?: string) => shop.invoke('v653:updater-install', { pin })
  // Without an administrator's PIN the answer is ok false. With ritaPin the call gets further and
  // rejects, because the platform is only checked after the PIN.
  for (const pin of [undefined, julianaPin]) expect(await install(pin)).toMatchObject({ ok: false })
  await expect(install(ritaPin)).rejects.toThrow('disponível somente no Windows.')
  expect(await shop.invoke('v653:updater-status')).toMatchObject({ phase: 'error' })

  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
  expect(await install(ritaPin)).toEqual({ ok: true })
  expect(shop.machine.calls.map(({ program }) => program)).toEqual([downloadedPath])
  // Quitting follows 800 ms after the start, so this has to wait for it.
  await vi.waitFor(() => expect(shop.desktop.ended).not.toBeNull(), 3000)
})

test('a file that was changed after its download is loaded anew; a wrong one is refused and removed', async () => {
  const { shop, cloud } = opened
  const { installer } = cloud.publishRelease('2.1.0')
  await shop.invoke('v653:updater-check')
  const { downloadedPath } = await shop.invoke('v653:updater-download', {})
  appendFileSync(downloadedPath, 'more')
  // The changed file is thrown away and its replacement breaks off once. The next call succeeds
  // without a new check, as the manifest stayed in the status.
  cloud.when(installer, { as: 'half', once: true })
  expect(await shop.invoke('v653:updater-download', {})).toMatchObject({ phase: 'error' })
  expect(await shop.invoke('v653:updater-download', {})).toMatchObject({ phase: 'downloaded' })

  cloud.publishRelease('2.2.0', 'hash')
  // Without this check the download would still use the manifest of 2.1.0.
  await shop.invoke('v653:updater-check')
  expect(await shop.invoke('v653:updater-download', {})).toMatchObject({
    ...{ phase: 'error', error: 'SHA-256 do instalador não confere. A atualização foi bloqueada.' },
  })
})
