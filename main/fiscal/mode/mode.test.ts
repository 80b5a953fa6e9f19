/*
 * Runs a shop against a simulated cloud and checks which fiscal mode the till ends up in when
 * choices, pulls and cloud answers cross each other. Choices go through the shop's channels, while
 * pulls and refreshes are called directly; the outcome is read from the till's status, settings
 * and pushes and from the requests that reached the cloud. A test prepares the cloud by changing
 * its stored company or by bending a route's answers with `cloud.when`. Where order matters, it
 * waits until a request has arrived before it makes the next move.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { hydrateCompanyBootstrapFromCloud } from '../../company/bootstrap'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { applyDeviceFiscalEnvironment } from './environment'
import { pullGlobalFiscalModeInBackground } from './pull'
import { refreshFiscalStateFromCloud } from './refresh'
import { deviceFiscalEnvironmentStatus } from './status'

/**
 * Every test opens its shop before anything else, as the helpers below and the closing hook work
 * on whichever shop is held here.
 */
let shop: Shop
afterEach(() => shop.close())

const route = '/api/fiscal/training-mode'
const readySetUp = {
  certificateConfigured: true,
  certificateFileName: 'loja.pfx',
  cscProductionConfigured: true,
  cscIdProduction: '1',
  document: '11222333000181',
  state: 'SP',
  crt: '3',
  defaultCfop: '5102',
}

/** Juliana at the till of a company that can issue real documents. */
async function openReadyShop(config: object = readySetUp, at?: string) {
  shop = await openShop({ login: julianaPin, cloud: true, ...(at && { at }) })
  // A copy, so that a change to the cloud's company can't reach `readySetUp`, which several tests
  // share.
  shop.cloud.state.companies[0]!.fiscal.config = { ...config }
}
const setTraining = (trainingMode: unknown) => shop.invoke('fiscal:training-mode:set', { trainingMode })
const inTraining = () => deviceFiscalEnvironmentStatus().trainingMode
/**
 * Choices go out as POST and reads as GET, so the count for one method tells whether that kind of
 * request has arrived.
 */
const asked = (method: string) => shop.cloud.calls.filter(call => call.route === route && call.method === method)

const production = { trainingMode: '0', environment: 'production' }
// A row holds the till's settings, the company's configuration, and the environment and
// `productionBlocked` expected from them. The same `production` values give homologation without
// `enabled: '1'` and production with it. A till's own production counts once
// `device_fiscal_mode_selected` is '1', while its own homologation counts without that. In these
// rows `productionBlocked` is true exactly where the result is production.
test.each([
  ['a company that has set nothing up', {}, production, 'homologation', false],
  ['the company’s choice', {}, { ...production, enabled: '1' }, 'production', true],
  ['the company’s training', {}, { trainingMode: '1', enabled: '1' }, 'homologation', false],
  [
    'what was asked for before',
    {},
    { ...production, enabled: '1', requestedEnvironment: 'homologation' },
    'homologation',
    false,
  ],
  [
    'its own training',
    { device_fiscal_environment: 'homologation' },
    { ...production, enabled: '1' },
    'homologation',
    false,
  ],
  ['a production that nobody chose', { device_fiscal_environment: 'production' }, {}, 'homologation', false],
  [
    'its own production',
    { device_fiscal_environment: 'production', device_fiscal_mode_selected: '1' },
    {},
    'production',
    true,
  ],
])('a till follows %s', async (_, settings, config, environment, productionBlocked) => {
  shop = await openShop({ settings })
  expect(applyDeviceFiscalEnvironment(config)).toMatchObject({
    environment,
    trainingMode: environment !== 'production',
    productionBlocked,
  })
})

test('production needs the cloud’s consent, training needs nobody’s and outlives every answer', async () => {
  await openReadyShop({})
  // With nothing configured the cloud refuses, the refusal reaches the caller, and the till stays
  // in training, where it started.
  await expect(setTraining(false)).rejects.toThrow('Configure o certificado')
  expect(inTraining()).toBe(true)

  shop.cloud.state.companies[0]!.fiscal.config = { ...readySetUp }
  expect(await setTraining(false)).toMatchObject({
    trainingMode: false,
    message: 'Produção fiscal ativada neste computador.',
  })
  // The certificate was stored at another computer: sales here get their notes all the same.
  expect(await shop.invoke('pos:fiscal-state')).toMatchObject({ production: true, blocked: false })

  // The route gives no answer until `goOnline()` is called. Training is stored here before
  // anything is sent, so the choice still succeeds, with `syncPending`; the pull then ends as
  // offline and notes the error.
  const goOnline = shop.cloud.when(route, { as: 'cut' })
  expect(await setTraining('sim')).toMatchObject({ trainingMode: true, syncPending: true })
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'fiscal:training-mode-updated', payload: { trainingMode: true } })
  expect(await pullGlobalFiscalModeInBackground()).toMatchObject({ ok: false, offline: true, changed: false })
  expect(getSetting('fiscal_mode_last_sync_error')).not.toBe('')

  // The cloud answers again, and doesn't know yet.
  goOnline()
  // A pull first sends the pending choice. An answer that says production doesn't confirm it, so
  // the entry stays and the next pull sends it again; that one is answered with training, and the
  // entry is cleared.
  shop.cloud.when(route, { fields: { trainingMode: false, environment: 'production' }, once: true })
  await pullGlobalFiscalModeInBackground()
  expect(inTraining()).toBe(true)
  expect(getSetting('device_fiscal_training_pending536')).not.toBe('')
  expect(await pullGlobalFiscalModeInBackground()).toMatchObject({ ok: true, trainingMode: true })
  expect(getSetting('device_fiscal_training_pending536')).toBe('')
  expect(shop.cloud.state.companies[0]!.devices[0]?.fiscalMode).toMatchObject({ training: true })
})

test('whoever goes to training while the cloud thinks about production is in training', async () => {
  await openReadyShop()
  shop.cloud.when(route, { late: 150, once: true })
  const slow = setTraining(false)
  // Production must be on its way before training is chosen, or the two choices wouldn't overlap.
  await vi.waitFor(() => expect(asked('POST')).toHaveLength(1))
  await setTraining(true)
  // The late consent is dropped because a newer choice exists, and the first call reports the mode
  // in force when it ends.
  expect(await slow).toMatchObject({ trainingMode: true })
  expect(await pullGlobalFiscalModeInBackground()).toMatchObject({ trainingMode: true })
  expect(inTraining()).toBe(true)
})

test('an answer from before a choice doesn’t undo it, whether it is late or remembered', async () => {
  await openReadyShop()
  shop.cloud.when(route, { late: 200, once: true })
  // The screen gets the till's own state at once, while the delayed read goes on behind it.
  expect(await shop.invoke('fiscal:training-mode:get')).toMatchObject({ localSnapshot: true, trainingMode: true })
  await vi.waitFor(() => expect(asked('GET')).toHaveLength(1))
  await setTraining(false)
  // 300 ms outlast the 200 ms delay, so the read that began before the choice has been answered by
  // now.
  await wait(300)
  expect(inTraining()).toBe(false)
  // With a `cacheTtl` a remembered answer would do, and one from before the choice must not bring
  // training back.
  expect(await pullGlobalFiscalModeInBackground({ cacheTtl: 45_000 })).toMatchObject({ trainingMode: false })
})

test('what a busy cloud repeats from before a choice doesn’t undo it', async () => {
  await openReadyShop(readySetUp, '2027-03-01T12:00:00Z')
  await setTraining(true)
  await pullGlobalFiscalModeInBackground()
  shop.clock.advance(61_000)
  await pullGlobalFiscalModeInBackground()
  await setTraining(false)
  shop.clock.advance(61_000)
  // Both earlier pulls were answered with training. Whatever stands in for a fresh answer during
  // the 503 must not outweigh the production chosen since.
  shop.cloud.when(route, { status: 503, body: { code: 'DB_CONNECTION_LIMIT' }, headers: { 'retry-after': '1' } })
  await pullGlobalFiscalModeInBackground({ priority: 'interactive' })
  expect(inTraining()).toBe(false)
})

test('screens ask the cloud once in half a minute, and follow what it says', async () => {
  await openReadyShop()
  const [company] = shop.cloud.state.companies
  // The company's mode changes in the cloud alone, so the till can learn of it only by asking.
  company!.fiscal.mode = { training: false, revision: 3, updatedAt: '2026-07-31T12:00:00.000Z' }
  await shop.invoke('fiscal:training-mode:get')
  await shop.invoke('fiscal:device-environment:get')
  // Both calls return before the cloud has answered, hence the wait. The second comes within the
  // 30 seconds of rest after the first, which leaves a single GET.
  await vi.waitFor(() => expect(inTraining()).toBe(false))
  expect(await shop.invoke('pos:fiscal-state')).toMatchObject({ blocked: false })
  expect(asked('GET')).toHaveLength(1)
  expect(shop.pushes.map(({ channel }) => channel)).toContain('fiscal:training-mode-updated')
})

test('an answer for the company that was left changes nothing', async () => {
  await openReadyShop()
  shop.cloud.state.companies[0]!.fiscal.mode = { training: false, revision: 3, updatedAt: 'x' }
  shop.cloud.when(route, { late: 100, once: true })
  const pull = pullGlobalFiscalModeInBackground()
  await vi.waitFor(() => expect(asked('GET')).toHaveLength(1))
  // A raised epoch makes the request's context count as another company's while its answer is
  // still under way.
  state.tenantRuntimeEpoch++
  expect(await pull).toMatchObject({ ok: false, offline: true })
  // Not even the error is noted, since the settings would by then belong to the other company.
  expect([inTraining(), getSetting('fiscal_mode_last_sync_error')]).toEqual([true, ''])
})

test('an older cloud, half an answer and nobody at the till leave the mode alone', async () => {
  await openReadyShop()
  const renew = shop.cloud.when(route, { status: 404 })
  expect(await pullGlobalFiscalModeInBackground()).toMatchObject({ skipped: true, reason: 'cloud_update_required' })
  renew()
  // A mode that isn't a boolean makes the answer incomplete: the choice fails and the mode stays.
  shop.cloud.when(route, { fields: { trainingMode: 'não' } })
  await expect(setTraining(false)).rejects.toThrow('Resposta fiscal incompleta; modo local preservado.')
  expect(inTraining()).toBe(true)
  await expect(shop.invoke('fiscal:device-environment:save', { mode: 'training' })).rejects.toThrow('Escolha Seguir')
  // Case and surrounding spaces don't matter, whereas 'training' isn't a known name; a request
  // without a mode means 'inherit'.
  expect(await shop.invoke('fiscal:device-environment:save', { mode: ' HOMOLOGATION ' })).toMatchObject({
    override: true,
  })
  expect(await shop.invoke('fiscal:device-environment:save', {})).toMatchObject({ mode: 'inherit' })
  state.currentOperator = null
  await expect(setTraining(true)).rejects.toThrow('Entre com um funcionário')
})

test('the set-up comes with the company, and an answer about the mode leaves certificate and codes alone', async () => {
  await openReadyShop()
  const { fiscalState } = await hydrateCompanyBootstrapFromCloud()
  expect(fiscalState).toMatchObject({ ok: true, certificateConfigured: true })
  // Compared as a whole string, so even a rewrite with a new value in one field would show.
  const summary = getSetting('fiscal_config_cloud_summary')
  await pullGlobalFiscalModeInBackground()
  expect(getSetting('fiscal_config_cloud_summary')).toBe(summary)
  expect([getSetting('fiscal_certificate_cloud_file_name'), getSetting('company_crt')]).toEqual(['loja.pfx', '3'])

  // An older cloud has it at an address of its own.
  setSettings({ fiscal_certificate_cloud_file_name: '' })
  shop.cloud.when('/api/company/bootstrap', { status: 404 })
  expect(await hydrateCompanyBootstrapFromCloud()).toMatchObject({ fallback: true, fiscalState: { ok: true } })
  expect(getSetting('fiscal_certificate_cloud_file_name')).toBe('loja.pfx')
})

test('a full refresh says whether the shop can issue, with and without the cloud', async () => {
  await openReadyShop()
  // In training `productionReady` would be false however complete the set-up is.
  await setTraining(false)
  expect(await refreshFiscalStateFromCloud()).toMatchObject({
    productionReady: true,
    environment: 'production',
    cloudError: '',
  })
  expect(await shop.invoke('pos:fiscal-state')).toMatchObject({ ready: true, blocked: false })

  // Both requests have to fail: two errors are joined by ' | ', and only then is the stored
  // verdict left untouched for want of any answer.
  shop.cloud.when('/api/fiscal/config', { status: 503 })
  shop.cloud.when('/api/fiscal/readiness', { status: 503 })
  const alone = await refreshFiscalStateFromCloud()
  expect(alone).toMatchObject({ environment: 'production', cloudError: expect.stringContaining(' | ') })
  // An outage takes no readiness away.
  expect([alone.productionReady, getSetting('fiscal_production_ready')]).toEqual([true, '1'])
})
