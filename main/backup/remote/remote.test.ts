/*
 * Runs copying, uploading, listing and switching off against a shop that is opened anew for each
 * test, with a simulated cloud beside it. Tests bend single routes of that cloud with `when`, then
 * look at its recorded calls and state and at the settings here. What the program does by itself
 * is played through `afterRefresh`, which moves a faked clock.
 */
import { existsSync } from 'node:fs'
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { accountSettingKey, getSetting, setSetting } from '../../frame/settings'
import { tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { keepDailyCopies, scheduleAutomaticBackup507 } from '../daily'
import { backupDirectory, createLocalBackup, daysCopy } from '../local-backup'
import { unpackFile } from '../packing'
import { isUploadWaiting } from './days-copy'
import { requiresKey } from './list'

let shop: Shop
// The fixed moment matters: the tests expect 20260304 as the day of the copies.
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin, at: '2026-03-04T15:00:00Z' })
})
// `afterRefresh` leaves faked timers behind, so the real ones return before the shop closes.
afterEach(async () => {
  keepDailyCopies(false)
  vi.useRealTimers()
  await shop.close()
})

const inCloud = () => shop.cloud.state.companies[0]!.backups ?? []
const uploads = () =>
  shop.cloud.calls.filter(({ method, route }) => method === 'POST' && route === '/api/backups').length
/**
 * Stays empty until a copy of the day has reached the cloud, so a failed upload can be told from a
 * finished one.
 */
const sentDay = () => getSetting(accountSettingKey('last_cloud_backup_day'))

/** What the program does by itself, some seconds after it asked for the account. */
async function afterRefresh(answered = true): Promise<void> {
  // Just these three are faked; the other timers and file access go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: Date.now() })
  keepDailyCopies()
  scheduleAutomaticBackup507(tenantRequestContext(), answered)
  keepDailyCopies(false)
  vi.advanceTimersByTime(5000)
  // The shop has a clock of its own, which must follow the five seconds that were skipped.
  shop.clock.set(Date.now())
  // Waits for the file alone. A test that needs the upload has to wait for `sentDay` itself.
  await vi.waitFor(() => expect(existsSync(daysCopy('20260304'))).toBe(true))
}

test('the first copy of a day goes to the cloud, encrypted there, and comes back as it was', async () => {
  const first = await createLocalBackup()
  expect(first).toMatchObject({ encryptionMode: 'server_aes256gcm', keyHint: '', cloud: { backupDay: '20260304' } })
  // The daily limit holds back the upload, not the copy: the second call succeeds and one upload
  // is counted.
  expect(await createLocalBackup()).toMatchObject({ cloudSkipped: 'daily_limit', cloud: null })
  expect(uploads()).toBe(1)

  const { cloud, local, policy, privacy } = await shop.invoke('backup:list')
  expect(cloud).toMatchObject([{ id: inCloud()[0]!.id, requiresRecoveryKey: false }])
  // The 12 comes from the cloud and replaces the 10 that the list fills in when nothing is told.
  expect([local.length, policy.cloudKeep, privacy.effectiveCloudEnabled, privacy.keyHint]).toEqual([1, 12, true, ''])
})

// Each row gives the cloud's behaviour, the message expected from it, and whether the upload is
// tried again. A 429 counts as put off and is repeated like a cut connection; a 422 or an answer
// without the encryption mode is final.
test.each<[string, Parameters<Shop['cloud']['when']>[1], RegExp, boolean]>([
  ['lost', { as: 'cut' }, /./, true],
  ['put off', { status: 429, body: { error: 'Muitos envios.' } }, /envios/, true],
  ['refused', { status: 422, body: { error: 'Backup recusado.' } }, /recusado/, false],
  ['unencrypted', { fields: { backup: {} } }, /não confirmou a criptografia/, false],
])(
  'an upload that was %s leaves the copy here, and is repeated only where no answer came',
  async (_, behaviour, message, repeated) => {
    const calm = shop.cloud.when('/api/backups', behaviour)
    const { cloudError, filePath } = await createLocalBackup()
    expect(cloudError).toMatch(message)
    expect([existsSync(filePath), sentDay()]).toEqual([true, ''])
    calm()
    const before = uploads()
    await afterRefresh()
    // A refresh right after the failure sends nothing yet; the repetition is due once the hour
    // below has passed.
    expect(uploads()).toBe(before)
    shop.clock.advance(3_600_000)
    expect(isUploadWaiting()).toBe(repeated)
    await afterRefresh()
    if (repeated) await vi.waitFor(() => expect(sentDay()).toBe('20260304'))
    // `Number(repeated)` is 1 or 0, so exactly one more upload is allowed, or none.
    expect(uploads()).toBe(before + Number(repeated))
  },
)

test('without a network there is a copy every day all the same', async () => {
  shop.cloud.when('*', { as: 'cut' })
  // `false` stands for an account request that got no answer.
  await afterRefresh(false)
  expect(getSetting(accountSettingKey('last_local_backup_day'))).toBe('20260304')
})

test('once it is switched off nothing leaves the shop, whatever the account says', async () => {
  // This PIN is turned down, and the switch stays as it was until Rita's PIN is given.
  await expect(shop.invoke('backup:cloud-setting', { enabled: false, pin: '5678' })).rejects.toThrow('administrativa')
  await shop.invoke('backup:cloud-setting', { enabled: false, pin: ritaPin })
  expect(shop.cloud.state.companies[0]!.backupsOff).toBe(true)
  // The account's record now says on. The switch kept on this computer is separate and still wins.
  setSetting('subscription_cache', JSON.stringify({ privacy: { cloudBackupEnabled: true }, backupPreferences: {} }))
  expect(await createLocalBackup()).toMatchObject({ cloudSkipped: 'privacy_disabled' })
  expect(uploads()).toBe(0)

  // At another computer.
  shop.cloud.state.companies[0]!.backupsOff = false
  // Emptied so that the day counts as not yet copied and the refresh makes its copy again.
  setSetting(accountSettingKey('last_local_backup_day'), '')
  await afterRefresh()
  // Nobody switched it on here: the upload shows that the cloud's newer decision was taken over.
  await vi.waitFor(() => expect(sentDay()).toBe('20260304'))
  await createLocalBackup()
  const { deleted } = await shop.invoke('backup:delete-cloud', { ids: [inCloud()[0]!.id], pin: ritaPin })
  expect([deleted, inCloud()]).toEqual([1, []])
})

test('a list that was asked for before they were switched off switches nothing on again', async () => {
  shop.cloud.when('/api/backups', { late: 300, once: true })
  const asked = shop.cloud.calls.length
  const listing = shop.invoke('backup:list')
  // The list must be on its way before the switch is flipped, or it would already start from the
  // new state.
  await vi.waitFor(() => expect(shop.cloud.calls.length).toBeGreaterThan(asked))
  await shop.invoke('backup:cloud-setting', { enabled: false, pin: ritaPin })
  // The switch changed during the wait, so the list answers with the cached preferences and leaves
  // the stored switch alone.
  expect((await listing).privacy.cloudBackupEnabled).toBe(false)
  expect(await createLocalBackup()).toMatchObject({ cloudSkipped: 'privacy_disabled' })
})

test('a copy that waits behind other requests stays here when they are switched off meanwhile', async () => {
  shop.cloud.when('/api/sync/diagnostic', { late: 1500 })
  // Holds up the upload for 1.5 seconds. Its own outcome doesn't matter, so a failure is
  // swallowed.
  const before = serverRequest('/api/sync/diagnostic', { method: 'POST', body: {} }).catch(() => {})
  const copying = createLocalBackup()
  // Once this setting is filled the upload is waiting, and switching off now meets it in between.
  await expect.poll(() => getSetting(accountSettingKey('cloud_backup_waiting_since')), { timeout: 10_000 }).not.toBe('')
  await pause(50)
  await shop.invoke('backup:cloud-setting', { enabled: false, pin: ritaPin })
  await before
  // Either result is right, depending on whether the switch was flipped before or after packing
  // ended.
  const { cloudError, cloudSkipped } = await copying
  // A slow computer was still packing.
  expect(cloudError ?? cloudSkipped).toMatch(/Backup Cloud desativado|privacy_disabled/)
  expect(inCloud()).toEqual([])
})

test('the local half is there without the cloud, which may also fail', async () => {
  await createLocalBackup('manual', false)
  const asked = shop.cloud.calls.length
  expect((await shop.invoke('backup:list', { cloud: false })).local).toHaveLength(1)
  // With `cloud: false` the list must not send a single request.
  expect(shop.cloud.calls).toHaveLength(asked)
  shop.cloud.when('/api/backups', { status: 500, body: { error: 'Sem disco' } })
  const { local, cloud, policy } = await shop.invoke('backup:list')
  // The server's failure doesn't reject the call: it arrives as `policy.error`, beside an empty
  // cloud half and the local row.
  expect([local.length, cloud, policy.error]).toEqual([1, [], expect.stringContaining('Sem disco')])
})

test('a sealed copy asks for its key unless it is this computer’s own', () => {
  const sealed = { id: 1, encryption_mode: 'client_zero_knowledge', key_hint: 'abc' }
  // No key here, the same key in another case, and a different key. The fields are in the
  // underscore spelling, which must be read too.
  expect([requiresKey(sealed), requiresKey(sealed, 'ABC'), requiresKey(sealed, 'DEF')]).toEqual([true, false, true])
  expect(requiresKey({ id: 2, encryptionMode: 'server_aes256gcm' })).toBe(false)
})

test('a damaged packed copy gives a sentence and no file', async () => {
  const { filePath } = await createLocalBackup('manual', false)
  const target = `${backupDirectory()}/unpacked`
  await expect(unpackFile(filePath, target, 'sqlite-gzip')).rejects.toThrow('O backup chegou corrompido.')
  // A half-written file must not stay behind, where it could be taken for a copy.
  expect(existsSync(target)).toBe(false)
})
