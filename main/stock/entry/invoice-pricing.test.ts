/*
 * Checks applyInvoiceVariantPricing against a real shop database: the given sale price and rounded
 * credit price reach one size, blank values leave both alone, and bad input is refused.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { productById, variantsByProduct } from '../../catalog/product-rows'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { applyInvoiceVariantPricing } from './invoice-pricing'

let shop: Shop
afterEach(() => shop.close())

test('an invoice prices one size, and never makes the product free', async () => {
  shop = await openShop()
  const productId = stockProduct({ name: 'Camisa', price: 50 })
  // The JSON lacks its closing brace and cannot be parsed. The stored text afterwards holds the
  // credit price alone, so broken attributes do not stop the pricing.
  const variantId = stockVariant({ product_id: productId, name: 'P', price: 50, attributes_json: '{"size":"P"' })
  stockVariant({ product_id: productId, name: 'M', price: 0 })
  const line = { productId, variantId, salePrice: 60, stamp: 'now' }
  applyInvoiceVariantPricing({ ...line, creditPrice: 12.345 })
  // 0 and an empty text keep the 60 and the 12.35 of the call before.
  applyInvoiceVariantPricing({ ...line, salePrice: 0, creditPrice: '' })
  expect(variantsByProduct([productId]).get(productId)).toMatchObject([
    { price: 0 },
    { price: 60, attributes_json: '{"credit_price":12.35}' },
  ])
  expect(productById(productId)!.price).toBe(60)
  expect(() => applyInvoiceVariantPricing({ ...line, creditPrice: -1 })).toThrow('Confira o preço a prazo')
  expect(() => applyInvoiceVariantPricing({ ...line, productId: 99 })).toThrow('Variação da nota não encontrada.')
})
