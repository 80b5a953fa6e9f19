import { businessTimestampParts } from '../dates'

const hasZone = /^\d{4}-\d\d-\d\dT.*(Z|[+-]\d\d:?\d\d)$/

/** A moment as the shop's clock showed it, on screen, on paper and in a sheet: "2026-07-30T22:05:10". */
export function onClockOf(zone: unknown, moment: string): string {
  if (!hasZone.test(moment)) return moment
  const { date, time } = businessTimestampParts(moment, zone)
  return date ? `${date}T${time}` : moment
}
