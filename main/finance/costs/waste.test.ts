/*
 * Follows goods through a write-off and back, checking the cost entry, the stock and the stock
 * movements against each other. Products and sizes are made directly in the shop's database, then
 * the channels for writing off, listing and removing act on them. Refusals are checked by what
 * they leave behind: no entry, or a stock and an entry as they were.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import type { WasteRequest } from './waste'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

type Lost = NonNullable<WasteRequest['stockItems']>

const rows = (sql: string) => shop.db.prepare(sql).all()
/**
 * `raw` gives the columns as an array, so `[8, 0]` below means a stock of 8 and no forced cloud
 * stock.
 */
const stockOf = (id: number) =>
  shop.db.prepare('SELECT stock, cloud_stock_force FROM products WHERE id = ?').raw().get(id)
/**
 * The two spaces in the reason are intended: the title made from it must come out with one.
 */
const waste = (stockItems: Lost, fields: object = {}) =>
  shop.invoke('costs:save-stock-waste', { reason: 'Leite  azedo', stockItems, ...fields })

test('spoiled milk leaves the stock with its cost, and comes back when that is taken out of the books', async () => {
  const milk = stockProduct({ name: 'Leite', cost: 3.333, stock: 10 })
  // Both lines name the same milk and have to become one item of 2. It costs 2 × 3.333 = 6.666,
  // rounded to 6.67; the 99 that was sent loses against the known cost.
  const { id, ...saved } = await waste(
    [
      { productId: milk, quantity: 0.5 },
      { productId: milk, quantity: 1.5 },
    ],
    {
      amount: 99,
    },
  )
  expect(saved).toMatchObject({
    amount: 6.67,
    calculatedAmount: 6.67,
    items: [{ quantity: 2, stock_before: 10, stock_after: 8 }],
  })
  // The movement alone travels: a stock beside it would take the goods away twice elsewhere.
  expect(stockOf(milk)).toEqual([8, 0])
  const movements = 'SELECT quantity, previous_stock, new_stock, reason, sync_eligible FROM stock_adjustments'
  expect(rows(movements)).toEqual([
    { quantity: -2, previous_stock: 10, new_stock: 8, reason: `Desperdício #${id} • Leite azedo`, sync_eligible: 1 },
  ])
  const list = await shop.invoke('costs:list', { kind: 'waste' })
  expect(list.rows).toMatchObject([{ stock_item_count: 1, stock_quantity: 2, stock_products: 'Leite × 2' }])

  expect(await shop.invoke('costs:delete-safe', { id })).toEqual({ ok: true, count: 1, restoredItems: 1 })
  expect(stockOf(milk)).toEqual([10, 0])
  // The second removal is refused and the stock stays at 10 instead of rising to 12.
  await expect(shop.invoke('costs:delete-safe', { id })).rejects.toThrow('já removido')
  expect(stockOf(milk)).toEqual([10, 0])
})

test('of a product with sizes, the one that is gone', async () => {
  const shirt = stockProduct({ name: 'Camisa', cost: 20, stock: 5 })
  const medium = stockVariant({ product_id: shirt, name: 'M', stock: 2, cost: 25 })
  const large = stockVariant({ product_id: shirt, name: 'G', stock: 3 })
  // Gin is sold in portions, so its one stock is that of the product and no size has to be chosen,
  // unlike the shirt.
  const gin = stockProduct({ name: 'Gim', cost: 100, stock: 1.5, fraction_sale_enabled: 1 })
  stockVariant({ product_id: gin, name: 'Dose 50 ml' })
  await expect(waste([{ productId: shirt, quantity: 1 }])).rejects.toThrow('Escolha uma variação de “Camisa”')
  await expect(waste([{ productId: shirt, variantId: medium, quantity: 3 }])).rejects.toThrow(
    'Estoque insuficiente de Camisa • M. Disponível: 2 UN.',
  )
  const { id, amount } = await waste([
    { productId: shirt, variantId: medium, quantity: 1 },
    { productId: shirt, variantId: large, quantity: 1 },
    { productId: gin, quantity: 0.5 },
  ])
  // The medium shirt has its own cost of 25, the large one falls back to the product's 20, and
  // half the gin adds 50.
  expect(amount).toBe(95)
  const sizes = `SELECT name, stock FROM product_variants WHERE product_id <> ${gin}`
  expect(rows(sizes)).toEqual([
    { name: 'M', stock: 1 },
    { name: 'G', stock: 2 },
  ])
  // The shirt's own stock follows its sizes, 1 + 2 = 3.
  expect([stockOf(shirt), stockOf(gin)]).toEqual([
    [3, 0],
    [1, 0],
  ])
  await shop.invoke('costs:delete-safe', { id })
  expect(rows(sizes)).toEqual([
    { name: 'M', stock: 2 },
    { name: 'G', stock: 3 },
  ])
  expect([stockOf(shirt), stockOf(gin)]).toEqual([
    [5, 0],
    [1.5, 0],
  ])
})

test('what cannot be written off changes nothing', async () => {
  const bread = stockProduct({ name: 'Pão', cost: 1, stock: 1.5, unit: 'KG' })
  const free = stockProduct({ name: 'Amostra', cost: 0, stock: 9 })
  // The two lines of bread would each fit into 1.5 KG; only their sum of 1.6 does not, so the
  // check has to come after merging.
  const refusals: [Lost, string][] = [
    [[{ productId: bread, quantity: 0 }], 'Adicione ao menos um produto'],
    [[{ productId: 99, quantity: 1 }], 'O produto #99 não está mais disponível.'],
    [
      [
        { productId: bread, quantity: 1 },
        { productId: bread, quantity: 0.6 },
      ],
      'Disponível: 1,5 KG.',
    ],
    [[{ productId: free, quantity: 1 }], 'Os produtos selecionados estão sem custo.'],
    [
      [{ productId: stockProduct({ name: 'Entrega', product_type: 'service' }), quantity: 1 }],
      'Entrega é um serviço e não possui estoque para baixar.',
    ],
    [
      [{ productId: stockProduct({ name: 'Cesta', recipe_enabled: 1 }), quantity: 1 }],
      'Cesta: o estoque é o dos componentes.',
    ],
  ]
  for (const [items, refusal] of refusals) await expect(waste(items)).rejects.toThrow(refusal)
  // None of the refusals left an entry behind.
  expect(rows('SELECT * FROM cost_entries')).toEqual([])
  // Goods without a cost can be written off once an amount is given, and the calculated amount
  // stays 0 to show that it was not derived.
  expect(await waste([{ productId: free, quantity: 1 }], { amount: 4.5 })).toMatchObject({
    amount: 4.5,
    calculatedAmount: 0,
  })
})

test('goods that are gone for good keep their waste in the books', async () => {
  const [milk, bread] = [
    stockProduct({ name: 'Leite', cost: 3, stock: 5 }),
    stockProduct({ name: 'Pão', cost: 1, stock: 5 }),
  ]
  const { id } = await waste([
    { productId: milk, quantity: 1 },
    { productId: bread, quantity: 1 },
  ])
  // With foreign keys off, the product can vanish while the written-off line still points to it.
  shop.db.pragma('foreign_keys = OFF')
  shop.db.prepare('DELETE FROM products WHERE id = ?').run(bread)
  // Milk comes first in the order of the lines and is given back before bread fails. Its stock of
  // 4 afterwards shows that the rollback undid that step, and the entry remains active.
  await expect(shop.invoke('costs:delete-safe', { id })).rejects.toThrow(
    'Não foi possível estornar Pão: produto não encontrado.',
  )
  expect(stockOf(milk)).toEqual([4, 0])
  expect(rows('SELECT active FROM cost_entries')).toEqual([{ active: 1 }])
})
