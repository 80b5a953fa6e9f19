/*
 * Checks how references from other computers find a product or variant, or are refused. Before
 * each test a shop is opened and one coffee stocked, whose id the tests compare with; the shop is
 * closed afterwards. Tests that need rivals, such as two equal teas, stock them themselves.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { openShop, type Shop } from '../../../tests/shop'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { resolveLocalVariantReference, resolveRemoteProductReference } from './references'

let shop: Shop
let coffee: number
/**
 * 64 hexadecimal characters, the length of a whole key; the case with slice(1) is left with 63.
 */
const key = 'ab'.repeat(32)
beforeEach(async () => {
  shop = await openShop()
  coffee = stockProduct({ name: 'Café', sku: 'CAF', barcode: '789', cloud_sync_key: key, category: 'Bebidas' })
})
afterEach(() => shop.close())

test.each<[string, Fields, boolean]>([
  ['its shared key, in capitals', { productId: key.toUpperCase() }, true],
  ['its barcode, before another name', { barcode: '789', name: 'Chá' }, true],
  ['its name', { name: ' café ', category: 'bebidas' }, true],
  ['a name in another category', { name: 'Café', category: 'Mercearia' }, false],
  ['a number of another computer', { productId: '1' }, false],
  ['a key of the wrong length', { catalogKey: key.slice(1) }, false],
])('a product is known by %s or not at all', (_, reference, isKnown) => {
  // Comparing ids also fails the test if a different product is found, not just none.
  expect(resolveRemoteProductReference(reference)?.id ?? null).toBe(isKnown ? coffee : null)
})

test('what fits two products is refused, and a number of this computer counts where nothing contradicts it', () => {
  const tea = { name: 'Chá', sku: '' }
  // Only the first id is kept. Giving it doesn't settle the tie, since the name fits both teas.
  const [green] = [stockProduct(tea), stockProduct(tea)]
  expect(resolveRemoteProductReference({ productId: green, name: 'Chá' }, { ownIds: true })).toBeNull()
  expect(resolveRemoteProductReference({ productId: coffee, name: 'Café' }, { ownIds: true })?.id).toBe(coffee)
  expect(resolveRemoteProductReference({ productId: coffee, name: 'Suco' }, { ownIds: true })).toBeNull()
})

test('a variant is known by its own marks, and by a number only on the computer that gave it', () => {
  const small = stockVariant({ product_id: coffee, name: 'P', sku: 'P1' })
  // Inactive, so it is found by name only once activeOnly is turned off.
  stockVariant({ product_id: coffee, name: 'M', sku: 'M1', active: 0 })
  const find = (reference: Fields, options = {}) => resolveLocalVariantReference(coffee, reference, options)?.name
  expect(find({ sku: 'p1' })).toBe('P')
  expect(find({ name: 'M' })).toBeUndefined()
  expect(find({ name: 'M' }, { activeOnly: false })).toBe('M')
  expect(find({ variantId: small })).toBe('P')
  // The number is right, but the name contradicts it, and so nothing is found.
  expect(find({ variantId: small, name: 'G' })).toBeUndefined()
  expect(find({ variantId: small }, { allowUnverifiedLocalId: false })).toBeUndefined()
})
