import { expect, test } from 'vitest'
import { deliverySettingBool, normalizeDeliveryRadiusBands } from './bands'
import { deliverySettingsOf, settingsToSend } from './settings'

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
  expect(normalizeDeliveryRadiusBands('{')).toEqual([])
})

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
  expect(['sim', '1', '  ', 1, true].map(value => deliverySettingBool(value, false))).not.toContain(false)
  expect([undefined, null, ''].map(value => deliverySettingBool(value, true))).not.toContain(false)
})

test('a band that is switched off widens the area that a screen shows, not the one that is sent', () => {
  const radiusBands = [{ max_km: 4 }, { max_km: 12, active: 0 }]
  expect(deliverySettingsOf({ radius_bands: radiusBands, ownDeliveryMaxKm: 6 }, true).ownDeliveryMaxKm).toBe(12)
  expect(settingsToSend({ radiusBands, ownDeliveryMaxKm: 3 }).ownDeliveryMaxKm).toBe(4)
  // The cloud knows one switch, the screens two.
  expect(deliverySettingsOf({ enabled: false }, true)).toMatchObject({ ownDeliveryEnabled: false })
})
