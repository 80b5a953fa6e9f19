import { businessTimestampParts, shiftDate } from '../dates'
import { type Fields, isSet, numberOf, textOf } from '../fields'
import { roundCurrency } from '../money'
import { isReturnableSaleCharge, isTableItem } from '../selling/line-kinds'
import { isServiceType } from './catalog-price'

/** Dearer hours: a percentage on every price between two times of some weekdays (0 is Sunday). */
export type PriceSchedule = {
  enabled: boolean
  percent: number
  start: string
  end: string
  days: number[]
  revision: string
}

/** What the main process says about one minute. Signed, so that a line may keep its price while a payment takes long. */
export type PriceQuote533 = {
  tenant: string
  revision: string
  /** Start of the minute, in milliseconds. */
  minute: number
  /** 0 outside the schedule. */
  percent: number
  version: number
  signature: string
}

export type PriceScheduleBundle = {
  tenant: string
  timezone: string
  config: PriceSchedule
  quotes: PriceQuote533[]
  serverNow: number
}

const isTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/** Checks a schedule before it is stored. One that is switched off may be incomplete. */
export function normalizePriceSchedule(document: unknown): PriceSchedule {
  if (typeof document !== 'object' || document === null || Array.isArray(document))
    throw new Error('Configuração de horário inválida.')
  const given = document as Fields
  const enabled = isSet(given.enabled)
  const percent = roundCurrency(given.percent)
  const [start, end] = [textOf(given.start), textOf(given.end)]
  const days = [...new Set(Array.isArray(given.days) ? given.days.map(Number) : [])].sort((a, b) => a - b)

  const goodPercent = Number(given.percent) > 0 && percent > 0 && percent <= 1000
  const goodTimes = isTime(start) && isTime(end) && start !== end
  const goodDays = days.length > 0 && days.every(day => Number.isInteger(day) && day >= 0 && day <= 6)
  if (enabled && !goodPercent) throw new Error('Informe um aumento maior que zero e de até 1000%.')
  if (enabled && !goodTimes) throw new Error('Informe horários válidos e diferentes para início e fim.')
  if (enabled && !goodDays) throw new Error('Selecione pelo menos um dia da semana.')
  return {
    enabled,
    percent: goodPercent ? percent : 10,
    start: goodTimes ? start : '18:00',
    end: goodTimes ? end : '23:00',
    days: goodDays ? days : [0, 1, 2, 3, 4, 5, 6],
    revision: textOf(given.revision).slice(0, 80),
  }
}

/** The percentage in force at a moment. The hours after midnight belong to the evening on which they began. */
export function schedulePercentAt(schedule: PriceSchedule, moment: number, timezone: string): number {
  if (!schedule.enabled) return 0
  const { date, time } = businessTimestampParts(moment, timezone)
  const minute = time.slice(0, 5)
  const overnight = schedule.start > schedule.end
  const afterMidnight = overnight && minute < schedule.end
  const inside = overnight
    ? afterMidnight || minute >= schedule.start
    : minute >= schedule.start && minute < schedule.end
  const began = afterMidnight ? shiftDate(date, -1) : date
  return inside && schedule.days.includes(new Date(`${began}T12:00:00Z`).getUTCDay()) ? schedule.percent : 0
}

/** A raised price ends on a half or whole real, so that the till needs no small coins. */
export function scheduledPrice535(value: unknown, percent: unknown, version: unknown = 2): number {
  const raised = numberOf(value) * (1 + numberOf(percent) / 100)
  const halves = numberOf(percent) > 0 && numberOf(version) >= 2
  return Math.max(0, halves ? Math.ceil(raised * 2 - 0.000000001) / 2 : roundCurrency(raised))
}

/* Products stay on the screen longer than the three minutes that their quotes cover, so the page keeps the last bundle
   that it received of each company. It hands over every one that arrives. */
const latest = new Map<string, PriceScheduleBundle>()

export function rememberSchedule(bundle: unknown): void {
  const received = bundle as PriceScheduleBundle | null | undefined
  if (received?.quotes?.length) latest.set(received.tenant, received)
}

/** The shop's date, by which promotions begin and end; empty for a record that does not know its shop. */
export function shopDateOf(line: Fields, at = Date.now()): string {
  const own = line.price_schedule_context533 as PriceScheduleBundle | undefined
  return own ? businessTimestampParts(at, own.timezone).date : ''
}

/** The quote of the current minute for a product or line; none when what the page knows has run out. */
export function quoteInForce(line: Fields, at = Date.now()): PriceQuote533 | null {
  const own = line.price_schedule_context533 as PriceScheduleBundle | undefined
  if (!own) return null
  const quotes = [...(latest.get(own.tenant)?.quotes ?? []), ...(own.quotes ?? [])]
  return quotes.find(quote => quote.minute <= at && at < quote.minute + 60_000) ?? null
}

/** Lines whose price never follows the clock. */
export const outsideSchedule = (line: Fields): boolean =>
  isServiceType(line.product_type) || isReturnableSaleCharge(line) || isTableItem(line)

/** Somebody with the right to do so gave it, and no rule changes it. */
export const hasManualPrice = (line: Fields) => Boolean(line.manual_price_override || line.priceOverride)

type BasePrices = { price: number; unit_price: number; effective_price: number; standard_unit_price: number }

/** Takes a line back to its prices before the schedule, so that it is never raised twice. */
export function prepareScheduled533<L extends Fields>(line: L): L {
  if (!line.pricing_snapshot533 || !line.pricing_base533 || hasManualPrice(line)) return line
  return { ...line, ...(line.pricing_base533 as BasePrices) }
}

export function applyScheduled533<L extends Fields>(line: L, at = Date.now()): L {
  if (outsideSchedule(line)) return line
  const quote = (line.pricing_snapshot533 as PriceQuote533 | undefined) ?? quoteInForce(line, at)
  if (!quote) {
    const context = line.price_schedule_context533 as PriceScheduleBundle | undefined
    if (context?.config?.enabled)
      throw new Error('Atualizando o preço por horário. Tente adicionar o produto novamente.')
    return line
  }
  if (hasManualPrice(line)) return { ...line, pricing_snapshot533: quote, pricing_schedule_percent533: 0 }
  const base: BasePrices = {
    price: numberOf(line.price),
    unit_price: numberOf(line.unit_price ?? line.price),
    effective_price: numberOf(line.effective_price ?? line.price),
    standard_unit_price: numberOf(line.standard_unit_price ?? line.price),
  }
  const raised = (value: number) => scheduledPrice535(value, quote.percent, quote.version)
  return {
    ...line,
    price: raised(base.price),
    unit_price: raised(base.unit_price),
    effective_price: raised(base.effective_price),
    standard_unit_price: raised(base.standard_unit_price),
    pricing_base533: base,
    pricing_snapshot533: quote,
    pricing_schedule_percent533: quote.percent,
  }
}

/** The price at which a product is shown right now. */
export function previewScheduled533(line: Fields, value: unknown, at = Date.now()): number {
  if (outsideSchedule(line) || line.pricing_snapshot533) return numberOf(value)
  const quote = quoteInForce(line, at)
  return quote ? scheduledPrice535(value, quote.percent, quote.version) : numberOf(value)
}
