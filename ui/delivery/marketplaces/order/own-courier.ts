import type { Fields } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { onShopClock } from '../../../shell/words/shop-clock'

/** The shop's own courier, as typed. Times are "2026-03-14T20:40". */
export type OwnCourier = { firstName: string; lastName: string; phone: string; pickup: string; delivery: string }

export const isWhole = ({ firstName, lastName, phone, pickup, delivery }: OwnCourier): boolean =>
  !!firstName.trim() &&
  !!lastName.trim() &&
  digitsOf(phone).length >= 10 &&
  !!pickup &&
  !!delivery &&
  delivery >= pickup

/** Typed by the shop's clock, which may show another hour than this computer's. */
function secondsOf(time: string): number {
  const now = Date.now()
  const behind = Math.round((now - onShopClock(now).getTime()) / 60_000) * 60
  return Math.floor(new Date(time).getTime() / 1000) + behind
}

export const dispatchFields = ({ firstName, lastName, phone, pickup, delivery }: OwnCourier): Fields => ({
  courier_info: {
    courier_name: `${firstName.trim()} ${lastName.trim()}`,
    courier_first_name: firstName.trim(),
    courier_last_name: lastName.trim(),
    courier_phone_code: '+55',
    courier_phone: digitsOf(phone),
  },
  limit_time: { pickup_time: secondsOf(pickup), delivery_time: secondsOf(delivery) },
})
