/*
 * Runs the catalog's remote commands against a shop opened anew for each test, and checks both the
 * answer and the rows left behind. The commands go through `obey`, which gives the handler's
 * result when the command is done and the text of the refusal when it is not, so a plain
 * comparison covers either case. `coffee` and `key` point to one product, by its local id and by
 * its cloud key.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { obey } from '../../tests/commands'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { stockProduct, stockVariant } from '../sale/sale-fixtures'
import { moveGoods } from '../stock/movement'
import { productById, variantsOf } from './product-rows'

let shop: Shop
let coffee: number
const key = 'ab'.repeat(32)
beforeEach(async () => {
  shop = await openShop({ cloud: true })
  coffee = stockProduct({ name: 'Café', sku: 'CAF', barcode: '789', cloud_sync_key: key, price: 10, cost: 4, stock: 7 })
})
afterEach(() => shop.close())

const items = () => shop.db.prepare('SELECT * FROM purchase_list_items ORDER BY id').all()

test('a product comes into the catalog by its rules', async () => {
  // The minimum of -5 ends as 0 and 'cx' as 'CX', while a stock of -2 is kept as sent.
  const tea = { name: 'Chá', barcode: '790', price: 5, stock: -2, unit: 'cx', minStock: -5 }
  const { productId } = (await obey(shop, 'product.create', tea)) as { productId: number }
  expect(productById(productId)).toMatchObject({
    name: 'Chá',
    price: 5,
    stock: -2,
    unit: 'CX',
    min_stock: 0,
    active: 1,
  })
  // 'cafe' meets “Café”, so names are compared without regard to case or accents.
  const refusals: [object, string][] = [
    [{ name: ' ' }, 'Informe o nome do produto.'],
    [{ name: 'cafe' }, 'Já existe o produto “Café” com este nome. Use um nome diferente.'],
    [{ name: 'Leite', barcode: '789' }, 'Este código de barras já pertence ao produto “Café”.'],
    [{ name: 'Leite', price: 'caro' }, 'Confira o campo price: “caro” não é um número.'],
  ]
  for (const [payload, refusal] of refusals) expect(await obey(shop, 'product.create', payload)).toBe(refusal)
  await obey(shop, 'product.create', { name: 'Queijo', unit: 'KG', price: 40 })
  expect(shop.db.prepare("SELECT unit, product_type FROM products WHERE name = 'Queijo'").get()).toEqual({
    unit: 'KG',
    product_type: 'weight',
  })
})

test('a product changes in what is named alone, and a stock that was counted travels once', async () => {
  // The stock goes from 7 to 10 by a movement, so the update below must leave 10 alone.
  shop.db.transaction(() => moveGoods(coffee, 3, { reason: 'Entrada', stamp: '2026-01-01' }))()
  // A null price and an empty cost count as not given: 10 and 4 stay.
  await obey(shop, 'product.update', { catalogKey: key, name: 'Café Forte', price: null, cost: '', ncm: '09012100' })
  expect(productById(coffee)).toMatchObject({ name: 'Café Forte', price: 10, cost: 4, stock: 10, cloud_stock_force: 0 })

  // A stock sent this way replaces the old one, 10 becoming -5, and raises `cloud_stock_force`.
  expect(await obey(shop, 'stock.update', { barcode: '789', stock: -5, price: 12.5 })).toEqual({ productId: coffee })
  expect(productById(coffee)).toMatchObject({ price: 12.5, stock: -5, cloud_stock_force: 1 })
  // The movement of 3 may no longer wait to be sent: the forced stock already contains it, and the
  // cloud would count it twice.
  const due = "SELECT count(*) FROM stock_adjustments WHERE sync_eligible = 1 AND COALESCE(synced_at, '') = ''"
  expect(shop.db.prepare(due).pluck().get()).toBe(0)

  // `coffee` is a real local id and is still refused, because these commands find a product by its
  // key or barcode.
  const refusals: [string, object, string][] = [
    ['stock.update', { barcode: '789' }, 'Nenhum campo de estoque informado.'],
    ['stock.update', { productId: coffee, stock: 1 }, 'Produto local não encontrado.'],
    ['product.update', { catalogKey: key, name: '' }, 'O nome do produto não pode ficar vazio.'],
    ['product.update', { catalogKey: key }, 'Nenhum campo do produto foi informado.'],
  ]
  for (const [type, payload, refusal] of refusals) expect(await obey(shop, type, payload)).toBe(refusal)
  // An empty barcode clears the code, unlike an empty name, which is refused above.
  await obey(shop, 'product.update', { catalogKey: key, barcode: '' })
  expect(productById(coffee)).toMatchObject({ barcode: null, name: 'Café Forte' })
})

test('sizes are found by their marks, keep what is null, and make up the stock of their product', async () => {
  stockVariant({ product_id: coffee, name: 'P', price: 10, cost: 4, stock: 3 })
  const medium = stockVariant({ product_id: coffee, name: 'M', price: 11, cost: 4, stock: 4, sort_order: 1 })
  // Both entries carry the id of M. The first goes to P by its name, and its null price leaves 10;
  // the second has nothing but the id, so it finds no size and M keeps 4.
  const variants = [
    { id: medium, name: 'P', price: null, stock: 9 },
    { id: medium, stock: 50 },
  ]
  expect(await obey(shop, 'product.variants_update', { catalogKey: key, variants })).toEqual({
    productId: coffee,
    variantsUpdated: 1,
  })
  expect(variantsOf(coffee)).toMatchObject([
    { price: 10, stock: 9 },
    { price: 11, stock: 4 },
  ])
  // 9 of P and 4 of M replace the 7 that the product had.
  expect(productById(coffee)).toMatchObject({ stock: 13, cloud_stock_force: 1 })
  expect(await obey(shop, 'stock.update', { catalogKey: key, stock: 50 })).toMatch('a soma das variações')
})

test('a product is taken off sale, and deleted only by who may do it here', async () => {
  shop.db.exec('UPDATE products SET storefront_published = 1')
  await obey(shop, 'purchase_list.update', { catalogKey: key, quantity: 5 })
  expect(await obey(shop, 'product.toggle', { catalogKey: key, active: 0 })).toEqual({
    productId: coffee,
    active: false,
  })
  // Switching a product on again does not publish it again.
  await obey(shop, 'product.toggle', { catalogKey: key, active: true })
  expect(productById(coffee)).toMatchObject({ active: 1, storefront_published: 0 })

  expect(await obey(shop, 'product.delete', { catalogKey: key, pin: '9999' })).toMatch('PIN')
  expect(productById(coffee)!.deleted_at).toBeFalsy()
  const deleted = { productId: coffee, deleted: true, tombstoned: true, historyPreserved: true }
  expect(await obey(shop, 'product.delete', { catalogKey: key, pin: ritaPin })).toEqual(deleted)
  // The row stays for the history, but gives up its barcode and SKU.
  expect(productById(coffee)).toMatchObject({ active: 0, barcode: null, sku: '', deleted_at: expect.any(String) })
  expect(items()).toMatchObject([{ status: 'cancelled' }])
  // Joined into one text, so a single check covers the result of each command.
  const kept = shop.db.prepare('SELECT group_concat(result_json) FROM remote_commands_done').pluck().get()
  expect(kept).not.toContain(ritaPin)
})
