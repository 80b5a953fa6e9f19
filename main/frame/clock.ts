import {
  businessLocalDateTimeToIso,
  businessPeriod,
  businessTimestampParts,
  calendarDay,
  defaultTimezone,
  isDateOnly,
  isShopTime,
  type Moment,
  normalizeBusinessTimezone,
  shiftDate,
} from '../../common/dates'
import { getSetting } from './settings'
import { state } from './state'

/** Every stored moment: ISO-8601 in UTC with milliseconds. */
export const now = (): string => new Date().toISOString()

export const businessTimezone = () =>
  state.databaseOpen ? normalizeBusinessTimezone(getSetting('business_timezone')) : defaultTimezone

/** The date on the shop's wall clock, whatever zone the computer is set to. */
export const businessDate = (moment: Moment = Date.now(), zone: string = businessTimezone()): string =>
  businessTimestampParts(moment, zone).date

export const businessTime = (moment: Moment = Date.now(), zone: string = businessTimezone()): string =>
  businessTimestampParts(moment, zone).time

/** Two ISO texts, the second one exclusive, between which whatever was stored on these days of the shop lies. */
export const businessInstants = (dateFrom: string, dateTo: string) =>
  businessPeriod(dateFrom, dateTo, businessTimezone())

export function formatBusinessDateTime(
  moment: Moment | null | undefined,
  options: Pick<Intl.DateTimeFormatOptions, 'dateStyle' | 'timeStyle'> = {},
): string {
  if (moment === null || moment === undefined || moment === '') return ''
  const isAsShown = isShopTime(moment)
  const at = new Date(isAsShown ? `${moment.replace(' ', 'T')}Z` : moment)
  if (Number.isNaN(at.getTime())) return ''
  return new Intl.DateTimeFormat('pt-BR', {
    dateStyle: 'short',
    timeStyle: 'medium',
    ...options,
    timeZone: isAsShown ? 'UTC' : businessTimezone(),
  }).format(at)
}

/** The moment that a form names, by the shop's clock where it names no zone; '' for what no calendar or clock shows. */
export function momentOf(typed: unknown): string {
  const text = String(typed ?? '').trim()
  const day = calendarDay(text)
  if (!day) return ''
  try {
    return isShopTime(text)
      ? businessLocalDateTimeToIso(day, text.slice(11), businessTimezone())
      : new Date(text).toISOString()
  } catch {
    return ''
  }
}

/** Shifts a calendar date; anything that is no date answers with the shop's today. */
export function shiftDateOnly(date: unknown, days: number): string {
  return isDateOnly(date) ? shiftDate(date, days) : businessDate()
}

export const addDaysDate = (days: unknown): string => shiftDate(businessDate(), Number(days) || 0)

/** "YYYYMMDD" by the computer's own clock: names of backup files and once-a-day markers. */
export function localDateKey(moment: Moment = Date.now()): string {
  const at = new Date(moment)
  const two = (part: number) => String(part).padStart(2, '0')
  return `${at.getFullYear()}${two(at.getMonth() + 1)}${two(at.getDate())}`
}
