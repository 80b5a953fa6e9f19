import { cellText, type NumberRule } from './cells'

/** The formats that every spreadsheet program knows by number. A Brazilian one shows dates by day, month and year. */
const builtIn: Record<number, string> = { 1: '0', 2: '0.00', 9: '0%', 10: '0.00%' }
for (const id of [14, 15, 16, 17, ...Array.from({ length: 10 }, (_, at) => 27 + at)]) builtIn[id] = 'dd/mm/yyyy'
for (const id of [18, 19, 20, 21, 45, 46, 47]) builtIn[id] = 'hh:mm'
builtIn[22] = 'dd/mm/yyyy hh:mm'

export const formatOf = (id: number, own: ReadonlyMap<number, string>): string => own.get(id) ?? builtIn[id] ?? ''

/** A format without its colours, conditions and literal texts. */
const bare = (format: string) => format.split(';')[0]!.replace(/\[[^\]]*\]|"[^"]*"|\\.|_./g, '')

const isDate = (format: string) => /[dy]/i.test(bare(format)) && !/general/i.test(format)

const isTime = (format: string) => /h/i.test(bare(format))

/** Day numbers count from the end of 1899, with a 29 February 1900 that never was. */
function momentOfDayNumber(days: number): string {
  const date = new Date(Math.round((days - 25_569) * 86_400) * 1000)
  return Number.isNaN(date.getTime()) ? '' : date.toISOString()
}

export const dateOfDayNumber = (days: number): string => momentOfDayNumber(days).slice(0, 10)

/** Codes that were typed as numbers keep the zeros that their format shows. */
export const withLeadingZeros: NumberRule = (value, format) =>
  /^0{2,}$/.test(format) ? cellText(value).padStart(format.length, '0') : value

/** What a person reads in the cell. */
export const asShown: NumberRule = (value, format) => {
  const moment = isDate(format) || isTime(format) ? momentOfDayNumber(value) : ''
  if (moment) {
    const date = isDate(format) ? moment.slice(0, 10).split('-').reverse().join('/') : ''
    // Midnight is what a day without a time holds.
    const time = isTime(format) && (!date || value % 1) ? moment.slice(11, 19) : ''
    return [date, time].filter(Boolean).join(' ')
  }
  const places = bare(format)
  if (places.includes('%')) return `${cellText(Number((value * 100).toPrecision(15)))}%`
  // A CPF or a telephone number: only the places are given, and a leading zero belongs to it.
  const digits = /^[0\s/()-]*$/.test(places) ? places.replace(/[^0]/g, '').length : 0
  return digits > 1 && Number.isInteger(value) && value >= 0 ? cellText(value).padStart(digits, '0') : cellText(value)
}
