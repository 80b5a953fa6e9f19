/*
 * Checks how radius bands and switches are read, and that the till's form and the store's form
 * agree on what they save. The first tests call the pure functions with odd input. The later ones
 * open a shop with a cloud, change settings through the channels and compare what both screens and
 * the cloud then hold.
 */
import { expect, test, vi } from 'vitest'
import { openShop, ritaPin } from '../../../tests/shop'
import { refreshStorefrontProvisioning } from '../../storefront/provisioning'
import { deliverySettingBool, normalizeDeliveryRadiusBands } from './bands'
import { deliverySettingsOf } from './settings'

// The radii read as 5, 3, 5 and 5, since a zero counts as not given and becomes the usual 5.
// Sorting keeps equal radii in their given order, so place 0 stays and places 2 and 3 drop out.
test('of bands with one radius the first that was given counts, and their radii rise', () => {
  const bands = normalizeDeliveryRadiusBands(
    JSON.stringify([{ max_km: 5 }, { max_km: 3 }, { max_km: 5, fee: 9 }, { max_km: 0 }]),
    { ownDeliveryDefaultEtaMinutes: 45 },
  )
  expect(bands.map(({ max_km, sort_order, eta_minutes }) => [max_km, sort_order, eta_minutes])).toEqual([
    [3, 1, 45],
    [5, 0, 45],
  ])
  const many = Array.from({ length: 35 }, (_, index) => ({ max_km: index + 1 }))
  expect(normalizeDeliveryRadiusBands(many)).toHaveLength(30)
  // Broken JSON gives no bands instead of an error.
  expect(normalizeDeliveryRadiusBands('{')).toEqual([])
})

// Only a zero or missing radius falls back to 5; -3 is a number and is lifted to 0.5. The other
// limits show as 900 km held to 500, 5 minutes lifted to 10 and 20 000 held to 10 080.
test.each([
  [{ fee: 7.5 }, { fee_cents: 750, name: 'Faixa 1', max_km: 5, eta_minutes: 60, active: 1 }],
  [
    { fee: '7,50', radiusKm: '2,5', active: 'não' },
    { fee_cents: 750, max_km: 2.5, active: 0 },
  ],
  [
    { eta_minutes: 5, max_km: 900, fee_cents: -1 },
    { eta_minutes: 10, max_km: 500, fee_cents: 0 },
  ],
  [
    { etaMinutes: 20_000, max_km: -3, freeFromCents: 4990.4 },
    { eta_minutes: 10_080, max_km: 0.5, free_from_cents: 4990 },
  ],
])('a band is read as %o', (band, read) => {
  expect(normalizeDeliveryRadiusBands([band])[0]).toMatchObject(read)
})

test('switches are read as people and programs write them', () => {
  expect(['Off', ' NÃO ', 0, '0', false].map(value => deliverySettingBool(value, true))).not.toContain(true)
  // Two spaces are not the empty text: they are no word for "no", so they read as on, while ''
  // takes the fallback.
  expect(['sim', '1', '  ', 1, true].map(value => deliverySettingBool(value, false))).not.toContain(false)
  expect([undefined, null, ''].map(value => deliverySettingBool(value, true))).not.toContain(false)
})

test('a band that is switched off takes the shop nowhere, whichever form saves another fee', async () => {
  const shop = await openShop({ login: ritaPin, cloud: true })
  const company = shop.cloud.state.companies[0]!
  shop.cloud.openStore(company)
  await refreshStorefrontProvisioning()
  // The till shows 50, the end of the farthest band, on or off. What is saved is max(3, 4) = 4,
  // because the band of 50 is off.
  company.deliverySettings = { ownDeliveryMaxKm: 3, radius_bands: [{ max_km: 4 }, { max_km: 50, active: 0 }] }
  // A reading answers from the cache while the cloud is asked behind it, so it is repeated until
  // the new record has arrived.
  await vi.waitFor(async () => expect(await shop.invoke('delivery:settings')).toMatchObject({ ownDeliveryMaxKm: 50 }))

  const form = await shop.invoke('storefront:delivery-settings')
  const saved = await shop.invoke('storefront:save-delivery-settings', { ...form, ownDeliveryBaseFeeCents: 700 })
  const atTill = await shop.invoke('delivery:settings:save', { ownDeliveryPerKmCents: 90 })
  const there = company.deliverySettings
  for (const settings of [form, saved, atTill, there])
    expect(settings).toMatchObject({ ownDeliveryMaxKm: 4, radiusBands: [{ max_km: 4 }, { max_km: 50, active: 0 }] })
  shop.close()
})

test('a fee that is typed for the store decides nothing about who delivers', async () => {
  const shop = await openShop({ login: ritaPin, cloud: true })
  const company = shop.cloud.state.companies[0]!
  shop.cloud.openStore(company)
  await refreshStorefrontProvisioning()
  const offered = async () => [
    (await shop.invoke('storefront:delivery-settings')).enabled,
    (await shop.invoke('delivery:settings')).ownDeliveryEnabled,
  ]
  /** As the store's form does it: what it read, with what was edited. */
  const save = async (edits: Record<string, unknown>) =>
    shop.invoke('storefront:save-delivery-settings', {
      ...(await shop.invoke('storefront:delivery-settings')),
      ...edits,
    })
  // With nothing decided, each screen fills in its own fallback: the store's form says no, the
  // till says yes.
  const undecided = [false, true]
  expect(await offered()).toEqual(undecided)
  await save({ ownDeliveryBaseFeeCents: 850 })
  expect(company.deliverySettings).toMatchObject({ ownDeliveryBaseFeeCents: 850 })
  expect(await offered()).toEqual(undecided)
  // Once somebody has decided, yes or no, both screens say the same, and a fee saved afterwards
  // must not bring the undecided state back.
  for (const enabled of [true, false]) {
    await save({ enabled })
    await save({ ownDeliveryBaseFeeCents: 900 })
    expect(await offered()).toEqual([enabled, enabled])
  }
  shop.close()
})

// The fallback `true` plays no part here, since the record itself says false.
test('the cloud knows one switch, the screens two', () =>
  expect(deliverySettingsOf({ enabled: false }, true)).toMatchObject({ ownDeliveryEnabled: false }))
