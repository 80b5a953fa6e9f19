/*
 * Runs sets of period figures through financialBreakdown and compares just the fields that a row
 * expects, so the other results go unchecked.
 */
import { expect, test } from 'vitest'
import { financialBreakdown, type PeriodFigures } from './breakdown'

/**
 * Without a revenue this gives 1000 - 50 + 20 = 970. A revenue of 0 stands, as only null or
 * undefined falls back.
 */
const sold = { gross: 1000, discounts: 50, surcharges: 20 }

test.each<[PeriodFigures, object]>([
  [
    { ...sold, paymentFees: 30, taxes: 40, productCost: 400, operatingExpenses: 100, waste: 10 },
    { revenue: 970, netRevenue: 900, totalSpending: 580, realProfit: 390, marginPercent: 40.21 },
  ],
  [
    { ...sold, revenue: 0, waste: 5 },
    { revenue: 0, realProfit: -5, marginPercent: 0 },
  ],
  [
    { revenue: 100, productCost: 150 },
    { realProfit: -50, marginPercent: -50 },
  ],
  // Of each sale, packaging took 2.
  [
    { revenue: 100, productCost: 40, saleProfit: 58, operatingExpenses: 10 },
    { totalSpending: 52, realProfit: 48 },
  ],
  [{ gross: 'abc', taxes: null } as unknown as PeriodFigures, { gross: 0, taxes: 0, revenue: 0, marginPercent: 0 }],
])('%o leaves %o', (figures, expected) => {
  expect(financialBreakdown(figures)).toMatchObject(expected)
})
