import { businessTimestampParts, isShopTime, type Moment } from '../../../common/dates'

let zone: string | undefined

/** The shop's time zone. Until it is known, this computer's clock is as good as any. */
export const setShopZone = (timezone: string | undefined): void => {
  zone = timezone
}

/**
 * A moment with the date and hour that the shop's clock shows, to be read by `getHours`, `toLocaleTimeString` and their
 * like: a computer with another time zone tells the same hours as the receipts.
 */
export function onShopClock(moment: Moment = new Date()): Date {
  if (isShopTime(moment)) return new Date(moment.replace(' ', 'T'))
  const at = new Date(moment)
  if (!zone || Number.isNaN(at.getTime())) return at
  const { date, time } = businessTimestampParts(at, zone)
  return new Date(`${date}T${time}`)
}
