import { useEffect, useRef } from 'react'
import { useSearchParams } from 'react-router'
import { isCalendarDate } from '../shell/words/dates'
import type { KnownSale } from './detail/use-open-sale'
import { type SalesFilters, showAll, toDay } from './list/filters'

/** Other screens link to one sale: "/vendas?sale=12". While the screen stands, the same link opens it once. */
export function useSaleLink(open: (sale: KnownSale) => void): void {
  const [query] = useSearchParams()
  const text = query.get('sale') ?? ''
  const id = /^\d+$/.test(text) ? Number(text) : text
  const opened = useRef<number | string>('')
  const latest = useRef(open)
  latest.current = open
  useEffect(() => {
    if (!id || opened.current === id) return
    opened.current = id
    latest.current({ id, number: `#${id}`, status: 'completed' })
  }, [id])
}

/** "/vendas?day=2026-03-14" begins with all the sales of one day. */
export function useLinkedDay(): Partial<SalesFilters> {
  const day = useSearchParams()[0].get('day')
  return day && isCalendarDate(day) ? { ...showAll(), ...toDay(day) } : {}
}
