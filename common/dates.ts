/** Brazil's time zones, in the order in which they are offered. */
export const BRAZIL_TIMEZONES = [
  'America/Noronha',
  'America/Sao_Paulo',
  'America/Fortaleza',
  'America/Recife',
  'America/Bahia',
  'America/Maceio',
  'America/Belem',
  'America/Araguaina',
  'America/Santarem',
  'America/Cuiaba',
  'America/Campo_Grande',
  'America/Manaus',
  'America/Porto_Velho',
  'America/Boa_Vista',
  'America/Rio_Branco',
  'America/Eirunepe',
] as const

export type BrazilTimezone = (typeof BRAZIL_TIMEZONES)[number]
export type Moment = Date | string | number

/** Whether something happened less than so many milliseconds ago. A clock that was set back keeps nobody waiting. */
export const isWithin = (since: number, ms: number): boolean => Math.abs(Date.now() - since) < ms

/** "2026-12-31 23:40", as the online store tells of its orders: without a zone it is what the shop's clock showed. */
export const isShopTime = (moment: unknown): moment is string =>
  typeof moment === 'string' && moment.includes(':') && !/(z|[+-]\d\d:?\d\d)$/i.test(moment)

export const defaultTimezone: BrazilTimezone = 'America/Sao_Paulo'

export function normalizeBusinessTimezone(zone: unknown): BrazilTimezone {
  const name = String(zone ?? '').trim()
  return BRAZIL_TIMEZONES.find(known => known === name) ?? defaultTimezone
}

const clocks = new Map<string, Intl.DateTimeFormat>()

function clockOf(zone: BrazilTimezone): Intl.DateTimeFormat {
  let clock = clocks.get(zone)
  if (!clock) {
    clock = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      calendar: 'gregory',
      hourCycle: 'h23',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
    })
    clocks.set(zone, clock)
  }
  return clock
}

/** Date and time on the shop's wall clock; empty texts for an invalid moment. */
export function businessTimestampParts(moment: Moment, zone: unknown): { date: string; time: string } {
  const at = new Date(moment)
  if (Number.isNaN(at.getTime())) return { date: '', time: '' }
  const part: Record<string, string> = {}
  for (const { type, value } of clockOf(normalizeBusinessTimezone(zone)).formatToParts(at)) part[type] = value
  return {
    date: `${part.year!.padStart(4, '0')}-${part.month}-${part.day}`,
    time: `${part.hour}:${part.minute}:${part.second}`,
  }
}

/** The date at the head of a text, its calendar unchecked; of an ISO moment this is the UTC date. */
export function parseDateOnly(value: unknown): string {
  const head = String(value ?? '').slice(0, 10)
  return /^\d{4}-\d{2}-\d{2}$/.test(head) ? head : ''
}

/** A date and nothing more, its calendar unchecked. */
export const isDateOnly = (value: unknown): value is string =>
  typeof value === 'string' && value.length === 10 && parseDateOnly(value) !== ''

/** The date that was typed; empty for any other text. */
export function wholeDate(value: unknown): string {
  const text = String(value ?? '').trim()
  return isDateOnly(text) ? text : ''
}

/** The date at the head of a text, if the calendar has it. */
export function calendarDay(value: unknown): string {
  const day = parseDateOnly(String(value ?? '').trim())
  const at = new Date(`${day}T12:00:00Z`)
  return day && !Number.isNaN(at.getTime()) && at.toISOString().startsWith(day) ? day : ''
}

/** "31/12/2026", as people read a date; nothing for what the calendar doesn't have. */
export const dayText = (date: unknown): string => calendarDay(date).split('-').reverse().join('/')

/** Whether a bill, a payment or a lot can be of that day: nobody means the year 55. Birthdays are another matter. */
export const isShopDay = (day: string): boolean => day >= '2000-01-01' && day <= '2100-12-31'

const dayMs = 86_400_000

/** Calendar arithmetic at noon UTC, where no summer time can make a day longer or shorter. */
export function shiftDate(date: string, days: number): string {
  return new Date(noonUtc(date) + days * dayMs).toISOString().slice(0, 10)
}

/** The first day of its week. */
export const mondayOf = (date: string): string => shiftDate(date, -((new Date(noonUtc(date)).getUTCDay() + 6) % 7))

export function daysFromTo(from: string, to: string): number {
  return Math.round((noonUtc(to) - noonUtc(from)) / dayMs)
}

function noonUtc(date: string): number {
  const [year, month, day] = date.split('-').map(Number)
  return Date.UTC(year!, month! - 1, day, 12)
}

/** The moment at which the shop's wall clock shows this date and time, as an ISO text in UTC. */
export function businessLocalDateTimeToIso(date: string, time = '00:00', zone: unknown = defaultTimezone): string {
  const [, year, month, day] = (/^(\d{4})-(\d\d)-(\d\d)$/.exec(date) ?? []).map(Number)
  const [, hour, minute, second = 0] = (/^(\d\d):(\d\d)(?::(\d\d))?$/.exec(time) ?? []).map(part => Number(part ?? 0))
  const within = (part: number | undefined, least: number, most: number) =>
    part !== undefined && part >= least && part <= most
  if (!within(month, 1, 12) || !within(day, 1, 31) || !within(hour, 0, 23) || !within(minute, 0, 59) || second > 59)
    throw new Error('Informe uma data e um horário válidos.')

  const wanted = Date.UTC(year!, month! - 1, day, hour, minute, second)
  let moment = wanted
  // A clock that is put forward or back between the guess and the answer needs a second look.
  for (let looks = 0; looks < 4; looks++) {
    const shown = businessTimestampParts(moment, zone)
    const off = wanted - Date.parse(`${shown.date}T${shown.time}Z`)
    if (!Number.isFinite(off)) break
    moment += off
    if (Math.abs(off) < 1000) break
  }
  const found = businessTimestampParts(moment, zone)
  if (!found.date) throw new Error('Não foi possível converter a data da venda.')
  if (found.date !== date || found.time.slice(0, 5) !== time.slice(0, 5))
    throw new Error('A data informada não existe no fuso da empresa.')
  return new Date(moment).toISOString()
}

/**
 * The moments between which the shop's days lie, from the first one's beginning up to, and without, the beginning of the
 * day after the last one: what was stored at `at` belongs to them when from <= at < until.
 */
export const businessPeriod = (dateFrom: string, dateTo: string, zone: unknown) => ({
  from: startOfDay(dateFrom, zone),
  until: startOfDay(shiftDate(dateTo, 1), zone),
})

/** Summer time began and ended at midnight: there is a day that starts at one o'clock, and one whose last hour comes twice. */
function startOfDay(date: string, zone: unknown): string {
  const midnight = Date.parse(`${date}T00:00:00Z`)
  let moment = midnight
  // Brazil lies behind UTC, so the clock shows the evening before: forward until it doesn't.
  for (let looks = 0; looks < 3; looks++) {
    const shown = businessTimestampParts(moment, zone)
    moment += Math.max(0, midnight - Date.parse(`${shown.date}T${shown.time}Z`))
  }
  return new Date(moment).toISOString()
}
