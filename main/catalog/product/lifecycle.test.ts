/*
 * Drives the product requests for copying, deleting, saving and listing transactions through an
 * open shop, then checks both the answers and the rows left in the database. A fresh shop is
 * opened before each test and closed after it. The two history tests need a till, so they close
 * that shop and put another in the same variable, which the closing hook then finds there.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { productById, variantsByProduct } from '../product-rows'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

test('a copy waits for its own codes', async () => {
  const shirt = stockProduct({ name: 'Camisa (cópia)', sku: 'CAM-C123', barcode: '789', favorite: 1, price: 30 })
  stockVariant({ product_id: shirt, name: 'P', sku: 'P1', barcode: '1', cloud_sync_key: 'a'.repeat(64) })
  // The repeated id asks for two copies, and 99, which no product has, is passed over because
  // others in the list are good.
  const { ids, products } = await shop.invoke('products:duplicate', { ids: [shirt, shirt, 99] })
  // The name already ends in "(cópia)", so counting goes on from it instead of adding a second
  // ending.
  expect(products.map(({ name }) => name)).toEqual(['Camisa (cópia 2)', 'Camisa (cópia 3)'])
  const copy = productById(ids[0]!)!
  expect(copy).toMatchObject({ active: 0, favorite: 0, barcode: null, price: 30, stock: 100, cloud_stock_force: 1 })
  // The ending C123 is replaced, not extended: "CAM-" stays and C with seven digits follows.
  expect(copy.sku).toMatch(/^CAM-C\d{7}$/)
  const [variant] = variantsByProduct(ids).get(copy.id)!
  expect(variant).toMatchObject({ name: 'P', sku: '', barcode: null, stock: 100 })
  // The original key of 64 times "a" is valid hexadecimal too, so only the lookahead proves that
  // the copy did not keep it.
  expect(variant!.cloud_sync_key).toMatch(/^(?!a{64})[0-9a-f]{64}$/)
  await expect(shop.invoke('products:duplicate', { id: 99 })).rejects.toThrow('Nenhum produto válido')
})

test('a deleted product leaves its codes and keeps its history', async () => {
  const bread = stockProduct({ name: 'Pão', sku: 'P1', barcode: '789' })
  stockVariant({ product_id: bread, name: 'Doce', barcode: '456' })
  // An open container that names the bread on both sides gives the deletion something to close.
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
    INSERT INTO customer_returnables (local_uuid, sync_uuid, customer_id, source_product_id, return_product_id, created_at, updated_at)
      VALUES ('a', 'a', 1, ${bread}, ${bread}, '', '')`)
  const remove = (pin: string) => shop.invoke('products:delete', { ids: [bread], pin })
  // Neither refusal may touch the product, or the third call would not count one as removed.
  await expect(remove('0000')).rejects.toThrow('PIN inválido.')
  await expect(remove(julianaPin)).rejects.toThrow('Este PIN não possui a permissão')
  expect(await remove(ritaPin)).toMatchObject({
    removed: 1,
    returnablesClosed: 1,
    impact: { rows: [{ name: 'Pão' }], linked: { returnablesPending: 1, sales: 0 } },
  })
  expect(productById(bread)).toMatchObject({ active: 0, barcode: null, sku: '', stock: 100 })
  stockProduct({ name: 'Pão', sku: 'P1', barcode: '789' })
  // The barcode of the deleted product's variant must be free again as well, not just the
  // product's own.
  const roll = { name: 'Rosca', price: 1, variants: [{ name: 'Doce', barcode: '456' }] }
  expect(await shop.invoke('products:save', { data: roll })).toMatchObject({ ok: true })
  // Deleting twice is no error; the second time there is nothing left to remove.
  expect(await remove(ritaPin)).toMatchObject({ removed: 0 })
})

test('the history of a product shares out its sales and joins those of other registers', async () => {
  await shop.close()
  shop = await openTill({ cloud: true })
  const bread = stockProduct({ name: 'Pão', price: 30, cost: 10 })
  const cake = stockProduct({ name: 'Bolo', price: 70 })
  const items = [bread, cake].map(id => ({ id, quantity: 1 }))
  await shop.invoke('sales:create', { items, payments: [cash(100)] })
  // The items cost 30 and 70, so the bread bears 30% of the discount of 10: 30 − 3 = 27 in
  // revenue, and 27 − 10 cost = 17 in profit.
  shop.db.exec(`UPDATE sales SET total = 90, discount = 10, net_revenue = 90;
    INSERT INTO stock_adjustments (product_id, quantity, reason, created_at) VALUES (${bread}, -2, 'Quebra', '2026-07-30T10:00:00');
    INSERT INTO purchases (id, entry_date, created_at, updated_at) VALUES (1, '2026-07-01', '', '');
    INSERT INTO purchase_items (purchase_id, product_id, description, quantity, unit_cost, total) VALUES (1, ${bread}, '', 5, 8, 40)`)
  const history = (request = {}) => shop.invoke('products:transactions', { productId: bread, ...request })
  await expect(history()).rejects.toThrow('Somente gerente ou administrador')
  shop.login(ritaPin)
  // Page 9 does not exist and 5 is too small a page, so the answer falls back to page 1 with 10
  // rows.
  const all = await history({ page: 9, pageSize: 5 })
  expect(all).toMatchObject({ page: 1, pageSize: 10, total: 3, from: 1, to: 3 })
  expect(all.rows).toMatchObject([
    { kind: 'sale', total_value: 27, discount_value: 3, profit_value: 17 },
    { kind: 'adjustment', quantity: -2, detail: 'Ajuste de estoque' },
    { kind: 'purchase', occurred_at: '2026-07-01T12:00:00', detail: 'Fornecedor não informado' },
  ])
  expect(all.summary).toMatchObject({ sale_count: 1, revenue: 27, gross_revenue: 30 })
  expect((await history({ kind: 'purchase' })).rows).toHaveLength(1)
  // The adjustment and the purchase belong to no register, so choosing one leaves the sale alone.
  expect((await history({ cash: all.cashOptions[0]!.value })).rows.map(({ kind }) => kind)).toEqual(['sale'])
  // A cancelled sale stays in the list but no longer counts in the sums.
  shop.db.exec("UPDATE sales SET status = 'cancelled'")
  expect(await history()).toMatchObject({ total: 3, summary: { sale_count: 0, revenue: 0 } })
})

test('boxes count for what they hold in the history of what is sold loose too', async () => {
  await shop.close()
  shop = await openTill({ login: ritaPin })
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 5, sale_package_price: 48 }
  const id = stockProduct({ name: 'Guaraná', price: 5, ...boxes })
  // One box of 12 and 3 loose make 15 units for 48 + 3 × 5 = 63, and 63 / 15 = 4.2 each.
  const items = [
    { id, quantity: 1, fraction_mode: 'package' as const },
    { id, quantity: 3 },
  ]
  await shop.invoke('sales:create', { items, payments: [cash(63)] })
  const { summary } = await shop.invoke('products:transactions', { productId: id })
  expect(summary).toMatchObject({ quantity: 15, average_unit_price: 4.2 })
})
