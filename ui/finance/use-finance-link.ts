import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { isCalendarDate } from '../shell/words/dates'
import type { FinanceTab } from './overview/FinanceTabs'

/**
 * What other screens ask for: "/financeiro?part=payable&from=2026-03-01&to=2026-03-31" are the bills of a month, without
 * a part it is what those days earned. It is where one begins: from there everybody goes on as they like.
 */
export function useFinanceLink() {
  const [query] = useSearchParams()
  return useState(() => {
    const [from, to] = [query.get('from'), query.get('to')]
    const days =
      from && to && isCalendarDate(from) && isCalendarDate(to) && from <= to
        ? { dateFrom: from, dateTo: to }
        : undefined
    const part = query.get('part')
    const tab: FinanceTab = part === 'payable' || part === 'receivable' ? part : 'overview'
    return { tab, days }
  })[0]
}
