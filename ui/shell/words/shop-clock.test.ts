/*
 * Checks that dates and hours follow the shop's zone and not the computer's, with one moment that
 * falls on different days in two zones.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { dayText } from '../../customers/list/figures'
import { formatDate, formatDateTimeShort, formatDayAndTime, todayLocal } from './dates'
import { setShopZone } from './shop-clock'

// The zone lives in a module variable and would leak into the next test.
afterEach(() => {
  setShopZone(undefined)
  vi.useRealTimers()
})

test.each([
  ['America/Rio_Branco', '30/07/2026', '21:30'],
  ['America/Noronha', '31/07/2026', '00:30'],
])('a computer set to another zone tells the hours of a shop in %s', (zone, day, hour) => {
  const moment = '2026-07-31T02:30:00.000Z'
  vi.useFakeTimers({ now: new Date(moment) })
  setShopZone(zone)
  // A bare date has no hour to shift, so it stays on the 31st in both zones.
  expect([formatDate(moment), formatDate('2026-07-31')]).toEqual([day, '31/07/2026'])
  expect(dayText(moment)).toBe(day.slice(0, 5))
  expect(formatDayAndTime(moment)).toBe(`${day.slice(0, 5)}, ${hour}`)
  expect(formatDateTimeShort(moment)).toBe(`${day}, ${hour}`)
  // The online store tells the shop's own hours.
  expect(formatDayAndTime('2026-07-31 02:30:00')).toBe('31/07, 02:30')
  expect(todayLocal()).toBe(day.split('/').reverse().join('-'))
})
