/*
 * Runs the store's settings through a whole shop against a test cloud, by the same calls that the
 * page makes. Each test changes the cloud's record directly through store(), which stands for
 * somebody else's edit, then saves here and compares what the cloud ends up with. Sending,
 * waiting, refusal, creation and the opening of the public address are covered. Reads refresh in
 * the background, so some steps wait or poll before they look.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting } from '../../frame/settings'
import { flushStorefrontPending } from '../pending'
import { refreshStorefrontProvisioning } from '../provisioning'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Looked up anew at each call, because the company has no store until openStore or a creation
 * gives it one.
 */
const store = () => shop.cloud.state.companies[0]!.store!
/**
 * The cloud's store comes first, then this shop hears of it. Reading the settings starts a refresh
 * that nobody awaits; the pause lets it finish, so that a late answer doesn't mix with what the
 * test sets next.
 */
async function openStore() {
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  await refreshStorefrontProvisioning()
  await shop.invoke('storefront:config')
  await wait(50)
}

test('only what was edited changes, whoever changed the rest meanwhile', async () => {
  await openStore()
  store().config = { trade_name: 'Mercearia', manual_pix_enabled: 1, hero_title: 'Da portaria' }
  // The empty slug and public_url are what a form may send back. editsOf drops both, so the slug
  // in the answer is still the cloud's.
  const saved = await shop.invoke('storefront:save-config', { hero_title: 'Fresco todo dia', slug: '', public_url: '' })
  expect(saved).toMatchObject({
    queued: false,
    created: true,
    hero_title: 'Fresco todo dia',
    slug: 'mercearia-da-rita',
  })
  // Pix and the trade name were changed only in the cloud. They survive because hearStoreConfig
  // fetches them before the whole record is sent.
  expect(store().config).toMatchObject({
    trade_name: 'Mercearia',
    manual_pix_enabled: 1,
    hero_title: 'Fresco todo dia',
  })

  // The whole answer goes back, as a form holds it.
  const saveAll = async () => {
    await shop.invoke('storefront:save-config', await shop.invoke('storefront:config'))
    return getSetting('fast_remote_storefront_config').length
  }
  // Equal lengths show that the marks of an answer are stripped before storing; otherwise the
  // record would grow with each round.
  expect(await saveAll()).toBe(await saveAll())
  expect(JSON.stringify(store().config)).not.toMatch(/provisioning|businessProfile|localFirst|queued/)
})

test('what the form shows of a store is in the store once it is published, and what somebody decided stays', async () => {
  await openStore()
  const decided = {
    pickup_enabled: 0,
    delivery_payment_methods_json: '["cash"]',
    businessHours: { mon: { open: '10:00' } },
  }
  store().config = { trade_name: 'Mercearia', ...decided }
  await shop.invoke('storefront:save-config', { business_hours_enabled: 1 })
  const hours = { enabled: true, open: '08:00', close: '18:00' }
  // Defaults fill only the gaps: Monday keeps its 10:00 and gains the 18:00 close, while Sunday
  // gets the usual hours but stays closed.
  expect(store().config).toMatchObject({
    ...{ ...decided, business_hours_enabled: 1, payment_on_pickup_enabled: 1 },
    pickup_payment_methods: ['cash', 'pix', 'debit_card', 'credit_card'],
    businessHours: { mon: { ...hours, open: '10:00' }, sat: hours, sun: { ...hours, enabled: false } },
  })
  // The choice is already there under its _json name, so no default list may appear beside it.
  expect(store().config).not.toHaveProperty('delivery_payment_methods')
})

// The last column says whether the edit stays waiting. Only the refusal drops it, since sending
// the same thing again would not help.
test.each([
  ['an expired login', { status: 401 }, true],
  ['no line', { as: 'cut' as const }, true],
  ['an answer that says it failed', { status: 200, body: { ok: false } }, true],
  ['a refusal', { status: 422, body: { error: 'Nome inválido.' } }, false],
])('an edit that meets %s', async (_, behaviour, waits) => {
  await openStore()
  const stop = shop.cloud.when('/api/storefront/config', behaviour)
  const save = shop.invoke('storefront:save-config', { trade_name: 'Nova' })
  if (!waits) {
    await expect(save).rejects.toThrow('Nome inválido.')
    expect(getSetting('storefront_pending_config')).toBe('')
    stop()
    // The name that was refused is still shown until a refresh brings the cloud's own back, hence
    // the polling.
    await vi.waitUntil(async () => (await shop.invoke('storefront:config')).trade_name === 'Mercearia da Rita', 9000)
    return
  }
  expect(await save).toMatchObject({
    ...{ queued: true, offline: true, warning: 'Configuração salva no PDV e aguardando sincronização.' },
  })
  stop()
  // The cloud's older name neither hides the edit nor goes back with it.
  await shop.invoke('storefront:open')
  await wait(50)
  expect(await shop.invoke('storefront:config')).toMatchObject({ trade_name: 'Nova', queued: true })
  await flushStorefrontPending()
  expect([store().config?.trade_name, getSetting('storefront_pending_config')]).toEqual(['Nova', ''])
})

// The last column is what somebody else changes meanwhile. After the first two answers the edit
// waits and the next flush hears the hero title. An empty config counts as no news, so the edit
// goes out with the settings known here, and nothing newer is expected.
test.each([
  [500, {}, { hero_title: 'Da portaria' }],
  [200, { ok: false, error: 'Manutenção.' }, { hero_title: 'Da portaria' }],
  [200, { config: null }, {}],
])('the cloud’s other settings survive an edit before which it answered %i %j', async (status, body, newer) => {
  await openStore()
  store().config = { manual_pix_enabled: 1 }
  await shop.invoke('storefront:save-config', { trade_name: 'Empório' })
  Object.assign(store().config!, newer)
  shop.cloud.when('/api/storefront/config', { status, body, once: true })
  await shop.invoke('storefront:save-config', { description: 'Fresco' })
  await flushStorefrontPending()
  const all = { trade_name: 'Empório', manual_pix_enabled: 1, description: 'Fresco', ...newer }
  expect(store().config).toMatchObject(all)
})

test('what is saved before there is a store goes with it', async () => {
  expect(await shop.invoke('storefront:save-config', { hero_title: 'Logo mais' })).toMatchObject({
    ...{ queued: true, pendingCreation: true },
  })
  // The flush hears the new store's settings before it sends the waiting edit, so the cloud's
  // trade name and the earlier title end up together.
  await shop.invoke('storefront:create', { slug: 'rita', templateKey: 'retail-demo-parent-v1' })
  await flushStorefrontPending()
  expect(store().config).toMatchObject({ hero_title: 'Logo mais', trade_name: 'Mercearia da Rita' })
})

test('only a web address is opened', async () => {
  await openStore()
  store().config = { trade_name: 'Mercearia', public_url: 'file:///etc/passwd' }
  await shop.invoke('storefront:config')
  shop.clock.advance(5000)
  await shop.invoke('storefront:config')
  await wait(50)
  const { url } = await shop.invoke('storefront:open')
  // The file address is first among the candidates but isn't a web address, so the next usable one
  // is opened.
  expect(url).toBe(`${shop.cloud.url}/mercearia-da-rita`)
  expect(await (await fetch(url)).text()).toContain('Mercearia')
})
