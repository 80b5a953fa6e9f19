import { shiftDate } from '../../../common/dates'
import { formatIsoDate } from '../../shell/words/dates'

/** Days as "2026-01-31"; empty for no limit. */
export type Days = { from: string; to: string }

const anyDay: Days = { from: '', to: '' }

/** What one is asked for: "I bought it yesterday". */
export const periods: readonly { label: string; days(today: string): Days }[] = [
  { label: 'Recentes', days: () => anyDay },
  { label: 'Hoje', days: today => ({ from: today, to: today }) },
  { label: 'Ontem', days: today => ({ from: shiftDate(today, -1), to: shiftDate(today, -1) }) },
  { label: 'Últimos 7 dias', days: today => ({ from: shiftDate(today, -6), to: today }) },
  { label: 'Este mês', days: today => ({ from: `${today.slice(0, 7)}-01`, to: today }) },
]

export const daysText = ({ from, to }: Days): string =>
  from || to ? `${formatIsoDate(from, 'Início')} até ${formatIsoDate(to, 'hoje')}` : 'Vendas mais recentes'
