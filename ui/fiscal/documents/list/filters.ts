/*
 * Defines what the documents can be filtered by and turns a named period into its first and last
 * day.
 */
import { localIsoDate } from '../../../shell/words/dates'
import { onShopClock } from '../../../shell/words/shop-clock'

/** What the list of documents is asked for; the accountant's package takes the same. */
export type Filters = {
  /** yyyy-mm-dd; empty for no limit. */
  dateFrom: string
  dateTo: string
  type: string
  status: string
  search: string
}

export const periods = [
  ['month', 'Mês atual'],
  ['previous_month', 'Mês anterior'],
  ['year', 'Ano atual'],
  ['all', 'Todo histórico'],
] as const
export type Period = (typeof periods)[number][0]

export const documentTypes = [
  ['', 'Todos os documentos'],
  ['nfe', 'NF-e modelo 55'],
  ['nfce', 'NFC-e modelo 65'],
  ['purchase', 'Notas de compra'],
] as const

export const documentStatuses = [
  ['', 'Todos os status'],
  ['authorized', 'Autorizada'],
  ['cancelled', 'Cancelada'],
  ['error', 'Com erro'],
  ['pending', 'Pendente'],
  ['retrying', 'Reprocessando'],
  ['rejected', 'Rejeitada'],
  ['superseded', 'Substituída / resolvida'],
] as const

export function fiscalPeriodPreset(period: Period, today = onShopClock()): Pick<Filters, 'dateFrom' | 'dateTo'> {
  const [year, month] = [today.getFullYear(), today.getMonth()]
  const days = (from: Date, to: Date) => ({ dateFrom: localIsoDate(from), dateTo: localIsoDate(to) })
  if (period === 'all') return { dateFrom: '', dateTo: '' }
  // Date carries the month over the year's edge, and day 0 is the last day of the month before: in
  // January 2025 the result is 2024-12-01 to 2024-12-31.
  if (period === 'previous_month') return days(new Date(year, month - 1, 1), new Date(year, month, 0))
  // Ends today, not with the period: on 15 May 2024 the month starts at 2024-05-01 and the year at
  // 2024-01-01, both ending at 2024-05-15.
  return days(new Date(year, period === 'year' ? 0 : month, 1), today)
}

/**
 * A function, so that a page opened on a later day gets that day's dates.
 */
export const firstFilters = (): Filters => ({ ...fiscalPeriodPreset('month'), type: '', status: '', search: '' })
