import { useState } from 'react'
import type { Choice } from '../../shell/kit/choices/Segmented'
import { localIsoDate, shopDay, todayLocal } from '../../shell/words/dates'
import { onShopClock } from '../../shell/words/shop-clock'
import { isReviewed, reviewStateOf } from '../review/state'

export type ReviewFilter = 'all' | 'pending' | 'reviewed' | 'open'

/** What is looked for in the closings of this till and of all registers alike. */
export type CashHistoryFilters = {
  /** yyyy-mm-dd, or empty for no bound. */
  from: string
  to: string
  /** A register's name, or "all". */
  register: string
  review: ReviewFilter
}
export type ListPage = { page: number; pageSize: number }

export const reviewChoices: { value: ReviewFilter; label: string }[] = [
  { value: 'all', label: 'Pendentes e conferidos' },
  { value: 'pending', label: 'Somente pendentes' },
  { value: 'reviewed', label: 'Somente conferidos' },
  { value: 'open', label: 'Em operação' },
]

/** 0 stands for everything there is. */
export const periods: Choice<number>[] = [
  { value: 1, label: 'Hoje' },
  { value: 7, label: '7 dias' },
  { value: 30, label: '30 dias' },
  { value: 0, label: 'Todo histórico' },
]

export function datesOfPeriod(days: number, today = onShopClock()): Pick<CashHistoryFilters, 'from' | 'to'> {
  if (!days) return { from: '', to: '' }
  const first = new Date(today.getFullYear(), today.getMonth(), today.getDate() - days + 1)
  return { from: localIsoDate(first), to: localIsoDate(today) }
}

/** One set of filters for both lists, each with its own page. Another filter begins both anew. */
export function useCashLists() {
  const [filters, setFilters] = useState<CashHistoryFilters>(() => ({
    from: todayLocal(),
    to: todayLocal(),
    register: 'all',
    review: 'all',
  }))
  const [history, setHistory] = useState<ListPage>({ page: 1, pageSize: 20 })
  const [host, setHost] = useState<ListPage>({ page: 1, pageSize: 20 })
  return {
    filters,
    filter(change: Partial<CashHistoryFilters>) {
      setFilters(before => ({ ...before, ...change }))
      setHistory(before => ({ ...before, page: 1 }))
      setHost(before => ({ ...before, page: 1 }))
    },
    history,
    turnHistory: (change: Partial<ListPage>) => setHistory(before => ({ ...before, ...change })),
    host,
    turnHost: (change: Partial<ListPage>) => setHost(before => ({ ...before, ...change })),
    /** Changes with whatever makes the lists show something else: what was selected is no longer in sight. */
    sight: JSON.stringify([filters, history, host]),
  }
}
export type CashLists = ReturnType<typeof useCashLists>

type Listed = {
  opened_at?: string | null
  closed_at?: string | null
  register_code?: string
  register_alias?: string
  device_name?: string
  computer_name?: string
  cash_status?: string
  review_status?: string | null
  status?: string
}

const registerNames = (session: Listed): string[] =>
  [session.register_alias, session.register_code, session.device_name, session.computer_name]
    .map(name => String(name ?? '').trim())
    .filter(Boolean)

const compareNames = new Intl.Collator('pt-BR', { numeric: true }).compare

/** What the lists of registers offer: every name that a session or an answer knows. */
export const registerChoices = (sessions: readonly Listed[], ...facets: (readonly string[] | undefined)[]): string[] =>
  [
    ...new Set([
      ...sessions.flatMap(registerNames),
      ...facets.flatMap(names => (names ?? []).map(name => String(name ?? '').trim()).filter(Boolean)),
    ]),
  ].sort(compareNames)

/** For an answer that was not filtered where it came from. */
export function matchesHistoryFilters(session: Listed, { from, to, register, review }: CashHistoryFilters): boolean {
  const days = [shopDay(session.opened_at), shopDay(session.closed_at)]
  const inPeriod = (!from && !to) || days.some(day => day && (!from || from <= day) && (!to || day <= to))
  if (!inPeriod || (register !== 'all' && !registerNames(session).includes(register))) return false
  const open = reviewStateOf(session) === 'open' || session.status === 'open'
  return review === 'all' || review === (open ? 'open' : isReviewed(session) ? 'reviewed' : 'pending')
}
