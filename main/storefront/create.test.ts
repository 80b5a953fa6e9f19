/*
 * Runs the store's creation through the shop's own channels against a simulated cloud whose routes
 * can be cut, lose an answer or fail. The tests follow a request from the link that is typed to
 * the store that exists, and check that a lost answer or a missing line gives neither a second
 * store nor a forgotten one. Others cover the store that comes with the subscription, a till that
 * isn't the Host, and who may do what. Each test opens its own shop, signed in with ritaPin, and
 * closes it afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSetting, setSettings } from '../frame/settings'
import { validateStorefrontSlug } from './link'
import { flushStorefrontPending } from './pending'
import { ensureStorefrontEntitlementReady } from './prepare'
import { cachedStorefrontProvisioning, refreshStorefrontProvisioning } from './provisioning'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Read anew on each call, because the tests change the company on the cloud's side while they run.
 */
const company = () => shop.cloud.state.companies[0]!
const create = (slug = 'Loja da Rita') =>
  shop.invoke('storefront:create', { slug, templateKey: 'retail-demo-parent-v1' })
const asked = (route: string) => shop.cloud.calls.filter(call => call.route === route).length

// The third link is 61 characters long once its space is a hyphen; the cut at 60 drops the y and
// leaves the hyphen at the end. In the fourth, the outer hyphens don't count, so one letter
// remains of the three that are needed.
test.each([
  ['Loja da Maria!', 'loja-da-maria'],
  [' Ção ', 'cao'],
  [`${'x'.repeat(59)} y`, `${'x'.repeat(59)}-`],
  ['--a--', 'pelo menos 3'],
  ['Admin', 'reservado'],
])('the link %j', (typed, result) => {
  // Kept as a function, since toThrow has to make the call itself.
  const link = () => validateStorefrontSlug(typed)
  // A link holds no spaces, so an expected text with one is part of an error message.
  if (result.includes(' ') || result === 'reservado') expect(link).toThrow(result)
  else expect(link()).toBe(result)
})

test('a taken link is told while one types, and refused', async () => {
  expect(await shop.invoke('storefront:slug-check', { slug: 'Mercado Central' })).toMatchObject({
    ...{ available: false, slug: 'mercado-central', message: expect.stringContaining('já está em uso') },
  })
  // A refusal must leave creationPending false, or the next pass would send the same taken link
  // again.
  await expect(create('mercado-central')).rejects.toThrow('já está em uso')
  expect(cachedStorefrontProvisioning()).toMatchObject({
    ...{ created: false, creationPending: false, creationError: expect.stringContaining('já está em uso') },
  })
  const cut = shop.cloud.when('*', { as: 'cut' })
  // Null means unknown: without a line a link must be called neither free nor taken.
  expect(await shop.invoke('storefront:slug-check', { slug: 'rita' })).toMatchObject({ available: null, offline: true })
  cut()
  expect(await create()).toMatchObject({ created: true, queued: false, slug: 'loja-da-rita', creationError: '' })
  // The cloud counts this link as taken by now; checkSlug answers from the cached record that it
  // is the shop's own.
  expect(await shop.invoke('storefront:slug-check', { slug: 'loja-da-rita' })).toMatchObject({ available: true })
})

test('the answer gets lost: one store, with the link that was asked for', async () => {
  shop.cloud.when('/api/storefront/create', { as: 'lost', once: true })
  expect(await create()).toMatchObject({ created: true, queued: false, reconciled: true, slug: 'loja-da-rita' })
  // One request proves that the store was found by reading it, not by asking for it again.
  expect(asked('/api/storefront/create')).toBe(1)
})

test('the line is gone after that, too: it is found later, and not taken for somebody else’s', async () => {
  shop.cloud.when('/api/storefront/create', { as: 'lost', once: true })
  // With this route cut as well, nothing can tell whether the store came into being, so the
  // request has to stay queued.
  const silent = shop.cloud.when('/api/storefront/provisioning', { as: 'cut' })
  expect(await create()).toMatchObject({
    created: false,
    queued: true,
    creationPending: true,
    pendingSlug: 'loja-da-rita',
  })
  // Whoever presses again gets the refusal of a link that is taken by the shop itself.
  silent()
  expect(await create()).toMatchObject({ created: true, slug: 'loja-da-rita' })
})

test('asked for without a line, it comes with the next pass; whatever else fails', async () => {
  const gone = shop.cloud.when('*', { as: 'cut' })
  expect(await create()).toMatchObject({ queued: true, creationPending: true })
  expect(await shop.invoke('storefront:retry-create')).toMatchObject({ created: false, retryError: expect.any(String) })
  gone()
  // Gives the same pass something else to send, which the 401 below makes fail. The store must
  // come all the same, and retryCreate must not report the other failure as its own.
  setSetting('storefront_pending_delivery_zones', '[{"name":"Centro"}]')
  shop.cloud.when('/api/storefront/delivery-zones', { status: 401 })
  expect(await shop.invoke('storefront:retry-create')).toMatchObject({ created: true, slug: 'loja-da-rita' })
})

test('a new shop whose store is the owner’s to ask for sees no error, and the cloud is asked once', async () => {
  // The company has no online_store feature here, so no store comes, and that must not look like
  // an error to the owner.
  expect(await ensureStorefrontEntitlementReady()).toEqual({ ok: true, pendingCreation: true })
  expect(cachedStorefrontProvisioning()).toMatchObject({ creationPending: false, creationError: '' })
  // SQLite counts the rows changed on this connection; an equal number afterwards means that the
  // second call wrote nothing.
  const written = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = written()
  await ensureStorefrontEntitlementReady()
  expect([asked('/api/storefront/create'), written()]).toEqual([1, before])
})

const published = () => shop.db.prepare('SELECT count(*) FROM products WHERE storefront_published = 1').pluck().get()
/**
 * Saved as hidden, so that a count of 1 in published can only come from the creation of the store.
 */
const addProduct = () =>
  shop.invoke('products:save', { data: { name: 'Arroz', price: 5, stock: 3, storefront_published: 0 } } as never)

test('the subscription brings a store with all goods; one that the owner asked for keeps its link and what is hidden', async () => {
  await addProduct()
  company().features = { online_store: true }
  await ensureStorefrontEntitlementReady()
  expect([published(), cachedStorefrontProvisioning().slug, company().store?.whatsapp]).toMatchObject([
    ...[1, 'mercearia-da-rita', { configured: true }],
  ])
  expect(await ensureStorefrontEntitlementReady()).toMatchObject({ ready: true })

  // From here the shop starts over without a store: the cloud forgets it, the goods are hidden
  // again and the cached records are emptied.
  company().store = undefined
  shop.db.exec('UPDATE products SET storefront_published = 0')
  setSettings({ storefront_provisioning_cache: '', fast_remote_storefront_config: '' })
  const gone = shop.cloud.when('*', { as: 'cut' })
  await create('minha-loja')
  gone()
  // Clearing this lets the subscription's step run again while the owner's own request still
  // waits. That request must win: its link is used, the product stays hidden, and nothing is left
  // pending.
  setSetting('storefront_entitlement_bootstrap', '')
  await ensureStorefrontEntitlementReady()
  expect([published(), company().store?.slug, getSetting('storefront_pending_create')]).toEqual([0, 'minha-loja', '0'])
})

test('a store of the subscription whose answer was lost has all goods, too, whoever finds it', async () => {
  await addProduct()
  company().features = { online_store: true }
  shop.cloud.when('/api/storefront/create', { as: 'lost', once: true })
  const silent = shop.cloud.when('/api/storefront/provisioning', { as: 'cut' })
  await expect(ensureStorefrontEntitlementReady()).rejects.toThrow()
  silent()
  // A plain refresh finds the store here, not the step that asked for it, and the goods must be
  // published even so.
  await refreshStorefrontProvisioning()
  expect([published(), cachedStorefrontProvisioning().created]).toEqual([1, true])
})

test('a till that signs in knows of the store, whose orders it hears of', async () => {
  // A terminal publishes no goods, yet it still has to learn that the store exists.
  setSetting('device_role', 'terminal')
  shop.cloud.openStore(company())
  await ensureStorefrontEntitlementReady()
  expect(cachedStorefrontProvisioning().created).toBe(true)
})

test('who may', async () => {
  shop.login(julianaPin)
  await expect(create()).rejects.toThrow('não tem permissão')
  await expect(shop.invoke('storefront:save-config', {})).rejects.toThrow('não tem permissão')
  await expect(shop.invoke('commerce433:request', { path: 'shipping' })).rejects.toThrow('Somente o proprietário')
  // Reading stays open to an operator who may change nothing.
  expect(await shop.invoke('storefront:config')).toMatchObject({ created: false })
  await flushStorefrontPending()
})
