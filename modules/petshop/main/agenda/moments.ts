import { isDateOnly, isShopTime } from '../../../../common/dates'
import { textOf } from '../../../../common/fields'
import { businessDate, businessTime, formatBusinessDateTime, momentOf } from '../../../../main/frame/clock'

/* The agenda is kept on the shop's clock, "2026-07-31T14:30": its texts compare and sort as the hours do. */

const onTheClock = (moment?: string) => `${businessDate(moment)}T${businessTime(moment).slice(0, 5)}`

export const shopNow = (): string => onTheClock()

/** What a form or another program names, as the agenda keeps it; '' for what no calendar or clock shows. */
export function agendaMoment(typed: unknown): string {
  const text = textOf(typed).slice(0, 40)
  const moment = momentOf(isDateOnly(text) ? `${text}T00:00` : text)
  if (!moment) return ''
  return isShopTime(text) ? text.replace(' ', 'T').slice(0, 16) : onTheClock(moment)
}

export const minutesAfter = (moment: string, minutes: number): string =>
  new Date(Date.parse(`${moment}Z`) + minutes * 60_000).toISOString().slice(0, 16)

/** "31/07/2026, 14:30", for papers and the history. */
export const hourText = (moment: string): string => formatBusinessDateTime(moment, { timeStyle: 'short' })
