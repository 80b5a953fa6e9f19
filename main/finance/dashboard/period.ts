/*
 * Turns a request for a period into two inclusive days, a label, the wanted days of the month and
 * an equally long span just before. `spanOf` picks the raw ends and `financePeriod` puts them in
 * order and measures them. Today comes from the business clock, and the first recorded sale is
 * looked up only where a start is lacking.
 */
import { calendarDay, daysFromTo, mondayOf, shiftDate } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import type { FinancePeriod, FinancePeriodRequest } from '../../../common/finance/dashboard'
import { hostCopyOf } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { businessDay } from '../../sales-history/list/schema'

const usualDays = '24,25'

/** The days that were asked for, and as many right before them. */
export function financePeriod(request: FinancePeriodRequest = {}): FinancePeriod {
  const period = textOf(request.period) || 'month'
  // Numbers that were sent are kept for every period; the usual ones step in only for
  // 'day_of_month'.
  const days = textOf(request.dayNumbers) || (period === 'day_of_month' ? usualDays : '')
  const { from, to, label } = spanOf(period, request, days)
  // Days written as year-month-day sort as text, so a plain comparison finds a reversed pair.
  const [dateFrom, dateTo] = from > to ? [to, from] : [from, to]
  // Both ends count: 1 to 10 May is 10 days, so the previous span runs from 21 to 30 April.
  const length = daysFromTo(dateFrom, dateTo) + 1
  return {
    period,
    dateFrom,
    dateTo,
    label,
    days: length,
    dayNumbers: dayNumbersIn(days),
    previousFrom: shiftDate(dateFrom, -length),
    previousTo: shiftDate(dateFrom, -1),
  }
}

function spanOf(period: string, request: FinancePeriodRequest, days: string) {
  const today = businessDate()
  const month = today.slice(0, 7)
  const year = today.slice(0, 4)
  const first = calendarDay(request.dateFrom)
  const last = calendarDay(request.dateTo)
  switch (period) {
    case 'day':
      return { from: today, to: today, label: 'Hoje' }
    case 'week': {
      const monday = mondayOf(today)
      return { from: monday, to: shiftDate(monday, 6), label: 'Semana atual' }
    }
    case 'month': {
      // 31 days after the first is in the next month whatever the length: 1 February leads to
      // early March, 1 December to 1 January. The day before that month's first is the end wanted.
      const nextMonth = shiftDate(`${month}-01`, 31).slice(0, 7)
      return { from: `${month}-01`, to: shiftDate(`${nextMonth}-01`, -1), label: 'Mês atual' }
    }
    case 'year':
      return { from: `${year}-01-01`, to: `${year}-12-31`, label: 'Ano atual' }
    case 'all':
      return { from: firstSaleDay() || `${year}-01-01`, to: today, label: 'Todo o histórico' }
    case 'day_of_month':
      // The label shows the text as it was typed, even numbers that `dayNumbersIn` drops.
      return { from: first || firstSaleDay() || `${year}-01-01`, to: last || today, label: `Dias ${days}` }
    default:
      return { from: first || `${month}-01`, to: last || today, label: 'Período personalizado' }
  }
}

/** Of any register that this computer knows. */
const firstSaleDay = (): string =>
  ['sales', hostCopyOf('sales')]
    .flatMap(
      sales =>
        statement<{ day: string }>(
          state.db,
          `SELECT ${businessDay()} AS day FROM ${sales} WHERE status = 'completed' ORDER BY day LIMIT 1`,
        ).get()?.day ?? [],
    )
    .sort()[0] ?? ''

/**
 * '5, 5;40 0 10' gives 5 and 10. If nothing valid remains the list is empty, which the sales
 * queries take as no restriction.
 */
const dayNumbersIn = (text: string): number[] => [
  ...new Set((text.match(/\d+/g) ?? []).map(Number).filter(day => day >= 1 && day <= 31)),
]
