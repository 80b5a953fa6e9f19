import { expect, test } from 'vitest'
import type { CartLine } from '../../../common/selling/sale'
import { applyManualPrice, priceCartLine, refreshCartLines, repriceFashionCart } from './price-line'
import { syncReturnableLines, withReturnableLines } from './returnable-lines'

const line = (fields: Partial<CartLine>): CartLine => ({
  id: 1,
  line_key: '1:0::',
  name: '',
  quantity: 1,
  price: 10,
  ...fields,
})

const bulk = { quantity_price_value: 8.5 }

test.each([
  ['below the usual minimum', bulk, 5, 10, 0],
  ['from six on', bulk, 6, 8.5, 1],
  ['taken off', { quantity_price_mode: 'discount', quantity_price_value: 1.5 }, 6, 8.5, 1],
  ['never dearer', { quantity_price_value: 10 }, 6, 10, 0],
  ['not for weighed goods', { ...bulk, unit: 'KG' }, 6, 10, 0],
  ['not for services', { ...bulk, product_type: 'Serviço' }, 6, 10, 0],
  ['not on a price by hand', { ...bulk, manual_price_override: true }, 6, 10, 0],
  ['not for what a table ordered', { ...bulk, table_item_id: 4 }, 6, 10, undefined],
])('the price by quantity: %s', (_, fields, quantity, price, applied) => {
  const priced = priceCartLine(line(fields as Partial<CartLine>), quantity)
  expect([priced.price, priced.unit_price, priced.quantity_price_applied]).toEqual([price, price, applied])
})

test('a surcharge is worked out on the price before it and goes when the product loses it', () => {
  const beer = line({ price: 19.9, pos_surcharge_enabled: 1, pos_surcharge_percent: 10 })
  const cold = { ...beer, product_surcharge_applied: true, surcharge_base_unit_price: 19.9, price: 21.89 }
  expect(priceCartLine(cold, 3)).toMatchObject({ price: 21.89, surcharge_base_unit_price: 19.9 })
  expect(priceCartLine({ ...cold, pos_surcharge_enabled: 0 })).toMatchObject({
    price: 19.9,
    product_surcharge_applied: false,
  })
  expect(applyManualPrice({ ...cold, product_surcharge_percent: 10 }, 7.499, 3)).toMatchObject({
    price: 8.25,
    surcharge_base_unit_price: 7.5,
  })
  expect(() => applyManualPrice(cold, 0)).toThrow('Informe um preço base válido, maior que zero.')
  expect(() => applyManualPrice(beer, 'x')).toThrow('Informe um preço base válido.')
})

test('a changed catalog changes the cart, but no price that somebody agreed', () => {
  const product = { id: 1, price: 12, stock: 3, notes: 'Fornecedor novo', quantity_price_value: 0 }
  expect(refreshCartLines(line({ notes: 'Sem gelo' }), product)).toMatchObject({
    price: 12,
    stock: 3,
    notes: 'Sem gelo',
  })
  expect(refreshCartLines(applyManualPrice(line({}), 9, 3), product)).toMatchObject({
    price: 9,
    manual_price_by: 3,
    stock: 3,
  })
  expect(refreshCartLines(line({ table_item_id: 4 }), product)).toMatchObject({ price: 10, stock: 3 })
  const gone = line({})
  expect(refreshCartLines(gone, undefined)).toBe(gone)
})

test('clothes have their own price on store credit, and their old one back', () => {
  const quote = { tenant: '', revision: '', minute: 0, percent: 10, version: 2, signature: '' }
  const dress = priceCartLine(
    line({ price: 119.9, pricing_snapshot533: quote, selected_variant: { attributes_json: '{"credit_price":129.9}' } }),
  )
  const cart = [dress, line({ line_key: 'x' })]
  expect(repriceFashionCart(cart, false)).toBe(cart)
  const onCredit = repriceFashionCart(cart, true)
  expect(onCredit.map(({ price }) => price)).toEqual([143, 10])
  expect(repriceFashionCart(onCredit, true)).toBe(onCredit)
  expect(priceCartLine(onCredit[0]!, 2).price).toBe(143)
  expect(repriceFashionCart(onCredit, false).map(({ price }) => price)).toEqual([132, 10])
})

test('a container stands behind its product, as often as it, and goes with it', () => {
  const crate = { id: 7, name: 'Engradado', price: 5 }
  const cola = line({
    line_key: '12:0::',
    quantity: 2,
    returnable_enabled: 1,
    return_product: crate,
    return_quantity: 2,
  })
  const cart = withReturnableLines([cola, line({ id: 3, line_key: '3' })])
  expect(cart.map(({ line_key, quantity, price }) => [line_key, quantity, price])).toEqual([
    ['12:0::', 2, 10],
    ['returnable-charge:12:0::', 4, 5],
    ['3', 1, 10],
  ])
  expect(withReturnableLines(cart)).toBe(cart)
  expect(withReturnableLines(structuredClone(cart)).map(({ quantity }) => quantity)).toEqual([2, 4, 1])
  const moved = withReturnableLines([cart[1]!, { ...cart[0]!, quantity: 3 }, cart[2]!])
  expect(moved.map(({ id, quantity }) => [id, quantity])).toEqual([
    [1, 3],
    [7, 6],
    [3, 1],
  ])
  expect(withReturnableLines(cart.slice(1))).toEqual([cart[2]])
  // Without the container's record there is nothing to charge.
  expect(syncReturnableLines([line({ returnable_enabled: 1 })])).toHaveLength(1)
})
