import { afterEach, expect, test, vi } from 'vitest'
import { firstFilters, pastMidnight } from './filters'
import { inTurn, timeText } from './order'

afterEach(() => {
  vi.useRealTimers()
})

const now = new Date('2026-03-14T20:00:00')
const at = (time: string, status: string, more = {}) => ({
  id: time,
  status,
  created_at: `2026-03-14 ${time}`,
  ...more,
})

test('what waits for the shop comes first, the longest wait on top; what is over comes last', () => {
  const orders = [
    at('19:58', 'created'),
    at('18:00', 'delivered'),
    at('19:30', 'preparing'),
    at('19:10', 'ready', { fulfillment: 'delivery' }),
    at('19:00', 'out_for_delivery'),
    at('19:20', 'ready', { fulfillment: 'pickup' }),
    at('19:15', 'preparing'),
    at('18:30', 'cancelled'),
    at('19:40', 'cancellation_requested'),
  ]
  expect(inTurn(orders).map(({ id }) => id)).toEqual([
    ...['19:10', '19:40', '19:58'],
    ...['19:15', '19:30', '19:20', '19:00'],
    ...['18:30', '18:00'],
  ])
})

test.each([
  [at('19:59:30', 'created'), 'agora'],
  [at('19:36', 'preparing'), '24 min'],
  [at('18:25', 'ready'), '1 h 35 min'],
  [at('18:25', 'completed'), '18:25'],
  [{ status: 'created', created_at: '2026-03-12 10:00' }, '12/03'],
  [{ status: 'created', created_at: 'ontem' }, ''],
])('%j waits for %s', (order, text) => expect(timeText(order, now)).toBe(text))

test('who opens the list after midnight finds the evening, and how long it has waited', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 15, 0, 5) })
  expect(firstFilters('')).toMatchObject({ from: '2026-03-14', to: '2026-03-15' })
  expect(timeText(at('23:57', 'created'), new Date())).toBe('8 min')
  vi.setSystemTime(new Date(2026, 2, 15, 10, 0))
  expect(firstFilters('')).toMatchObject({ from: '2026-03-15', to: '2026-03-15' })
})

test('today’s list goes on after midnight, other days stay as they were chosen', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 14, 23, 59) })
  const filters = firstFilters('')
  vi.setSystemTime(new Date(2026, 2, 15, 0, 1))
  expect(pastMidnight(filters, '2026-03-14')).toMatchObject({ from: '2026-03-14', to: '2026-03-15' })
  const chosen = { ...filters, to: '2026-03-10' }
  expect(pastMidnight(chosen, '2026-03-14')).toBe(chosen)
})
