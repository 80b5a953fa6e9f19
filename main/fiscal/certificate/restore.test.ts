/*
 * Checks the protected copy of the certificate and its way back to the cloud, in a shop with an
 * in-memory desktop, a played cloud and a clock that the test moves. A restore is judged by the
 * set-up posted to the cloud, the copy by what can be read after damage or a change of company.
 * Changing tenant_id stands for another company on the same computer.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { accountStorageKey, getSetting, setSetting, setSettings } from '../../frame/settings'
import { readLocalCertificateBackup, saveLocalCertificateBackup } from './backup'
import { ensureCloudCertificateFromProtectedBackup } from './restore'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, at: '2027-03-01T12:00:00Z' })
})
afterEach(() => shop.close())

/**
 * The upper-case ending is accepted as well, since the file name is compared without regard to
 * case.
 */
const kept = { certificateBase64: 'QTE=', certificateFileName: 'loja.PFX', certificatePassword: 's3nha' }
const sent = () =>
  shop.cloud.calls
    .filter(({ method, route }) => method === 'POST' && route === '/api/fiscal/config')
    .map(call => call.body)
/**
 * Worked out at each call, because the folder depends on the company that is set at that moment.
 */
const path = () => join(shop.desktop.folder('userData'), 'fiscal-protected', accountStorageKey(), 'certificate-a1.bin')

test('a cloud that lost the certificate gets it back once, with the taxes and numbers that it has', async () => {
  const { fiscal } = shop.cloud.state.companies[0]!
  fiscal.config = { crt: '3', defaultCsosn: '500', nfceNumber: 88, cscProductionConfigured: true }
  saveLocalCertificateBackup(kept)
  // Without a config in the answer, the restore first asks the cloud for the set-up it holds,
  // which is where crt and defaultCsosn come from.
  const lost = { ok: false, errors: ['Certificado A1 não configurado.'] }

  expect(await ensureCloudCertificateFromProtectedBackup(lost)).toBe(true)
  expect(sent()).toEqual([
    expect.objectContaining({ crt: '3', defaultCsosn: '500', certificateBase64: 'QTE=', certificatePassword: 's3nha' }),
  ])
  // The number goes on in the cloud meanwhile; sending 88 back could reset it.
  expect(sent()[0]).not.toHaveProperty('nfceNumber')
  // The clock has not moved, so the attempt just stored still blocks this one for ten minutes.
  expect(await ensureCloudCertificateFromProtectedBackup(lost)).toBe(false)
  // Eleven minutes end the pause, so what stops the next call is the set-up read anew from the
  // cloud.
  shop.clock.advance(11 * 60_000)
  // The cloud has it by now, whatever an older answer says.
  expect(await ensureCloudCertificateFromProtectedBackup({ ok: false })).toBe(false)
  expect(sent()).toHaveLength(1)
})

test('an answer with half the set-up is no reason to send the usual taxes', async () => {
  saveLocalCertificateBackup(kept)
  // This answer brings a config of its own, so the cloud is not asked, and crt, which nobody
  // stated, must not be filled in from the defaults.
  expect(await ensureCloudCertificateFromProtectedBackup({ config: { certificateConfigured: false } })).toBe(true)
  expect(Object.keys(sent()[0] as object)).not.toContain('crt')
})

// Each row meets a different guard: the role, a set-up that cannot be read, a complaint that
// counts as transient, and the stale mark.
test.each([
  ['a terminal', () => setSetting('device_role', 'terminal'), {}],
  ['a cloud that does not say what it holds', () => shop.cloud.when('/api/fiscal/config', { status: 503 }), {}],
  [
    'a cloud that is slow',
    () => {},
    { certificateConfigured: true, errors: ['Certificado A1 inacessível: o servidor demorou para responder.'] },
  ],
  ['an old answer', () => {}, { config: {}, stale: true }],
])('nothing is sent by or to %s', async (_, arrange, answer) => {
  saveLocalCertificateBackup(kept)
  arrange()
  expect(await ensureCloudCertificateFromProtectedBackup(answer)).toBe(false)
  expect(sent()).toEqual([])
})

test('the copy is unreadable to others, survives damage and stays with its company', () => {
  expect(saveLocalCertificateBackup(kept)).toBe(true)
  expect(readFileSync(path(), 'utf8')).not.toContain('s3nha')
  // The second save moves the first copy to the .previous file, so after the damage below the
  // older password is what comes back.
  saveLocalCertificateBackup({ ...kept, certificatePassword: 'nova' })
  writeFileSync(path(), 'lixo')
  expect(readLocalCertificateBackup()).toMatchObject({ password: 's3nha', fileName: 'loja.PFX' })

  setSetting('tenant_id', 'outra-empresa')
  expect(readLocalCertificateBackup()).toBeNull()
})

test('a copy of the first version goes to the first company that reads it, and to no other', () => {
  // Two folders up from the company's file lies the shared place, where the copy had no company
  // folder.
  const first = join(dirname(dirname(path())), 'certificate-a1.bin')
  mkdirSync(dirname(first), { recursive: true })
  // Neither version nor accountKey: the owner can then come only from the note beside the file.
  const record = { fileName: 'a.p12', contentBase64: 'QTE=', password: 'x' }
  writeFileSync(first, shop.desktop.protect(JSON.stringify(record))!)
  expect(readLocalCertificateBackup()).toMatchObject({ password: 'x' })
  // Reading adopted the copy: it was saved again for this company, which also writes this setting.
  expect(getSetting('fiscal_certificate_backup_file_name')).toBe('a.p12')
  setSettings({ tenant_id: 'outra-empresa' })
  // The shared file is still there, but the owner note now names the first company.
  expect(readLocalCertificateBackup()).toBeNull()
})
