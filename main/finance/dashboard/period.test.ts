/*
 * Checks the span, label, length and preceding span that `financePeriod` works out for a fixed
 * today. Each row gives today, the request and the fields that matter to it; `toMatchObject`
 * leaves the others unchecked. A new shop for each row keeps sales out, which is why 'all' starts
 * on 1 January.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { FinancePeriod, FinancePeriodRequest } from '../../../common/finance/dashboard'
import { openShop, type Shop } from '../../../tests/shop'
import { financePeriod } from './period'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

/**
 * The later day comes first on purpose. 'custom' turns the two round, while the request without a
 * period falls back to the month and ignores both.
 */
const half = { dateFrom: '2026-05-10', dateTo: '2026-05-01' }

test.each<[string, FinancePeriodRequest | undefined, Partial<FinancePeriod>]>([
  [
    '2026-12-23',
    { period: 'week' },
    { dateFrom: '2026-12-21', dateTo: '2026-12-27', previousFrom: '2026-12-14', previousTo: '2026-12-20' },
  ],
  ['2026-12-27', { period: 'week' }, { dateFrom: '2026-12-21', label: 'Semana atual' }],
  [
    '2026-03-15',
    undefined,
    { dateFrom: '2026-03-01', dateTo: '2026-03-31', days: 31, previousFrom: '2026-01-29', previousTo: '2026-02-28' },
  ],
  ['2026-12-05', { period: 'month' }, { dateTo: '2026-12-31' }],
  ['2026-03-15', { period: 'all' }, { dateFrom: '2026-01-01', dateTo: '2026-03-15', label: 'Todo o histórico' }],
  ['2026-06-01', half, { dateFrom: '2026-06-01', dateTo: '2026-06-30' }],
  ['2026-06-01', { period: 'custom', ...half }, { dateFrom: '2026-05-01', dateTo: '2026-05-10', days: 10 }],
  ['2026-06-09', { period: 'custom', dateFrom: '31/02', dateTo: '2026-02-31' }, { dateFrom: '2026-06-01', days: 9 }],
  ['2026-06-09', { ...half, period: 'day_of_month' }, { dayNumbers: [24, 25], label: 'Dias 24,25' }],
  [
    '2026-06-09',
    { ...half, period: 'day_of_month', dayNumbers: '5, 5;40 0 10' },
    { dayNumbers: [5, 10], label: 'Dias 5, 5;40 0 10' },
  ],
])('on %s, %o is %o', (today, request, expected) => {
  // It must be set before the call, since `financePeriod` takes today from the clock.
  shop.clock.set(`${today}T15:00:00Z`)
  expect(financePeriod(request)).toMatchObject(expected)
})
