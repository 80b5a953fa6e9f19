import { calendarDay } from './dates'

/* Dates in the spreadsheets that people bring along: from other programs, or typed off a notebook. */

const months = /\b(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*\b/i

/** The day at the head of a text, and what stands after it. A day that the calendar does not have is none. */
function dayAtHead(text: string): { day: string; rest: string } | null {
  const dayFirst = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{2,4})(?!\d)/.exec(text)
  const yearFirst = /^(\d{4})[/.-](\d{1,2})[/.-](\d{1,2})(?!\d)/.exec(text)
  const found = yearFirst ?? dayFirst
  if (!found) return null
  const [year, month, day] = yearFirst ? found.slice(1) : found.slice(1).reverse()
  const century = year!.length === 2 ? '20' : ''
  const written = `${century}${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}`
  return { day: calendarDay(written), rest: text.slice(found[0].length) }
}

/** A spreadsheet counts days from 30 December 1899. Only numbers that can be a date of today's people are one. */
function dayOfNumber(text: string): string {
  const days = Number(text.replace(',', '.'))
  return days > 20_000 && days < 90_000
    ? new Date(Date.UTC(1899, 11, 30) + Math.round(days) * 86_400_000).toISOString().slice(0, 10)
    : ''
}

/** Other ways of writing a moment: "Mar 15, 2023 9:05". Words beside a number are not yet a date. */
function writtenOut(text: string): string {
  const at = months.test(text) && /\d{4}/.test(text) ? new Date(text) : null
  if (!at || Number.isNaN(at.getTime())) return ''
  // Read by the computer's clock, and told by the same clock: what was written stays.
  return new Date(at.getTime() - at.getTimezoneOffset() * 60_000).toISOString()
}

/** The day that a cell means, as YYYY-MM-DD; empty for none. */
export function customerImportDateOnly(value: unknown): string {
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? '' : value.toISOString().slice(0, 10)
  const text = String(value ?? '').trim()
  const head = dayAtHead(text)
  return head ? head.day : dayOfNumber(text) || writtenOut(text).slice(0, 10)
}

/** "9:05", "09:05:30", or the part of a day as which a spreadsheet keeps a time; empty for none. */
function timeOfDay(text: string): string {
  const [, hour, minute, second = '00'] = /^(\d{1,2}):(\d\d)(?::(\d\d)(?:\.\d+)?)?$/.exec(text) ?? []
  if (hour && Number(hour) < 24 && Number(minute) < 60 && Number(second) < 60)
    return `${hour.padStart(2, '0')}:${minute}:${second}`
  const part = /^0?[.,]\d+$/.test(text) ? Number(text.replace(',', '.')) : Number.NaN
  return part >= 0 ? new Date(Math.min(86_399, Math.round(part * 86_400)) * 1000).toISOString().slice(11, 19) : ''
}

/**
 * When a sale of a spreadsheet was made. Its day and time stay as they are written, so that an exported sale comes back
 * unchanged; the stamp writes the same wall clock down once more.
 */
export function importedDateTime(dateCell: string, timeCell = ''): { date: string; time: string; iso: string } {
  const text = dateCell.trim()
  const head = dayAtHead(text)
  const long = head ? '' : writtenOut(text)
  const date = head ? head.day : dayOfNumber(text) || long.slice(0, 10)
  // A cell may hold both; a moment of the world clock ends in a Z.
  const own = head ? head.rest.trim().replace(/^T|Z$/g, '') : ''
  const given = own || timeCell.trim()
  const time = given ? timeOfDay(given) : long ? long.slice(11, 19) : '12:00:00'
  if (!date || !time) throw new Error(`Data inválida na planilha: ${`${text} ${timeCell}`.trim().slice(0, 60)}`)
  return { date, time, iso: `${date}T${time}.000Z` }
}
