/*
 * Drives saving of the fiscal set-up through the shop's channels and checks both ends: what was
 * posted to the cloud and what this computer's settings hold afterwards. A fresh shop with a cloud
 * and a login that may change the set-up precedes each test, so stored codes and recorded calls
 * don't leak between tests. Most failures are scripted as cloud replies, and the tests then look
 * for local values that must have stayed as they were.
 */
import { readFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { testCertificate } from '../../../tests/certificate/certificate'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSecureSetting, getSetting, setSetting, setSettings } from '../../frame/settings'
import { readLocalCertificateBackup } from '../certificate/backup'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

const certificate = {
  saveScope: 'certificate',
  certificateBase64: readFileSync(testCertificate.path).toString('base64'),
  certificateFileName: 'LOJA.PFX',
  certificatePassword: testCertificate.password,
}
const codes = { saveScope: 'nfce', cscProduction: 'SEGREDO-1', cscIdProduction: '000001' }
/**
 * Reads of the same routes are left out, so an empty list means that nothing was sent for storage,
 * not that the cloud was never asked.
 */
const writes = () =>
  shop.cloud.calls.filter(({ method, route }) => method === 'POST' && route.startsWith('/api/fiscal/'))

test('a page is stored once the cloud confirms it, and its secrets never come back', async () => {
  const saved = await shop.invoke('fiscal:config:save', certificate)
  expect(saved).toMatchObject({ confirmed: true, saveScope: 'certificate', config: { certificateConfigured: true } })
  expect(readLocalCertificateBackup()).toMatchObject({ fileName: 'LOJA.PFX', password: testCertificate.password })

  // The field of another page is dropped before sending; what goes out is the nfce page and a
  // fingerprint.
  await shop.invoke('fiscal:config:save', { ...codes, defaultNcm: 'of another page' })
  expect(writes().at(-1)!.body).toEqual({ ...codes, fingerprint: expect.any(String) })
  expect(getSecureSetting('nfce_csc_production')).toBe('SEGREDO-1')
  // An empty code keeps the stored one.
  await shop.invoke('fiscal:config:save', { saveScope: 'nfce', cscProduction: '', nfceSeries: 2 })

  // Each channel that shows the set-up is asked, since a secret could leak through one of them
  // alone.
  const answers = [
    await shop.invoke('fiscal:config:get'),
    await shop.invoke('fiscal:cloud-status'),
    await shop.invoke('fiscal:snapshot472'),
    await shop.invoke('fiscal:readiness', {}),
  ]
  // The empty code together with the mark '1' shows that the code is still stored and was only
  // blanked on its way out.
  expect(answers[0]).toMatchObject({ config: { cscProduction: '', cscProductionConfigured: '1', nfceSeries: 2 } })
  expect(JSON.stringify(answers)).not.toMatch(/SEGREDO-1|teste123/)
})

// The cloud says real documents with revision 9, while this computer has chosen practice. The
// computer's own choice must survive the save, and fiscal_production_ready falls to '0', because a
// configuration in training is never ready for production.
test('no save moves this computer between practice and real documents', async () => {
  setSettings({
    device_fiscal_environment: 'homologation',
    device_fiscal_mode_selected: '1',
    fiscal_production_ready: '1',
  })
  const { fiscal } = shop.cloud.state.companies[0]!
  fiscal.mode = { training: false, revision: 9, updatedAt: '2027-01-01T00:00:00Z' }
  const { config } = await shop.invoke('fiscal:config:save', {
    saveScope: 'company',
    state: 'SP',
    zipCode: '01.001-000',
  })
  expect(config).toMatchObject({ trainingMode: true, environment: 'homologation', zipCode: '01001000' })
  expect([getSetting('fiscal_training_mode'), getSetting('fiscal_production_ready')]).toEqual(['1', '0'])
})

test('the next invoice of a supplier knows by which regime the shop is taxed', async () => {
  await shop.invoke('fiscal:config:save', { saveScope: 'company', crt: '3' })
  expect(getSetting('company_crt')).toBe('3')
})

// The settings for services are rewritten at each save, so an answer without these fields would
// blank them if the local values weren't merged in first.
test('what the company entered elsewhere outlives an answer that does not mention it', async () => {
  setSettings({ company_im: '123456', default_service_list_code: '14.01' })
  await shop.invoke('fiscal:config:save', { saveScope: 'technical', technicalContact: 'Ana' })
  expect([getSetting('company_im'), getSetting('default_service_list_code')]).toEqual(['123456', '14.01'])
})

// The huge file has 14 × 1024 × 1024 = 14,680,064 base64 characters, which stand for 11,010,048
// bytes, or 10.5 MB: just over the limit.
test.each([
  ['a photo', { certificateBase64: 'R0lGODlhAQABAAAAACw=' }, 'Arquivo PFX/P12 inválido'],
  ['a wrong password', { certificatePassword: 'x' }, 'Senha incorreta do certificado A1'],
  ['a file of another kind', { certificateFileName: 'loja.pem' }, 'Selecione um PFX ou P12.'],
  ['a huge file', { certificateBase64: 'A'.repeat(14 * 1024 * 1024) }, 'O certificado A1 excede 10 MB.'],
])('%s goes nowhere', async (_, change, message) => {
  await expect(shop.invoke('fiscal:config:save', { ...certificate, ...change })).rejects.toThrow(message)
  // The certificate is checked before the first request, so a refused file leaves no write behind.
  expect(writes()).toEqual([])
})

// The first cloud never returns a configuration, not even when asked again. The second one
// confirms the certificate but not its password, and half a confirmation counts as none.
test.each([
  ['keeps silent', { fields: { config: null } }, 'O Cloud não confirmou os dados salvos.'],
  [
    'stores only a part',
    { fields: { config: { certificateConfigured: true } } },
    'não confirmou a gravação: senha do A1 não confirmada pelo cofre.',
  ],
])('a cloud that %s changes nothing here', async (_, behaviour, message) => {
  // A completed save would set this to '0', so a '1' at the end proves that the local settings
  // weren't touched.
  setSetting('fiscal_production_ready', '1')
  shop.cloud.when('/api/fiscal/config', behaviour)
  await expect(shop.invoke('fiscal:config:save', certificate)).rejects.toThrow(message)
  expect(readLocalCertificateBackup()).toBeNull()
  expect(getSetting('fiscal_production_ready')).toBe('1')
})

// The confirmation is judged by the cloud's answer alone. If local values were merged in before
// that, the older code known here would pass for a confirmation of the new one.
test('a new code counts once the cloud has it, though an older one is known here', async () => {
  await shop.invoke('fiscal:config:save', codes)
  shop.cloud.when('/api/fiscal/config', { fields: { config: { cscProductionConfigured: false } } })
  await expect(shop.invoke('fiscal:config:save', { ...codes, cscProduction: 'NOVO' })).rejects.toThrow(
    'CSC enviado não confirmado.',
  )
  expect(getSecureSetting('nfce_csc_production')).toBe('SEGREDO-1')
})

test('what was asked before a save and comes after it undoes nothing', async () => {
  const late = 250
  shop.cloud.when('/api/fiscal/config', { late, once: true })
  const opening = shop.invoke('fiscal:config:get')
  // Waiting until the request has reached the cloud fixes the order: it is asked before the save
  // and answered after it.
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)?.route).toBe('/api/fiscal/config'))
  shop.cloud.when('/api/fiscal/readiness', { late, once: true })
  // This form contradicts the save in two stored values, enabled '0' and id '9'. Either of them
  // turning up at the end would mean that the late answer had overwritten the save.
  const judging = shop.invoke('fiscal:readiness', { config: { enabled: '0', cscIdProduction: '9', issueMode: 'ask' } })
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)?.route).toBe('/api/fiscal/readiness'))

  // The scope stands last because both spread pages bring a saveScope of their own.
  await shop.invoke('fiscal:config:save', { ...certificate, ...codes, saveScope: 'all' })
  expect(await opening).toMatchObject({ config: { certificateConfigured: true } })
  await judging
  expect([getSetting('fiscal_enabled'), getSetting('nfce_csc_id_production')]).toEqual(['1', '000001'])
})

// The first call takes the lock before it waits for anything, so the second one is refused at once
// instead of being queued.
test('two clicks are one save', async () => {
  const both = await Promise.allSettled([0, 1].map(() => shop.invoke('fiscal:config:save', codes)))
  expect(both.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
})

test('the other company never gets this one’s set-up', async () => {
  shop.cloud.when('/api/fiscal/config', { late: 50 })
  const saving = shop.invoke('fiscal:config:save', codes)
  // The company changes while the cloud's answer is still on its way, and the save must notice
  // that before it writes a code.
  setSettings({ tenant_id: 'outra-empresa' })
  await expect(saving).rejects.toThrow('A empresa foi trocada')
  expect(getSecureSetting('nfce_csc_production')).toBe('')
})

test('codes are saved and removed by themselves, one environment at a time', async () => {
  const save = (form: object) => shop.invoke('fiscal:csc:save', form)
  await expect(save({ environment: 'production', csc: 'A' })).rejects.toThrow('Informe o ID CSC de produção.')
  // A form that names no environment means homologation.
  await expect(save({ cscId: '1' })).rejects.toThrow('Informe o código CSC de homologação.')
  // The environment may be in capitals, and the id is reduced to digits and cut to six: 'nº
  // 000001-99' gives 00000199, then 000001.
  await save({ environment: 'PRODUCTION', csc: 'SEGREDO-1', cscId: 'nº 000001-99' })
  await save({ environment: 'homologation', csc: 'SEGREDO-2', cscId: '2' })
  expect(getSetting('nfce_csc_id_production')).toBe('000001')

  // The returned function lifts the scripted refusal again. Until then the removal fails, and the
  // local code has to stay, since the cloud still has its own.
  const refused = shop.cloud.when('/api/fiscal/config/csc/remove', { status: 503 })
  await expect(shop.invoke('fiscal:csc:remove', { environment: 'production' })).rejects.toThrow()
  expect(getSecureSetting('nfce_csc_production')).toBe('SEGREDO-1')
  refused()
  await shop.invoke('fiscal:csc:remove', { environment: 'production' })
  expect([getSecureSetting('nfce_csc_production'), getSetting('nfce_csc_configured_production')]).toEqual(['', '0'])
  // Removing one environment's code must leave the other's alone.
  expect(getSecureSetting('nfce_csc_homologation')).toBe('SEGREDO-2')
})

test('only the owner’s people at the Host change the set-up', async () => {
  const changes = ['fiscal:config:save', 'fiscal:csc:save', 'fiscal:csc:remove', 'fiscal:test'] as const
  shop.login(julianaPin)
  // Choosing a file is tested for the missing right only; it isn't among the changes that a
  // terminal is refused below.
  for (const channel of [...changes, 'fiscal:certificate:choose'] as const)
    await expect(shop.invoke(channel, {}), channel).rejects.toThrow('Somente o proprietário ou um administrador')
  shop.login(ritaPin)
  setSetting('device_role', 'terminal')
  for (const channel of changes) await expect(shop.invoke(channel, {}), channel).rejects.toThrow('computador Host')
  expect(writes()).toEqual([])
})
