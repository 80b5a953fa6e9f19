/*
 * Checks the price arithmetic of one product and the reading of its stored extra costs. Each case
 * passes a plain record, sometimes with tried figures laid over it, and compares only the results
 * it names. The expected values fix both the unrounded path of ordinary products and the combo
 * path, which rounds to cents.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../fields'
import { parseExtraCosts } from './extra-costs'
import { productFinancials } from './financials'

/**
 * Rows go in as JSON text, so these cases also run the parsing.
 */
const costs = (...rows: object[]) => JSON.stringify(rows)

test('the suggested price pays tax and other costs and leaves the margin on the cost', () => {
  const product = {
    cost: 10,
    margin_percent: 50,
    tax_rate: 6,
    extra_costs_json: costs(
      { type: 'percent', value: 4 },
      { type: 'fixed', value: 1 },
      { type: 'fixed', value: 50, enabled: 0 },
    ),
  }
  const { suggested } = productFinancials(product)
  // (10 × 1.5 + 1) / (1 − 0.10) = 17.7778; the switched-off 50 adds nothing.
  expect(suggested).toBeCloseTo(17.7778, 4)
  expect(productFinancials(product, { price: suggested }).netProfit).toBeCloseTo(5, 9)

  const sold = productFinancials(product, { price: 17.78 })
  expect(sold).toMatchObject({ extraPercent: 4, extraFixed: 1 })
  expect(sold.taxAmount).toBeCloseTo(1.0668, 9)
  expect(sold.extraAmount).toBeCloseTo(1.7112, 9)
  expect(sold.grossMargin).toBeCloseTo(43.757, 3)
  expect(sold.netMargin).toBeCloseTo(28.133, 3)
})

// For the combo, tax of 0.5994 becomes 0.60 before it is subtracted: 9.99 − 3.333 − 0.60 = 6.057,
// then 6.06.
test.each<[string, Fields, Fields, object]>([
  ['no price yet: the suggested one counts', { cost: 10, margin_percent: 50 }, {}, { price: 15, netProfit: 5 }],
  ['a typed 0 is a price', { cost: 10, margin_percent: 50 }, { price: 0 }, { price: 0, netProfit: -10, netMargin: 0 }],
  [
    'a combo keeps its price and counts in cents',
    { recipe_enabled: 1, recipe_cost: 3.333, cost: 99, price: 9.99, tax_rate: 6 },
    {},
    { cost: 3.333, price: 9.99, taxAmount: 0.6, netProfit: 6.06 },
  ],
  ['a combo without a price has none', { recipe_enabled: 1, recipe_cost: 3, margin_percent: 50 }, {}, { price: 0 }],
  [
    'a service pays the tax on services',
    { product_type: 'service', price: 100, tax_rate: 18, service_iss_rate: 5 },
    {},
    { taxRate: 5, taxAmount: 5 },
  ],
])('%s', (_, product, typed, figures) => {
  expect(productFinancials(product, typed)).toMatchObject(figures)
})

test('costs that take more than the price do not divide by nothing', () => {
  // A row without a type is a percentage, so 80 + 30 = 110 is capped at 99.99 and the divisor
  // stays near 0.0001.
  const { suggested } = productFinancials({ cost: 1, tax_rate: 80, extra_costs_json: costs({ value: 30 }) })
  expect(suggested).toBeCloseTo(1 / 0.0001, 0)
})

test('a stored list is read with its gaps filled, twenty rows at most', () => {
  expect(parseExtraCosts(Array(25).fill({ type: 'x', value: -1 }))).toHaveLength(20)
  // Ids come from the position, and a blank label gets the default.
  expect(parseExtraCosts('[{"label":" Frete ","type":"fixed","value":"1.5"},{"label":" ","enabled":"0"}]')).toEqual([
    { id: 'custo-1', label: 'Frete', type: 'fixed', value: 1.5, enabled: true },
    { id: 'custo-2', label: 'Outro custo', type: 'percent', value: 0, enabled: false },
  ])
  expect(parseExtraCosts('{not a list')).toEqual([])
})
