import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'

/** What bringing the goods costs up to a distance from the shop. */
export type RadiusBand = {
  name: string
  max_km: number
  fee_cents: number
  free_from_cents: number
  eta_minutes: number
  active: 0 | 1
  /** Its place in the list as it was given. */
  sort_order: number
}

const noWords = new Set(['0', 'false', 'off', 'no', 'nao', 'não'])

/** A switch as forms, the cloud and older programs write it. */
export function deliverySettingBool(value: unknown, otherwise: boolean): boolean {
  if (value === undefined || value === null || value === '') return otherwise
  if (typeof value === 'string') return !noWords.has(value.trim().toLowerCase())
  const number = Number(value)
  return Number.isFinite(number) ? number !== 0 : Boolean(value)
}

const mostBands = 30
const within = (least: number, most: number, value: number) => Math.min(most, Math.max(least, value))

/** Bands whose radii rise. Of several with one radius the first that was given counts. */
export function normalizeDeliveryRadiusBands(bands: unknown, context: Fields = {}): RadiusBand[] {
  const usualEta = Math.max(
    10,
    numberOf(context.ownDeliveryDefaultEtaMinutes ?? context.own_delivery_default_eta_minutes) || 60,
  )
  const sorted = listOf(bands)
    .slice(0, mostBands)
    .map((band, index) => bandOf(band, index, usualEta))
    .sort((one, other) => one.max_km - other.max_km)
  return sorted.filter(({ max_km }, index) => index === 0 || max_km > sorted[index - 1]!.max_km)
}

const bandOf = (band: Fields, index: number, usualEta: number): RadiusBand => ({
  name: (textOf(band.name) || `Faixa ${index + 1}`).slice(0, 80),
  max_km: within(0.5, 500, numberOf(band.max_km ?? band.maxKm ?? band.radius_km ?? band.radiusKm) || 5),
  fee_cents: centsOf(band.fee_cents ?? band.feeCents, band.fee),
  free_from_cents: centsOf(band.free_from_cents ?? band.freeFromCents, band.freeFrom),
  eta_minutes: within(10, 10_080, Math.round(numberOf(band.eta_minutes ?? band.etaMinutes) || usualEta)),
  active: deliverySettingBool(band.active, true) ? 1 : 0,
  sort_order: index,
})

const centsOf = (cents: unknown, reais: unknown): number =>
  Math.max(0, Math.round(cents === undefined || cents === null ? numberOf(reais) * 100 : numberOf(cents)))

/** How far the shop goes at most, by these bands. */
export const farthest = (bands: readonly RadiusBand[]): number => Math.max(0, ...bands.map(({ max_km }) => max_km))
