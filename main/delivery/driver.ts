import { type Fields, textOf } from '../../common/fields'

/** Whoever brings the goods; beside these there are the cloud's own fields. */
export type DeliveryDriver = Fields & { name?: unknown; phone?: unknown; vehicle?: unknown; plate?: unknown }

const digits = (value: unknown) => textOf(value).replace(/\D/g, '')
const plateOf = (value: unknown) =>
  textOf(value)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')

export const deliveryDriverFingerprint = ({ name, phone, vehicle, plate }: DeliveryDriver): string =>
  [
    textOf(name).toLowerCase().replace(/\s+/g, ' '),
    digits(phone),
    textOf(vehicle).toLowerCase() || 'moto',
    plateOf(plate),
  ].join('|')

/** The same driver twice stays once; rows that name nobody yet all stay. */
export function dedupeDeliveryDrivers(rows: readonly DeliveryDriver[]): DeliveryDriver[] {
  const seen = new Set<string>()
  return rows
    .filter(row => {
      if (!textOf(row.name) && !digits(row.phone) && !textOf(row.plate)) return true
      const fingerprint = deliveryDriverFingerprint(row)
      if (seen.has(fingerprint)) return false
      seen.add(fingerprint)
      return true
    })
    .map(row => ({ ...row }))
}
