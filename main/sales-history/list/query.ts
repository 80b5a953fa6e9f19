/*
 * Turns the loose question of a page into a filter in which every field has a value. Nothing is
 * refused: a choice that is not known falls back to a default, and numbers are brought into their
 * limits. Fields that callers name differently are read in a fixed order, with the restriction of
 * the scope in front.
 */
import { shiftDate, wholeDate } from '../../../common/dates'
import { idOf, isSet, numberOf, textOf } from '../../../common/fields'
import { businessDate } from '../../frame/clock'
import type { SalesQuery, SalesRange } from './types'

/** What the scope in force adds to the question of the page. */
export type SalesRestriction = {
  /**
   * When set, it wins over any operator that the page asks for.
   */
  restrictOperatorId?: number
  restrictCashSessionId?: number
  /** Without a session there is nothing to list. */
  requireCashSession?: boolean
  openCashOnly?: boolean
}

/** The question as it is understood. An empty text or 0 filters nothing. */
export type SalesFilter = {
  range: SalesRange
  source: 'all' | 'pdv' | 'online'
  payment: 'all' | 'paid' | 'pending'
  paymentMethod: string
  status: string
  search: string
  operatorId: number
  cashSessionId: number
  requireCashSession: boolean
  openCashOnly: boolean
  device: string
  register: string
  shift: string
}

/** The names that other callers use for the same fields. */
type Asked = SalesQuery & SalesRestriction & Record<string, unknown>

/**
 * Gives undefined for anything outside the choices, so each caller names its own default.
 */
const oneOf = <T extends string>(value: unknown, choices: readonly T[]): T | undefined =>
  choices.find(choice => choice === textOf(value).toLowerCase())

/** A code in small letters; "all" is none. */
const codeOf = (value: unknown): string => textOf(value).toLowerCase().replace(/^all$/, '')

export function salesFilterOf(query: SalesQuery & SalesRestriction): SalesFilter {
  // Widened so that the other names of a field can be read without a type error.
  const asked: Asked = query
  return {
    range: rangeOf(asked),
    source: oneOf(asked.source, ['pdv', 'online']) ?? 'all',
    payment: oneOf(asked.payment, ['paid', 'pending']) ?? 'all',
    paymentMethod: codeOf(asked.paymentMethod).slice(0, 180),
    status: codeOf(asked.status),
    // A longer text is no search, and the database refuses it.
    search: textOf(asked.search).slice(0, 200),
    operatorId: idOf(asked.restrictOperatorId || asked.operator || asked.operatorId || asked.operator_id),
    cashSessionId: idOf(asked.restrictCashSessionId || asked.cashSessionId || asked.cash_session_id),
    requireCashSession: isSet(asked.requireCashSession),
    openCashOnly: isSet(asked.openCashOnly),
    device: textOf(asked.device || asked.deviceId),
    register: textOf(asked.register || asked.registerCode),
    shift: oneOf(asked.shift || asked.workShift, ['morning', 'afternoon', 'night', 'dawn']) ?? '',
  }
}

/**
 * Missing, 0 or 0.5 gives 10, since truncation comes before the default; 250 gives 100 and -5
 * gives 1.
 */
export function pageSizeOf({ pageSize }: SalesQuery): number {
  return Math.min(100, Math.max(1, Math.trunc(numberOf(pageSize)) || 10))
}

/**
 * Today is counted in, so 6 days before make a week of 7.
 */
const daysBefore: Record<string, number> = { today: 0, week: 6, month: 29, year: 364 }

function rangeOf(asked: Asked): SalesRange {
  const day = wholeDate(asked.day)
  const given = textOf(asked.period).toLowerCase() || (day ? 'custom' : 'all')
  // An unknown period reads as 'month'. A blank one is 'custom' if a day is given, else 'all'.
  const period = ['today', 'week', 'year', 'all', 'custom'].includes(given) ? given : 'month'
  const groupedBy = period === 'year' || period === 'all' ? 'month' : 'day'
  if (period === 'all') return { period, dateFrom: '', dateTo: '', groupedBy }
  if (period !== 'custom') {
    const today = businessDate()
    return { period, dateFrom: shiftDate(today, -daysBefore[period]!), dateTo: today, groupedBy }
  }
  // A single day overrides both bounds.
  const from = day || wholeDate(asked.dateFrom ?? asked.date_from)
  const to = day || wholeDate(asked.dateTo ?? asked.date_to)
  // One bound alone stands for both, and bounds in the wrong order are swapped: from 2024-05-10 to
  // 2024-05-01 starts on the 1st. With neither given both stay empty and no date is filtered.
  const [dateFrom, dateTo] = [from || to, to || from].sort() as [string, string]
  return { period, dateFrom, dateTo, groupedBy }
}
