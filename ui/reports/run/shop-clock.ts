import { businessTimestampParts } from '../../../common/dates'
import { reports } from '../store'

const hasZone = /^\d{4}-\d\d-\d\dT.*(Z|[+-]\d\d:?\d\d)$/

/** A moment as the shop's clock showed it: a question about "14h às 18h" lists nothing of 17:00 to 21:00. */
export function onShopClock(moment: string): string {
  if (!hasZone.test(moment)) return moment
  const { date, time } = businessTimestampParts(moment, reports().timezone)
  return date ? `${date}T${time}` : moment
}
