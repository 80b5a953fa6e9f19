import { shiftDate } from '../../../../common/dates'
import type { FinancePeriodRequest } from '../../../../common/finance/dashboard'
import { monthsAfter } from '../../../../common/pricing/installments'
import { formatShortDate } from '../../../shell/words/dates'

export type PeriodCode = NonNullable<FinancePeriodRequest['period']>

/** What is asked of the figures, and of the sheet that is saved of them. */
export type AskedPeriod = Required<FinancePeriodRequest> & {
  /** So many days up to today. */
  quickDays?: number
}

const named = [
  ['day', 'Hoje', 'hoje'],
  ['week', 'Semana', 'nesta semana'],
  ['month', 'Mês', 'neste mês'],
  ['year', 'Ano', 'neste ano'],
  ['all', 'Todo histórico', 'em todo o histórico'],
  ['custom', 'Período manual', ''],
  ['day_of_month', 'Dias do mês', ''],
] as const

export const periodChoices = named.map(([value, label]) => ({ value: value as PeriodCode, label }))
export const quickDays = [7, 10, 20, 30] as const

/** These wait for their dates: what was asked before stands until somebody applies them. */
export const hasOwnDates = (period: string): boolean => period === 'custom' || period === 'day_of_month'

export const monthUntil = (today: string): AskedPeriod => ({
  period: 'month',
  dateFrom: `${today.slice(0, 8)}01`,
  dateTo: today,
  dayNumbers: '24,25',
})

export function withPeriod({ quickDays, ...asked }: AskedPeriod, period: PeriodCode): AskedPeriod {
  // Without dates these are the days of every month since the first sale.
  return { ...asked, period, ...(period === 'day_of_month' && { dateFrom: '', dateTo: '' }) }
}

export const withQuickDays = (asked: AskedPeriod, days: number, today: string): AskedPeriod => ({
  ...asked,
  period: 'custom',
  quickDays: days,
  dateFrom: shiftDate(today, 1 - days),
  dateTo: today,
})

export const withMonth = (asked: AskedPeriod, month: string): AskedPeriod => ({
  ...withPeriod(asked, 'custom'),
  dateFrom: `${month}-01`,
  dateTo: shiftDate(monthsAfter(`${month}-01`, 1), -1),
})

/** The days that a month can have among what was typed. */
export const daysOfMonth = (typed: string): string =>
  [...new Set(typed.match(/\d+/g)?.map(Number))].filter(day => day >= 1 && day <= 31).join(',')

/** As it ends a question: "neste mês", "de 01/09 a 30/09". */
export function periodWords({ period, dateFrom, dateTo, dayNumbers, quickDays }: AskedPeriod): string {
  if (quickDays) return `em ${quickDays} dias`
  const words = named.find(([code]) => code === period)?.[2]
  if (words) return words
  const days = [dateFrom && `de ${formatShortDate(dateFrom)}`, dateTo && `até ${formatShortDate(dateTo)}`]
  const between = days.filter(Boolean).join(' ')
  return period === 'day_of_month' ? `nos dias ${dayNumbers} ${between}`.trim() : between || 'neste período'
}
