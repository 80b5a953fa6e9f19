/*
 * Tests shelves, transfers and counts through the channels that shop.invoke calls, and looks into
 * the tables where the answer does not show enough. Each test starts with a newly opened till and
 * one product with 12 in stock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../../../common/fields'
import { openTill, stockProduct } from '../../../../../main/sale/sale-fixtures'
import { moveGoods } from '../../../../../main/stock/movement'
import { ritaPin, type Shop } from '../../../../../tests/shop'

let shop: Shop
let product = 0
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  product = stockProduct({ name: 'Pastilha', stock: 12 })
})
afterEach(() => shop.close())

/**
 * Each call hands over the whole list and so replaces the shelves of the call before.
 */
const shelve = (...locations: Fields[]) =>
  shop.invoke('autoparts:stock-locations:save', { productId: product, locations })
/**
 * Read straight from the table, apart from what the channels answer.
 */
const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(product)

test('shelves are written anew as a whole, and a part moves between them; the product keeps its stock', async () => {
  // Has to be gone after the next save; if it stayed, the sum below would be 15.5.
  await shelve({ shelf: 'velha', stock: 9 })
  // Covers a decimal comma and both spellings of a field name. The last two rows are left out: in
  // one the first filled field is a mere blank, the other names no place.
  const { locations, ...sums } = await shelve(
    { warehouse: 'Fundos', stock: '5,5', reservedStock: 2 },
    { store_name: 'Filial', stock: 1 },
    { storeName: ' ', warehouse: 'Sem nome', stock: 7 },
    { stock: 7 },
  )
  expect(sums).toEqual({ ok: true, stock: 6.5, reservedStock: 2 })
  expect(locations).toMatchObject([
    { store_name: 'Loja principal', warehouse: 'Fundos' },
    { store_name: 'Filial', warehouse: 'Depósito principal' },
  ])
  // Shelves come in the order of writing, so goods go from 'Fundos' to 'Filial'.
  const [from, to] = locations.map(({ id }) => id)
  // The fields come last, so that a case can override the shelves as well.
  const carry = (fields: Fields) =>
    shop.invoke('autoparts:stock-locations:transfer', {
      productId: product,
      fromLocationId: from,
      toLocationId: to,
      ...fields,
    })
  // Of the 5.5 there, 2 are reserved, so 3.5 is the most that can go.
  await expect(carry({ quantity: 3.6 })).rejects.toThrow('não possui saldo disponível')
  await expect(carry({ quantity: -1 })).rejects.toThrow('Informe produto, origem, destino')
  await expect(carry({ quantity: 1, toLocationId: 999 })).rejects.toThrow('Origem ou destino não encontrado')
  // Exactly what is free: 5.5 - 3.5 leaves 2, and 1 + 3.5 makes 4.5.
  expect((await carry({ quantity: '3,5' })).locations.map(shelf => shelf.stock)).toEqual([2, 4.5])
  expect(stock()).toBe(12)
})

test('what is counted on one shelf makes the stock the sum of all, and earlier movements are not added to it', async () => {
  // Brings the product to 15, a figure that the count has to replace rather than add to.
  moveGoods(product, 3, { reason: 'Entrada', stamp: new Date().toISOString() })
  const { locations } = await shelve({ shelf: 'A', stock: 4 }, { shelf: 'B', stock: 6 })
  const count = (fields: Fields) => shop.invoke('autoparts:inventory:count', { productId: product, ...fields })
  expect(await count({ stockLocationId: locations[0]!.id, countedQuantity: '5' })).toMatchObject({
    product: { stock: 11, cloud_stock_force: 1 },
    locations: [{ stock: 5 }, { stock: 6 }],
  })
  // No adjustment may still wait to be synced once a count has set the stock.
  const waiting = shop.db.prepare("SELECT COUNT(*) FROM stock_adjustments WHERE COALESCE(synced_at, '') = ''")
  expect(waiting.pluck().get()).toBe(0)

  // Zero is missing here on purpose of the rule: it is valid, and is counted below.
  for (const countedQuantity of [-1, '', undefined, 'cinco'])
    await expect(count({ countedQuantity })).rejects.toThrow('Informe o produto e a quantidade física contada.')
  await expect(count({ stockLocationId: 999, countedQuantity: 1 })).rejects.toThrow('Localização de estoque')
  await count({ countedQuantity: 0, reason: 'Perdido' })
  expect(stock()).toBe(0)
  // Newest first. The last count named no shelf and took the product from 11 to 0; the one before
  // took shelf A from 4 to 5.
  expect(await shop.invoke('autoparts:inventory:history', { productId: product })).toMatchObject([
    { previous_quantity: 11, difference: -11, reason: 'Perdido', shelf: null, product_name: 'Pastilha' },
    { previous_quantity: 4, difference: 1, reason: 'Inventário físico', shelf: 'A', counted_by: 'Dona Rita' },
  ])
})
