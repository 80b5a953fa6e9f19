import { onShopClock } from '../../../shell/words/shop-clock'

/** Now on the shop's clock, as a field for date and time holds it: "2026-07-31T09:05". */
export function localMinute(): string {
  const at = onShopClock()
  return new Date(at.getTime() - at.getTimezoneOffset() * 60_000).toISOString().slice(0, 16)
}
