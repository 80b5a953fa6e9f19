import { onClockOf } from '../../../common/reports/shop-clock'
import { reports } from '../store'

/** A moment as the shop's clock showed it: a question about "14h às 18h" lists nothing of 17:00 to 21:00. */
export const onShopClock = (moment: string): string => onClockOf(reports().timezone, moment)
