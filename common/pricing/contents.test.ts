/*
 * Checks how one physical stock is restated as packages of a content, as doses and in related
 * units, and how a product is rewritten to such a content. Shared through the cases is the rule
 * that opened stock is subtracted and that unlike dimensions give null.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../fields'
import {
  applyPackageContent,
  costPerContentPackage,
  doseBreakdown,
  stockInContentPackages,
  stockInUnit,
} from './contents'

/**
 * Six bottles of 1 L less 250 ml opened leave 5750 ml, which is 5.75 L or 11.5 half litres.
 */
const bottle = { unit: 'UN', package_unit: 'L', package_quantity: 1, stock: 6, stock_in_use: 250, cost: 30 }

// For loose pieces the opened ones count whole: (14 - 2) / 6 gives 2 packages, at 6 × 4 = 24 each.
test.each<[string, Fields, number, string, number | null, number | null]>([
  ['litres in bottles of a litre', bottle, 1, 'L', 5.75, 30],
  ['the same in half litres', bottle, 500, 'ML', 11.5, 15],
  ['bottles of which nobody said what they hold', { unit: 'UN', stock: 7, cost: 4 }, 980, 'ML', 7, 4],
  ['pieces put together by six cost six pieces', { unit: 'UN', stock: 14, stock_in_use: 2, cost: 4 }, 6, 'UN', 2, 24],
  ['weight is no volume', { ...bottle, package_unit: 'KG' }, 1, 'L', null, null],
  ['no content', bottle, 0, 'L', null, null],
  ['no unit of measure', bottle, 1, 'CX', null, null],
])('%s', (_, product, quantity, unit, stock, cost) => {
  expect(stockInContentPackages(product, { quantity, unit })).toBe(stock)
  expect(costPerContentPackage(product, { quantity, unit })).toBe(cost)
})

test('a bottle gives its whole doses, and a rest', () => {
  const doses = doseBreakdown({ quantity: 980, unit: 'ML', cost: 49, stock: 2 })!
  // Stock doses are pooled over both bottles: 1960 / 50 gives 39, one more than twice the 19 whole
  // doses of a single bottle.
  expect(doses).toMatchObject({ cost: 2.5, perPackage: 19, stockPortions: 39, totalBase: 1960 })
  expect(doses.remainder).toBeCloseTo(30, 9)
  expect(doseBreakdown({ quantity: 1, unit: 'KG', cost: 1, stock: 1 })).toBeNull()
})

test('the figures of a content become those of the product, sound ones only', () => {
  expect(applyPackageContent(bottle, { quantity: 12, unit: 'UN', stock: 3, cost: 24 })).toMatchObject({
    unit: 'CX',
    package_quantity: 12,
    stock: 3,
    stock_in_use: 0,
  })
  // Without a cost the call derives it from the product, here 30 for one litre.
  expect(applyPackageContent(bottle, { quantity: 1, unit: 'L', stock: 3 })).toMatchObject({ unit: 'UN', cost: 30 })
  for (const stock of [Number.NaN, Number.POSITIVE_INFINITY])
    expect(() => applyPackageContent(bottle, { quantity: 1, unit: 'L', stock })).toThrow('Informe conteúdo')
})

test('the physical stock is told in its own unit and in related ones', () => {
  const drum = { unit: 'UN', package_unit: 'L', package_quantity: 2, stock: 3, stock_in_use: 500 }
  expect(stockInUnit(drum)).toBe(5.5)
  expect(stockInUnit(drum, 'ML')).toBe(5500)
  expect(stockInUnit(drum, 'KG')).toBeNull()
  // When both units are counted, the result stays in packages and each opened piece takes off a
  // sixth of one.
  const packed = { unit: 'UN', package_unit: 'UN', package_quantity: 6, stock: 3, stock_in_use: 2 }
  expect(stockInUnit(packed)).toBeCloseTo(3 - 2 / 6, 9)
})
