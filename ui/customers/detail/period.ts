import { shiftDate } from '../../../common/dates'
import { shopDay, todayLocal } from '../../shell/words/dates'

export type Period = 'all' | '30' | '90' | 'year' | 'custom'

/** Which part of a customer's history is looked at; the dates hold for "custom" alone, and may be empty. */
export type History = { period: Period; from: string; to: string }

export const wholeHistory: History = { period: 'all', from: '', to: '' }

export const periodChoices: readonly [Period, string][] = [
  ['all', 'Todo o histórico'],
  ['30', 'Últimos 30 dias'],
  ['90', 'Últimos 90 dias'],
  ['year', 'Este ano'],
  ['custom', 'Período personalizado'],
]

/** The first and the last day of a period; an empty one sets no bound. */
export function historyPeriodRange({ period, from, to }: History, today = todayLocal()): { from: string; to: string } {
  if (period === 'all') return { from: '', to: '' }
  if (period === 'custom') return { from, to }
  return { from: period === 'year' ? `${today.slice(0, 4)}-01-01` : shiftDate(today, 1 - Number(period)), to: today }
}

/** Those of a period. What has no date belongs to the whole history alone. */
export function within<Entry>(entries: readonly Entry[], dateOf: (entry: Entry) => unknown, history: History): Entry[] {
  if (history.period === 'all') return [...entries]
  const { from, to } = historyPeriodRange(history)
  return entries.filter(entry => {
    const day = shopDay(dateOf(entry))
    return day !== '' && day >= from && (!to || day <= to)
  })
}
