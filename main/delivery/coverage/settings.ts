import { type Fields, numberOf, textOf } from '../../../common/fields'
import { getSetting } from '../../frame/settings'
import { deliverySettingBool, farthest, normalizeDeliveryRadiusBands, type RadiusBand } from './bands'

/** How the shop brings its goods: whether, how far, and for how much. The cloud works out an order's fee. */
export type DeliverySettings = {
  readonly [field: string]: unknown
  enabled: boolean
  /** The same as `enabled`. */
  ownDeliveryEnabled: boolean
  radiusEnabled: boolean
  exactZipEnabled: boolean
  zipRangeEnabled: boolean
  ownDeliveryMaxKm: number
  ownDeliveryBaseKm: number
  ownDeliveryBaseFeeCents: number
  ownDeliveryPerKmCents: number
  ownDeliveryMinimumCents: number
  ownDeliveryFreeFromCents: number
  ownDeliveryDefaultEtaMinutes: number
  chargeDeliveryBelowFreeEnabled: boolean
  radiusBands: RadiusBand[]
}

const usual = {
  ownDeliveryMaxKm: 10,
  ownDeliveryBaseKm: 0,
  ownDeliveryBaseFeeCents: 0,
  ownDeliveryPerKmCents: 0,
  ownDeliveryMinimumCents: 0,
  ownDeliveryFreeFromCents: 0,
  ownDeliveryDefaultEtaMinutes: 60,
  chargeDeliveryBelowFreeEnabled: true,
}

/** The cloud writes some names in two ways. */
const maxKmOf = (record: Fields) => record.ownDeliveryMaxKm ?? record.own_delivery_max_km
const bandsOf = (record: Fields) => record.radiusBands ?? record.radius_bands ?? record.own_delivery_radius_bands
const byRadius = (record: Fields) => record.radiusEnabled ?? record.own_delivery_by_km_enabled

const decided = (record: Fields) => record.enabled ?? record.ownDeliveryEnabled
const isEnabled = (record: Fields, otherwise: boolean) => deliverySettingBool(decided(record), otherwise)

/**
 * How far the shop goes: as far as it says, and to the end of each band that is on. One that was switched off takes it
 * nowhere.
 */
function reach(record: Fields, bands: readonly RadiusBand[]): number {
  const km = Math.max(numberOf(maxKmOf(record)), farthest(bands.filter(({ active }) => active)))
  return km > 0 ? Math.max(0.5, km) : usual.ownDeliveryMaxKm
}

/** The cloud's record as a screen reads it. A shop that has decided nothing yet delivers or not, as the caller says. */
export function deliverySettingsOf(record: Fields, delivers: boolean): DeliverySettings {
  const radiusBands = normalizeDeliveryRadiusBands(bandsOf(record), record)
  const enabled = isEnabled(record, delivers)
  return {
    ...usual,
    ...record,
    enabled,
    ownDeliveryEnabled: enabled,
    radiusEnabled: deliverySettingBool(byRadius(record), false),
    exactZipEnabled: deliverySettingBool(record.exactZipEnabled, true),
    zipRangeEnabled: deliverySettingBool(record.zipRangeEnabled, true),
    chargeDeliveryBelowFreeEnabled: deliverySettingBool(record.chargeDeliveryBelowFreeEnabled, true),
    radiusBands,
    ownDeliveryMaxKm: reach(record, radiusBands),
  }
}

/** For the till alone, which shows every band, on or off. Nobody saves this. */
export const asFarAsAnyBand = (settings: DeliverySettings): DeliverySettings => ({
  ...settings,
  ownDeliveryMaxKm: farthest(settings.radiusBands) || settings.ownDeliveryMaxKm,
})

/** Without `enabled` nobody has decided yet whether the shop delivers. */
export type ChosenSettings = Omit<DeliverySettings, 'enabled' | 'ownDeliveryEnabled'> & { enabled: boolean | undefined }

/** What a form chose, with what is known for the rest. */
export function mergedSettings(asked: Fields, known: Fields): ChosenSettings {
  const value = (name: string) => asked[name] ?? known[name]
  const atLeast = (least: number, name: keyof typeof usual) =>
    Math.max(least, numberOf(value(name)) || Number(usual[name]))
  const radiusBands = normalizeDeliveryRadiusBands(bandsOf(asked) ?? bandsOf(known), asked)
  // Zero is no place in Brazil: it was saved before anybody knew where the shop is.
  const place = (name: string, setting: 'company_latitude' | 'company_longitude') =>
    numberOf(value(name)) || numberOf(getSetting(setting))
  return {
    enabled: isEnabled('enabled' in asked ? { enabled: asked.enabled } : known, true),
    radiusEnabled: deliverySettingBool(byRadius(asked) ?? byRadius(known), false),
    exactZipEnabled: deliverySettingBool(value('exactZipEnabled'), true),
    zipRangeEnabled: deliverySettingBool(value('zipRangeEnabled'), true),
    ownDeliveryMaxKm: reach({ ownDeliveryMaxKm: maxKmOf(asked) ?? maxKmOf(known) }, radiusBands),
    ownDeliveryBaseKm: atLeast(0, 'ownDeliveryBaseKm'),
    ownDeliveryBaseFeeCents: atLeast(0, 'ownDeliveryBaseFeeCents'),
    ownDeliveryPerKmCents: atLeast(0, 'ownDeliveryPerKmCents'),
    ownDeliveryMinimumCents: atLeast(0, 'ownDeliveryMinimumCents'),
    ownDeliveryFreeFromCents: atLeast(0, 'ownDeliveryFreeFromCents'),
    ownDeliveryDefaultEtaMinutes: atLeast(10, 'ownDeliveryDefaultEtaMinutes'),
    chargeDeliveryBelowFreeEnabled: deliverySettingBool(value('chargeDeliveryBelowFreeEnabled'), true),
    radiusBands,
    storeLatitude: place('storeLatitude', 'company_latitude'),
    storeLongitude: place('storeLongitude', 'company_longitude'),
  }
}

/**
 * The store's own form sends everything: what it leaves out goes back to its default. As long as nobody has decided whether
 * the shop delivers, it shows "no" and the till delivers: whoever saves a fee there has not said no.
 */
export function replacedSettings(asked: Fields, known: Fields): ChosenSettings {
  const { storeLatitude: _, storeLongitude: __, ...settings } = mergedSettings(asked, {})
  const whole = Object.entries(settings).filter(([name]) => /Cents$|Minutes$/.test(name))
  return {
    ...settings,
    ...Object.fromEntries(whole.map(([name, value]) => [name, Math.round(Number(value))])),
    enabled: deliverySettingBool(asked.enabled, false) || (textOf(decided(known)) ? false : undefined),
  }
}

/** What the cloud gets: earlier programs left settings here whose bands were never looked at. */
export function settingsToSend(waiting: Fields): Fields {
  const radiusBands = normalizeDeliveryRadiusBands(bandsOf(waiting), waiting)
  return { ...waiting, radiusBands, ...(radiusBands.length > 0 && { ownDeliveryMaxKm: reach(waiting, radiusBands) }) }
}
