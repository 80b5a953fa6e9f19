import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { updateSize } from '../../catalog/price-and-stock/sizes'
import { variantsOf } from '../../catalog/product-rows'
import { productBatches } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { cacheOnlineOrders } from '../../online-orders/inbox'
import { cash, openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
  shop.login(ritaPin)
  shop.db.exec(`UPDATE cash_sessions SET operator_id = 1;
    INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (5, '5', 'Mesa 5', '', '')`)
})
afterEach(() => shop.close())

const stockOf = (id: number) => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id)
const count = (id: number, stock: number) => shop.invoke('products:save', { id, data: { stock } })
const sell = async (payload: Fields) =>
  (await shop.invoke('sales:create', { printAfterSale: false, ...payload } as unknown as SalePayload)) as SaleResult

type Bill = {
  charge(): Promise<SaleResult>
  /** Two of the four come back, or were never taken. */
  halve?(): Promise<unknown>
  callOff(): Promise<unknown>
}

/** Four of a product that costs 10 leave before anybody pays for them. */
const roads: Record<string, (id: number) => Promise<Bill>> = {
  async table(id) {
    const save = (quantity: number, more = {}) =>
      shop.invoke('delivery:table:send-preparation', { tableId: 5, items: [{ productId: id, quantity, ...more }] })
    await save(4)
    return {
      charge: () => sell({ tableId: 5, items: [], payments: [cash(40)] }),
      halve: () => save(2, { tableItemId: 1 }),
      callOff: () => shop.invoke('delivery:table:cancel', { id: 5 }),
    }
  },
  async repair(id) {
    const form = { customerName: 'Ana', brand: 'Lume', reportedDefect: 'Não liga', status: 'ready' }
    const save = (quantity: number, more = {}) =>
      shop.invoke('technical:orders:save', {
        ...{ ...form, items: [{ productId: id, description: 'Bateria', quantity, unitPrice: 10 }], ...more },
      }) as Promise<unknown> as Promise<{ order: { id: number; items: { id: number }[] } }>
    const { order } = await save(4)
    const items = [{ id, quantity: 4, price: 10, technical_order_item_id: order.items[0]!.id }]
    return {
      charge: () => sell({ technicalOrderId: order.id, items, payments: [cash(40)] }),
      halve: () => save(2, { id: order.id }),
      callOff: () => shop.invoke('technical:orders:cancel' as never, { id: order.id } as never),
    }
  },
  async 'online order'(id) {
    const ordered = { id: 1, product_local_id: id, item_name: 'Cola', quantity: 4, total_cents: 4000 }
    cacheOnlineOrders([{ id: 7, status: 'ready', total_cents: 4000, items: [ordered] }])
    const items = [{ id, quantity: 4, price: 10, online_order_item_id: 1, manual_price_override: true }]
    return {
      charge: () => sell({ onlineOrderId: '7', items, payments: [cash(40)] }),
      callOff: () => shop.invoke('storefront:order-action', { id: 7, action: 'cancel' }),
    }
  },
  async 'meal that is cooked first'(id) {
    const { ticket } = await shop.invoke('delivery:preparation:send', { items: [{ productId: id, quantity: 4 }] })
    return {
      charge: () => sell({ preparationTicketId: ticket.id, items: [{ id, quantity: 4 }], payments: [cash(40)] }),
      callOff: () => shop.invoke('delivery:preparation:status', { id: ticket.id, status: 'cancelled' }),
    }
  },
}

test.each(Object.entries(roads))('%s: whoever counts 6 reads 6, also once the other 4 are paid', async (_, leave) => {
  const id = stockProduct({ name: 'Cola', stock: 10 })
  const bill = await leave(id)
  const away = async () => (await shop.invoke('stock:away', { productId: id })).map(({ quantity }) => quantity)
  expect(await away()).toEqual([4])
  for (const seen of [7, 6]) {
    await count(id, seen)
    expect(stockOf(id)).toBe(seen)
  }
  const sale = await bill.charge()
  expect([stockOf(id), sale.stockUpdates[0]?.stock, await away()]).toEqual([6, 6, []])
  await cancel(shop, sale.id)
  expect(stockOf(id)).toBe(10)
})

test.each(Object.entries(roads))('%s: what comes back is on the shelf again, once', async (_, leave) => {
  const id = stockProduct({ name: 'Cola', stock: 10 })
  const bill = await leave(id)
  await count(id, 6)
  if (bill.halve) {
    await bill.halve()
    await shop.invoke('delivery:tables:list', {})
    expect(stockOf(id)).toBe(8)
  }
  await bill.callOff()
  await shop.invoke('delivery:tables:list', {})
  expect(stockOf(id)).toBe(10)
})

type Goods = { sold: number; counted: number; line?: Fields; shelf?: number }

/** Each way to take four from a shelf of ten. */
const kinds: Record<string, () => Goods> = {
  'parts of a combo'() {
    const counted = stockProduct({ name: 'Pão', stock: 10 })
    const recipe_items_json = JSON.stringify([{ componentProductId: counted, quantity: 1, unit: 'UN' }])
    return { counted, sold: stockProduct({ name: 'Lanche', recipe_enabled: 1, recipe_items_json }) }
  },
  'a size'() {
    const shirt = stockProduct({ name: 'Camisa', stock: 17 })
    const variant_id = stockVariant({ product_id: shirt, name: 'P', price: 10, stock: 10 })
    stockVariant({ product_id: shirt, name: 'G', price: 10, stock: 7 })
    return { sold: shirt, counted: shirt, line: { variant_id, variant_name: 'P' }, shelf: variant_id }
  },
  'a lot'() {
    const yogurt = stockProduct({ name: 'Iogurte', stock: 10, lot_control: 1 })
    insertRow(shop.db, productBatches, {
      ...{ product_id: yogurt, lot_code: 'A', quantity: 10, available_quantity: 10 },
      ...{ created_at: '', updated_at: '' },
    })
    return { sold: yogurt, counted: yogurt }
  },
}

test.each(Object.entries(kinds))('a counted shelf is right with %s, too', async (_, make) => {
  const { sold, counted, line, shelf } = make()
  await shop.invoke('delivery:table:send-preparation', {
    ...{ tableId: 5, items: [{ productId: sold, quantity: 4, ...line }] },
  })
  const sizes = () => variantsOf(counted)
  const stock = () => (shelf ? sizes().find(({ id }) => id === shelf)!.stock : stockOf(counted))
  if (shelf) updateSize(sizes().find(({ id }) => id === shelf)!, { stock: 6 }, now())
  else await count(counted, 6)
  const sale = await sell({ tableId: 5, items: [], payments: [cash(40)] })
  expect(stock()).toBe(6)
  await cancel(shop, sale.id)
  expect(stock()).toBe(10)
})

test('a meal of which more is ordered later is one sale: all that was cooked is put right', async () => {
  const id = stockProduct({ name: 'Pizza', stock: 10 })
  const cook = (quantity: number, firstTicketId?: number) =>
    shop.invoke('delivery:preparation:send', { items: [{ productId: id, quantity }], firstTicketId })
  const { ticket } = await cook(3)
  await cook(1, ticket.id)
  await count(id, 6)
  await sell({ preparationTicketId: ticket.id, items: [{ id, quantity: 4 }], payments: [cash(40)] })
  expect(stockOf(id)).toBe(6)
})
