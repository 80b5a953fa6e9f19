/*
 * Checks how goods enter a stock that is split into sizes, and which goods are refused. The first
 * test follows one delivery through `moveGoods`: the balances it answers, the row noted in
 * `stock_adjustments` and the product's own total. The second gives `goodsTarget` products and
 * sizes that can't receive anything, then two that can.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { goodsTarget } from './goods-target'
import { moveGoods } from './movement'

let shop: Shop
afterEach(() => shop.close())

test('goods that arrive are still to be sent, and replace no stock elsewhere', async () => {
  shop = await openShop()
  const shirt = stockProduct({ name: 'Camisa', stock: 5 })
  const medium = stockVariant({ product_id: shirt, name: 'M', stock: 2 })
  stockVariant({ product_id: shirt, name: 'G', stock: 3 })
  const stamp = '2026-03-01T12:00:00.000Z'
  // Four arrive for M, so the size goes from 2 to 6 and the product, the sum of M and G, from 5 to
  // 9.
  expect(moveGoods(shirt, 4, { variantId: medium, reason: 'Entrada lote L1 • M', stamp })).toMatchObject({
    before: 2,
    after: 6,
    product: { before: 5, stock: 9 },
  })
  expect(shop.db.prepare('SELECT * FROM stock_adjustments').get()).toMatchObject({
    product_id: shirt,
    variant_id: medium,
    quantity: 4,
    previous_stock: 2,
    new_stock: 6,
    sync_key: expect.stringMatching(/^stock-adjustment:.{36}$/),
    sync_eligible: 1,
    synced_at: null,
  })
  // A force flag of 0 leaves this a movement to be added elsewhere, not a count that replaces
  // other stocks.
  expect(shop.db.prepare('SELECT stock, cloud_stock_force FROM products').raw().get()).toEqual([9, 0])
})

test('what has no stock of its own takes no goods', async () => {
  shop = await openShop()
  const shirt = stockProduct({ name: 'Camisa' })
  const medium = stockVariant({ product_id: shirt, name: 'M' })
  const gin = stockProduct({ name: 'Gim', fraction_sale_enabled: 1 })
  const dose = stockVariant({ product_id: gin, name: 'Dose' })
  // Product, size, expected message; no product has id 99.
  const refusals: [number, number | null, string][] = [
    [99, null, 'Produto removido ou desativado.'],
    [stockProduct({ name: 'Cesta', recipe_enabled: 1 }), null, 'Cesta: o estoque é controlado pelos componentes'],
    [shirt, null, 'Camisa: selecione a variação recebida.'],
    [shirt, dose, 'Variação desativada ou inválida.'],
    [gin, dose, 'A apresentação fracionada compartilha o estoque-base.'],
  ]
  for (const [product, variant, refusal] of refusals) expect(() => goodsTarget(product, variant)).toThrow(refusal)
  expect(goodsTarget(shirt, medium).variant?.name).toBe('M')
  // The dose shares the gin's stock, so gin is received without a size.
  expect(goodsTarget(gin, null).variant).toBeNull()
})
