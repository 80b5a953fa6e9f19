import { calendarDay, isDateOnly, type Moment, wholeDate } from '../../../common/dates'
import { onShopClock } from './shop-clock'

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The date of a clock's figures, for form fields. */
export function localIsoDate(date: Date): string {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

export const todayLocal = (): string => localIsoDate(onShopClock())

export const currentMonth = (): string => todayLocal().slice(0, 7)

/** True for a day that the calendar has, written yyyy-mm-dd. */
export const isCalendarDate = (text: unknown): boolean => isDateOnly(text) && calendarDay(text) === text

/** The day of a date or a moment on the shop's clock, as yyyy-mm-dd; empty for neither. */
export function shopDay(value: unknown): string {
  const text = String(value ?? '').trim()
  const date = text && !wholeDate(text) ? onShopClock(text) : undefined
  return date && !Number.isNaN(date.getTime()) ? localIsoDate(date) : text.slice(0, 10)
}

/** dd/mm/yyyy of a date or a moment. A bare date is read at noon, so that it is the same day everywhere. */
export function formatDate(value: unknown): string {
  if (!value) return '—'
  const text = String(value)
  const date = /^\d{4}-\d{2}-\d{2}$/.test(text) ? new Date(`${text}T12:00:00`) : onShopClock(text)
  return Number.isNaN(date.getTime()) ? text : date.toLocaleDateString('pt-BR')
}

/** "14/03, 06:58" on the shop's clock; empty for no moment. */
export function formatDayAndTime(moment: unknown): string {
  const date = onShopClock(String(moment ?? ''))
  if (Number.isNaN(date.getTime())) return ''
  return date.toLocaleString('pt-BR', { day: '2-digit', month: '2-digit', hour: '2-digit', minute: '2-digit' })
}

/** "14/03/2026, 06:58" on the shop's clock. */
export function formatDateTimeShort(moment: unknown, missing = '—'): string {
  const date = onShopClock(moment ? (moment as Moment) : Number.NaN)
  return Number.isNaN(date.getTime())
    ? missing
    : date.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' })
}

/** "06:58" on the shop's clock; empty for no moment. */
export function formatTime(moment: unknown): string {
  const date = onShopClock(moment ? (moment as Moment) : Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' })
}

/** The date at the head of a text, only rearranged: no clock and no time zone can change it. */
export function formatIsoDate(value: unknown, missing = '—'): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(String(value ?? '')) ?? []
  return day ? `${day}/${month}/${year}` : missing
}

/** "05/03" of a day, "03/25" of a month; with the year in full "05/03/2025" and "03/2025". */
export function formatShortDate(text: string, withYear = false): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})(?:-(\d{2}))?$/.exec(text) ?? []
  if (!year) return text
  if (day) return withYear ? `${day}/${month}/${year}` : `${day}/${month}`
  return `${month}/${withYear ? year : year.slice(2)}`
}
