import { afterEach, expect, test, vi } from 'vitest'
import {
  chosenDates,
  countFilters,
  firstFilters,
  fromDate,
  type SalesFilters,
  salesRequest,
  showAll,
  toScope,
  untilDate,
  withoutFilters,
} from './filters'

afterEach(() => {
  vi.useRealTimers()
})
const asked = (change: Partial<SalesFilters> = {}): SalesFilters => ({ ...firstFilters(), ...change })

test('today is the day on which it is asked, also over midnight', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 14, 23, 59) })
  const filters = asked({ period: 'today' })
  vi.setSystemTime(new Date(2026, 2, 15, 0, 1))
  expect(salesRequest(filters)).toMatchObject({ period: 'custom', dateFrom: '2026-03-15', dateTo: '2026-03-15' })
  expect(chosenDates(filters)).toEqual({ day: '', from: '', to: '' })
  expect(salesRequest(asked({ period: 'week' }))).toMatchObject({ period: 'week', dateFrom: '', dateTo: '' })
})

test('dates never lie the wrong way round', () => {
  const filters = asked({ period: 'custom', dateFrom: '2026-03-10', dateTo: '2026-03-12' })
  expect(fromDate(filters, '2026-03-20')).toMatchObject({ dateFrom: '2026-03-20', dateTo: '2026-03-20' })
  expect(untilDate(filters, '2026-03-01')).toMatchObject({ dateFrom: '2026-03-01', dateTo: '2026-03-01' })
  expect(untilDate(filters, '2026-03-15')).toMatchObject({ dateFrom: '2026-03-10', dateTo: '2026-03-15' })
})

test('a register’s view puts away what would only hide its sales', () => {
  const cash = asked({ register: '02', shift: 'night', ...toScope('current_cash') })
  expect(cash).toMatchObject({ scope: 'current_cash', source: 'pdv', register: '', shift: '' })
  expect(countFilters(cash)).toBe(0)
  // One reset leaves the view, the other stays in it.
  expect({ ...cash, ...showAll() }.scope).toBe('history')
  expect({ ...cash, ...withoutFilters() }.scope).toBe('current_cash')
})
