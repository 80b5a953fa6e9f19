/*
 * Checks which days each period spans, and which entries fall within it by the shop's own clock.
 */
import { afterEach, expect, test } from 'vitest'
import { setShopZone } from '../../shell/words/shop-clock'
import { historyPeriodRange, type Period, within } from './period'

// The zone outlives a test, so it is reset for the next one.
afterEach(() => setShopZone(undefined))

// Both ends count: 30 days up to 4 March go back 29, to 3 February.
test.each<[Period, string, string]>([
  ['30', '2026-02-03', '2026-03-04'],
  ['90', '2025-12-05', '2026-03-04'],
  ['year', '2026-01-01', '2026-03-04'],
  ['all', '', ''],
])('the period %s', (period, from, to) => {
  // The dates handed in must be ignored by every period here.
  expect(historyPeriodRange({ period, from: '2020-01-01', to: '' }, '2026-03-04')).toEqual({ from, to })
})

test('chosen dates may have one end, and hide what has no date', () => {
  const entries = ['2026-03-01', '2026-03-05T23:00:00Z', '', null]
  const found = (from: string, to: string) => within(entries, entry => entry, { period: 'custom', from, to })
  expect(found('', '')).toEqual(entries.slice(0, 2))
  expect(found('2026-03-05', '')).toEqual([entries[1]])
  expect(found('', '2026-03-04')).toEqual([entries[0]])
  // Late in the evening it is the next day elsewhere.
  setShopZone('America/Sao_Paulo')
  // At three hours behind UTC this is 22:30 on 5 March.
  const late = ['2026-03-06T01:30:00Z']
  expect(within(late, entry => entry, { period: 'custom', from: '2026-03-05', to: '2026-03-05' })).toEqual(late)
  expect(within(entries, entry => entry, { period: 'all', from: '2026-03-05', to: '' })).toEqual(entries)
})
