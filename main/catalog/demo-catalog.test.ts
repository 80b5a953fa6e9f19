/*
 * Checks what the account's kind of business does to the shop's settings and its demonstration
 * products. Each test opens a shop with the settings it needs, calls
 * `ensureDemoCatalogForSubscription` and reads back what changed.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { getSetting } from '../frame/settings'
import { stockProduct } from '../sale/sale-fixtures'
import { ensureDemoCatalogForSubscription } from './demo-catalog'

let shop: Shop
afterEach(() => shop.close())

test('demonstration products go while nothing was sold, and the shop’s own stay', async () => {
  shop = await openShop({ settings: { business_segment: 'market' } })
  stockProduct({ name: 'Lanche', sku: 'DLV001' })
  stockProduct({ name: 'Café Tradicional 500g', barcode: '7891000000014' })
  stockProduct({ name: 'Açúcar Refinado 1kg', barcode: '999' })
  // 'DLV001' goes by its SKU and the coffee by name and barcode together; the sugar has a
  // demonstration name, but its barcode 999 keeps it.
  expect(ensureDemoCatalogForSubscription({ businessVertical: 'Bar e restaurante' })).toMatchObject({
    removedDemo: 2,
    profile: 'delivery',
  })
  expect(shop.db.prepare('SELECT name FROM products WHERE active = 1').pluck().all()).toEqual(['Açúcar Refinado 1kg'])
  // This SKU fits the pattern too, but the first call has noted that the removal is done.
  stockProduct({ name: 'Vela', sku: 'LOJ001' })
  expect(ensureDemoCatalogForSubscription({ vertical: 'delivery' }).removedDemo).toBe(0)
  expect(shop.db.prepare("SELECT active FROM products WHERE name = 'Vela'").pluck().get()).toBe(1)
})

test.each([
  ['that nobody here knows', { subscription: { businessModule: 'food_service' } }],
  [
    'that nobody here knows beside one that says it',
    { businessModule: 'bakery', branding: { businessModel: 'delivery' } },
  ],
  ['that is missing', {}],
])('a kind of business %s says nothing about the shop', async (_, account) => {
  // 'pizzeria' is closer than the 'restaurant' that a change to delivery writes, so a needless
  // write would show.
  shop = await openShop({ settings: { business_segment: 'pizzeria', active_business_model: 'delivery' } })
  ensureDemoCatalogForSubscription(account)
  expect([getSetting('business_segment'), getSetting('active_business_model')]).toEqual(['pizzeria', 'delivery'])
})

test.each([
  ['a grocery', 'market', 'market', 'market'],
  ['a company without a segment', '', 'market', 'retail'],
  ['the owner’s choice', 'pharmacy', 'retail', 'pharmacy'],
  ['a business that changed', 'restaurant', 'delivery', 'retail'],
])('a refresh of the account leaves %s right', async (_, business_segment, active_business_model, segment) => {
  shop = await openShop({ settings: { business_segment, active_business_model } })
  // The module goes before the branding, so the answer is retail. Only a move between delivery and
  // the rest, or an empty segment, rewrites the segment: 'pharmacy' stays, 'restaurant' becomes
  // 'retail'.
  ensureDemoCatalogForSubscription({
    subscription: { businessModule: 'retail' },
    branding: { businessModel: 'delivery' },
  })
  expect([getSetting('business_segment'), getSetting('active_business_model')]).toEqual([segment, 'retail'])
})
