/*
 * Checks how waiting stock movements are summed into one overlay per product and laid over a
 * stored record. The expected figures come from three steps: summing by catalog key, taking doses
 * out of packages, and moving a size together with its product's total. Subtracting an overlay
 * must undo adding it.
 */
import { describe, expect, test } from 'vitest'
import {
  aggregatePendingStockMovements,
  applyAvailableBaseDelta,
  applyPendingStockOverlay,
  subtractPendingStockOverlay,
} from './stock-overlay'

const rice = 'a'.repeat(64)
const shirt = 'b'.repeat(64)

test('what waits is summed up by product; a movement that is named twice counts once', () => {
  const sold = { movementKey: 'item:1:stock', catalogKey: rice.toUpperCase(), delta: -2 }
  // Stock for rice comes to -2 + 5 - 1 - 1 = 1: the repeated key counts once, while the two equal
  // movements without a key both count, since their position tells them apart. Base units are
  // summed separately.
  const overlays = aggregatePendingStockMovements([
    sold,
    { ...sold },
    { movementKey: 'item:2:stock', catalogKey: rice, delta: 5 },
    { movementKey: 'item:3:stock', catalogKey: shirt, variantKey: 'name:Médio', delta: -1 },
    { movementKey: 'item:4:recipe:1', catalogKey: rice, measure: 'available_base', delta: -500 },
    { catalogKey: 'no key', delta: -9 },
    { catalogKey: rice, delta: Number.NaN },
    { catalogKey: rice, delta: -1 },
    { catalogKey: rice, delta: -1 },
  ])
  expect(overlays.get(rice)).toMatchObject({ stockDelta: 1, availableBaseDelta: -500 })
  expect(overlays.get(shirt)).toMatchObject({ stockDelta: -1, variantDeltas: new Map([['name:medio', -1]]) })
  expect(() => aggregatePendingStockMovements([sold, { ...sold, delta: -3 }])).toThrow(
    'Movimento pendente reutilizou a chave item:1:stock com outro produto ou quantidade.',
  )
})

// Here inUse is what the open package has already given. In the first row 3 × 1000 - 200 - 500
// leaves 2300 g, which needs three packages with 700 g gone from one.
test.each([
  { name: 'from the open package', unit: 'KG', size: 1, stock: 3, inUse: 200, delta: -500, left: [3, 700] },
  { name: 'two packages empty', unit: 'KG', size: 1, stock: 3, inUse: 200, delta: -2300, left: [1, 500] },
  { name: 'back into it', unit: 'KG', size: 0.5, stock: 1, inUse: 100, delta: 100, left: [1, 0] },
  { name: 'single pieces', unit: 'UN', size: 12, stock: 2, inUse: 0, delta: -13, left: [1, 1] },
])('doses: $name', ({ unit, size, stock, inUse, delta, left }) => {
  const product = { package_quantity: size, package_unit: unit, stock, stock_in_use: inUse }
  const { stock: packages, stock_in_use } = applyAvailableBaseDelta(product, delta)
  expect([packages, stock_in_use]).toEqual(left)
})

describe('a product in sizes', () => {
  const product = {
    stock: 0.3,
    variants: [
      { id: '7', name: 'P', barcode: '789', stock: 0.1 },
      { id: '8', name: 'M', stock: 1 },
      { id: '9', name: 'M', stock: 2 },
    ],
  }
  const overlayOf = (variantKey: string) =>
    aggregatePendingStockMovements([{ movementKey: 'one', catalogKey: shirt, variantKey, delta: 0.2 }]).get(shirt)

  // Sums are rounded to millionths; otherwise 0.1 + 0.2 would not equal 0.3 and the way back would
  // miss the original record.
  test('moves with the size that is meant, and back again', () => {
    const { payload, unresolvedVariantKeys } = applyPendingStockOverlay(product, overlayOf('barcode:789'))
    expect(unresolvedVariantKeys).toEqual([])
    expect(payload).toMatchObject({ stock: 0.5, variants: [{ stock: 0.3 }, { stock: 1 }, { stock: 2 }] })
    expect(subtractPendingStockOverlay(payload, overlayOf('barcode:789')).payload).toEqual(product)
  })

  // Two sizes answer to "name:m" and none to the other keys, so no size changes, yet the total
  // still moves by 0.2.
  test.each(['name:m', 'name:gg', `id:${shirt}`])('whose size %s nobody can tell moves as a whole', key => {
    const { payload, unresolvedVariantKeys } = applyPendingStockOverlay(product, overlayOf(key))
    expect(unresolvedVariantKeys).toEqual([key])
    expect(payload).toEqual({ ...product, stock: 0.5 })
  })
})
