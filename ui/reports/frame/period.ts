import { calendarDay, mondayOf, shiftDate } from '../../../common/dates'
import { formatShortDate } from '../../shell/words/dates'
import { type PeriodPreset, reports, setReports } from '../store'

type NamedPeriod = Exclude<PeriodPreset, 'custom'>

const daysBefore = (days: number) => (today: string) => shiftDate(today, -days)

/** Each with its button, its words at the end of a question, and its first day; all but yesterday end today. */
const named: Record<NamedPeriod, [button: string, words: string, first: (today: string) => string]> = {
  all: ['Tudo', 'hoje', today => today],
  today: ['Hoje', 'hoje', today => today],
  yesterday: ['Ontem', 'ontem', daysBefore(1)],
  week: ['Semana', 'nesta semana', mondayOf],
  last7: ['7 dias', 'em 7 dias', daysBefore(6)],
  last10: ['10 dias', 'em 10 dias', daysBefore(9)],
  last20: ['20 dias', 'em 20 dias', daysBefore(19)],
  month: ['Mês', 'neste mês', today => `${today.slice(0, 8)}01`],
  last30: ['30 dias', 'em 30 dias', daysBefore(29)],
  year: ['Ano', 'neste ano', today => `${today.slice(0, 5)}01-01`],
}

export const periodChoices = Object.entries(named).map(([value, [label]]) => ({ value: value as NamedPeriod, label }))

export function presetDays(preset: NamedPeriod, today: string): { dateFrom: string; dateTo: string } {
  const dateFrom = named[preset][2](today)
  return { dateFrom, dateTo: preset === 'yesterday' ? dateFrom : today }
}

/** A period by its name, for the whole screen. Dates of one's own begin where the last ones stood. */
export function applyPreset(preset: PeriodPreset): void {
  const { today } = reports()
  setReports({ preset, ...(preset !== 'custom' && today && presetDays(preset, today)) })
}

type Period = { dateFrom: string; dateTo: string }

/** Whether a report is about what is owed, whatever its day. */
export const asksEveryDebt = (type: string, { preset }: { preset: PeriodPreset }): boolean =>
  type === 'credit' && preset === 'all'

/** Whether both are days of the calendar, in their order: nothing else is asked for. */
export const isPeriod = ({ dateFrom, dateTo }: Period): boolean =>
  !!calendarDay(dateFrom) && !!calendarDay(dateTo) && dateFrom <= dateTo

/** As it ends a question: "neste mês", "em 07/10", "de 01/10 a 08/10". */
export function periodWords({ preset, dateFrom, dateTo }: Period & { preset: PeriodPreset }): string {
  if (!isPeriod({ dateFrom, dateTo })) return 'escolha o período'
  if (preset !== 'custom') return named[preset][1]
  const withYear = dateFrom.slice(0, 4) !== dateTo.slice(0, 4)
  const [from, to] = [formatShortDate(dateFrom, withYear), formatShortDate(dateTo, withYear)]
  return from === to ? `em ${from}` : `de ${from} a ${to}`
}

/** The same for one report: the day's summary is that of the last day alone. */
export function periodWordsOf(type: string, asked: Period & { preset: PeriodPreset }): string {
  if (asksEveryDebt(type, asked)) return 'ao todo'
  const lastDay = type === 'daily' && isPeriod(asked) && asked.dateFrom !== asked.dateTo
  return periodWords(lastDay ? { preset: 'custom', dateFrom: asked.dateTo, dateTo: asked.dateTo } : asked)
}
