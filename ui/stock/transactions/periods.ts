import { shiftDate } from '../../../common/dates'

export type Period = { dateFrom: string; dateTo: string }

/** The periods that are one press away; the last one is everything. */
export function quickPeriods(today: string): (Period & { label: string })[] {
  const last = (days: number): Period => ({ dateFrom: shiftDate(today, 1 - days), dateTo: today })
  return [
    { label: 'Hoje', ...last(1) },
    { label: '7 dias', ...last(7) },
    { label: '30 dias', ...last(30) },
    { label: 'Todo histórico', dateFrom: '', dateTo: '' },
  ]
}
