import { useCallback, useState } from 'react'
import type { LedgerFilter, LedgerListRequest } from '../../../../common/finance/ledger'
import { formatShortDate } from '../../../shell/words/dates'

type Status = NonNullable<LedgerFilter['status']>

/** What a person asks the ledger for. */
export type LedgerFilters = {
  status: Status
  search: string
  dateFrom: string
  dateTo: string
  page: number
  pageSize: number
}

export const everyEntry: LedgerFilters = { status: '', search: '', dateFrom: '', dateTo: '', page: 1, pageSize: 50 }

export type StatusChoices = readonly (readonly [Status, string])[]
export const statusChoices: StatusChoices = [
  ['', 'Todos os status'],
  ['open', 'Em aberto'],
  ['partial', 'Pagas parcialmente'],
  ['overdue', 'Vencidas'],
  ['paid', 'Pago'],
  ['cancelled', 'Cancelado'],
]

/** Kept by whoever shows the ledger, so that its filters outlive a look at something else. */
export function useLedgerFilters(first: Partial<LedgerFilters> = {}) {
  const [filters, set] = useState<LedgerFilters>({ ...everyEntry, ...first })
  /** Anything but a page begins at the first one. */
  const ask = useCallback((change: Partial<LedgerFilters>) => set(known => ({ ...known, page: 1, ...change })), [])
  return { filters, ask }
}
export type LedgerFiltersState = ReturnType<typeof useLedgerFilters>

/** Each filter that is set, in words, with what takes it away. */
export function activeFilters({ status, dateFrom, dateTo }: LedgerFilters) {
  const words = status && statusChoices.find(([known]) => known === status)?.[1]
  const dates = [dateFrom && `de ${formatShortDate(dateFrom)}`, dateTo && `até ${formatShortDate(dateTo)}`]
  const due = dates.filter(Boolean).join(' ')
  return [
    ...(words ? [{ words, without: { status: '' } as Partial<LedgerFilters> }] : []),
    ...(due ? [{ words: `Vence ${due}`, without: { dateFrom: '', dateTo: '' } }] : []),
  ]
}

/** The same question over all of its pages. */
export const wholeFilter = ({ page, pageSize, selection, ...filter }: LedgerListRequest): LedgerFilter => filter
