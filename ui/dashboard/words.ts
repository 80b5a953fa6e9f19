import type { FullDashboard } from '../../common/reports/dashboard'
import { formatSessionElapsed } from '../cash/session/times'
import { numberText } from '../shell/kit/fields/number-text'
import { formatDateTimeShort, formatIsoDate } from '../shell/words/dates'

/** "+8,4%", "-3,8%": how a figure has changed. */
export function changeText(percent: number): string {
  const change = Math.round(percent * 10) / 10
  return `${change >= 0 ? '+' : ''}${numberText(change, 1)}%`
}

/** The chosen day as it is written; empty while one looks at today and what leads to it. */
export const chosenDay = (data: FullDashboard | undefined): string =>
  data?.selectedPeriod === 'custom' ? formatIsoDate(data.selectedDate) : ''

/** Of a company with several registers, its sales and their profit are those of all; the other figures are this one's. */
export const countsEveryRegister = (data: FullDashboard | undefined): boolean =>
  (data?.management.company?.totalComputers ?? 0) > 1

/** "sábado, 12/12" */
export function weekdayOf(day: string): string {
  const weekday = new Date(`${day}T12:00:00Z`).toLocaleDateString('pt-BR', { weekday: 'long', timeZone: 'UTC' })
  return `${weekday.replace('-feira', '')}, ${formatIsoDate(day).slice(0, 5)}`
}

const momentOf = (text: unknown): number => (text ? Date.parse(String(text)) : Number.NaN)

/** On a clock that is behind, a register was opened just now. */
export function openDurationText(openedAt: unknown, now: number): string {
  const opened = momentOf(openedAt)
  if (Number.isNaN(opened)) return 'Tempo aberto indisponível'
  return `Aberto há ${formatSessionElapsed(opened, Math.max(now, opened))}`
}

export const openedAtText = (openedAt: unknown): string =>
  Number.isNaN(momentOf(openedAt)) ? 'Horário não informado' : formatDateTimeShort(openedAt)
