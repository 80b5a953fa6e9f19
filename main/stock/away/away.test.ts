/*
 * Follows goods that leave the shelf before they are paid for, and checks that a count made in
 * between stays right. Tables of cases supply the ways goods leave, the kinds of goods, and the
 * places where a line can grow; the tests run through them with the same numbers. Mostly a shelf
 * of 10 gives away 4 and is counted as 6. Paying must then leave 6, and cancelling or calling off
 * must lead back to 10.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { updateSize } from '../../catalog/price-and-stock/sizes'
import { variantsOf } from '../../catalog/product-rows'
import { customers } from '../../database/schema/customers'
import { productBatches } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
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
/**
 * Saves the product with a typed stock, which is how a count reaches the program in most of these
 * tests.
 */
const count = (id: number, stock: number) => shop.invoke('products:save', { id, data: { stock } })
const sell = async (payload: Fields) =>
  (await shop.invoke('sales:create', { printAfterSale: false, ...payload } as unknown as SalePayload)) as SaleResult

/**
 * What a test can do with goods that have already left: have them paid, bring some back, or call
 * the whole thing off.
 */
type Bill = {
  charge(): Promise<SaleResult>
  /** Two of the four come back, or were never taken. */
  halve?(): Promise<unknown>
  callOff(): Promise<unknown>
}

/** Four of a product that costs 10 leave before anybody pays for them. */
const roads: Record<string, (id: number) => Promise<Bill>> = {
  // Naming the table item replaces its quantity: saving 2 over 4 brings two back instead of
  // ordering two more.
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
    // The line names the repair's own item, which ties these four to the ones already mounted, so
    // that the sale doesn't take them from the shelf again.
    const items = [{ id, quantity: 4, price: 10, technical_order_item_id: order.items[0]!.id }]
    return {
      charge: () => sell({ technicalOrderId: order.id, items, payments: [cash(40)] }),
      halve: () => save(2, { id: order.id }),
      callOff: () => shop.invoke('technical:orders:cancel' as never, { id: order.id } as never),
    }
  },
  async 'online order'(id) {
    // The order is in cents and the sale is not: 4000 here is the 40 paid below. This road has no
    // way to halve.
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

// Ten less four leaves 6. The first count of 7 is replaced by 6, so only the latest may matter.
// Payment must not take the four again, and the sale's own answer must report 6 too. Cancelling
// the sale then brings the four back: 6 + 4 = 10.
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

// After the count of 6, halving returns two and makes 8, and calling off returns the other two and
// makes 10. Listing the tables after each step must not return anything a second time.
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

test('who fetches a repaired phone can take all that a counted shelf holds', async () => {
  const id = stockProduct({ name: 'Bateria', stock: 10 })
  const form = { customerName: 'Ana', brand: 'Lume', reportedDefect: 'Não liga', status: 'ready' }
  const items = [{ productId: id, description: 'Bateria', quantity: 4, unitPrice: 10 }]
  const { order } = (await shop.invoke('technical:orders:save', { ...form, items })) as unknown as {
    order: { id: number; items: { id: number }[] }
  }
  await count(id, 3)
  // Only with this setting at 0 is a sale refused for lack of stock; before it, the shelf was
  // counted down to 3.
  setSetting('stock_allow_negative_sale', '0')
  const mounted = { id, quantity: 4, price: 10, technical_order_item_id: order.items[0]!.id }
  const take = (quantity: number) =>
    sell({
      technicalOrderId: order.id,
      ...{ items: [mounted, { id, quantity }], payments: [cash(40 + 10 * quantity)] },
    })
  // The four mounted batteries are off the shelf already and don't use up the 3 counted. Four more
  // are one too many, while three more empty the shelf.
  await expect(take(4)).rejects.toThrow('sem estoque suficiente')
  await take(3)
  expect(stockOf(id)).toBe(0)
})

test('who was brought an order and did not pay for days is not waited for', async () => {
  const id = stockProduct({ name: 'Cola', stock: 10 })
  const items = [{ product_local_id: id, quantity: 4 }]
  const brought = (remote_id: number, day: string) => ({ remote_id, status: 'delivered', created_at: day, items })
  // Both orders hold four and were created ten days apart. Just one entry may remain, so the older
  // order must not add its four.
  cacheOnlineOrders([brought(1, '2026-07-30T12:00:00.000Z'), brought(2, '2026-07-20T12:00:00.000Z')])
  expect(await shop.invoke('stock:away', { productId: id })).toMatchObject([{ quantity: 4 }])
})

/**
 * `sold` goes into the order and `counted` is the product whose stock is checked; they differ for
 * a combo made of parts. `shelf` is the id of a size, when the size's stock is the one to look at.
 */
type Goods = { sold: number; counted: number; line?: Fields; shelf?: number }

/** Each way to take four from a shelf of ten. */
const kinds: Record<string, () => Goods> = {
  'parts of a combo'() {
    // Each combo takes one of these, so four combos take four from the ten.
    const counted = stockProduct({ name: 'Pão', stock: 10 })
    const recipe_items_json = JSON.stringify([{ componentProductId: counted, quantity: 1, unit: 'UN' }])
    return { counted, sold: stockProduct({ name: 'Lanche', recipe_enabled: 1, recipe_items_json }) }
  },
  'a combo that is kept ready-made'() {
    // The part has 50 in stock, so it can't be what runs short; the combo's own 10 is the shelf
    // under test.
    const recipe_items_json = JSON.stringify([
      { componentProductId: stockProduct({ stock: 50 }), quantity: 1, unit: 'UN' },
    ])
    const ready = { recipe_enabled: 1, recipe_stock_mode: 'manual', recipe_items_json }
    const id = stockProduct({ name: 'Marmita', stock: 10, ...ready })
    return { sold: id, counted: id }
  },
  'a size'() {
    // The product's stock is the sum of its sizes: 10 + 7 = 17.
    const shirt = stockProduct({ name: 'Camisa', stock: 17 })
    const variant_id = stockVariant({ product_id: shirt, name: 'P', price: 10, stock: 10 })
    stockVariant({ product_id: shirt, name: 'G', price: 10, stock: 7 })
    return { sold: shirt, counted: shirt, line: { variant_id, variant_name: 'P' }, shelf: variant_id }
  },
  'a lot'() {
    const yogurt = stockProduct({ name: 'Iogurte', stock: 10, lot_control: 1 })
    // The lot holds the same 10 as the product, so that lot and product agree at the start.
    insertRow(shop.db, productBatches, {
      ...{ product_id: yogurt, lot_code: 'A', quantity: 10, available_quantity: 10 },
      ...{ created_at: '', updated_at: '' },
    })
    return { sold: yogurt, counted: yogurt }
  },
}

function shelfOf({ counted, shelf }: Goods) {
  // Read anew at each call, because the stock changes between the steps of a test.
  const size = () => variantsOf(counted).find(({ id }) => id === shelf)!
  return {
    stock: () => (shelf ? size().stock : stockOf(counted)),
    // A size is counted by updating its own row, everything else through the product form.
    count: async (stock: number) => void (shelf ? updateSize(size(), { stock }, now()) : await count(counted, stock)),
  }
}

test.each(Object.entries(kinds))('a counted shelf is right with %s, too', async (_, make) => {
  const goods = make()
  const shelf = shelfOf(goods)
  // Four leave for the table, 6 are counted, and the sale must keep 6. Cancelling it makes 10
  // again, whether a product, a part or a size is looked at.
  await shop.invoke('delivery:table:send-preparation', {
    ...{ tableId: 5, items: [{ productId: goods.sold, quantity: 4, ...goods.line }] },
  })
  await shelf.count(6)
  const sale = await sell({ tableId: 5, items: [], payments: [cash(40)] })
  expect(shelf.stock()).toBe(6)
  await cancel(shop, sale.id)
  expect(shelf.stock()).toBe(10)
})

// Four beers and four containers at 5 each make the 40 paid. The containers on the table are gone
// from the ten already, so the counted 6 must survive the sale.
test('containers that guests pay for are counted without those on their table', async () => {
  const bottle = stockProduct({ name: 'Vasilhame', price: 5, stock: 10 })
  const beer = stockProduct({ name: 'Cerveja', price: 5, returnable_enabled: 1, return_product_id: bottle })
  await shop.invoke('delivery:table:send-preparation', {
    tableId: 5,
    items: [
      { productId: beer, quantity: 4, line_key: 'beer' },
      { productId: bottle, quantity: 4, returnable_charge: 1, returnable_source_line_key: 'beer' },
    ],
  })
  await count(bottle, 6)
  const ana = insertRow(shop.db, customers, { name: 'Ana', active: 1, created_at: '', updated_at: '' })
  const sale = await sell({ tableId: 5, items: [], customerId: ana, payments: [cash(40)] })
  expect([sale.total, stockOf(bottle)]).toEqual([40, 6])
})

type Dish = Fields & { quantity: number }

/** Where more of a dish can be typed into its own line. */
const ownLines: Record<string, (dish: Dish) => Promise<(quantity: number) => Promise<unknown>>> = {
  async 'at a table'(dish) {
    const save = (more: Fields) =>
      shop.invoke('delivery:table:send-preparation', { tableId: 5, items: [{ ...dish, ...more }] })
    await save({})
    return async quantity => {
      await save({ tableItemId: 1, quantity })
      return sell({ tableId: 5, items: [], payments: [cash(10 * quantity)] })
    }
  },
  async 'of a meal that is cooked first'(dish) {
    const { ticket } = await shop.invoke('delivery:preparation:send', { items: [dish] })
    return quantity =>
      sell({ preparationTicketId: ticket.id, items: [{ ...dish, quantity }], payments: [cash(10 * quantity)] })
  },
}

// Crosses both places with the four kinds of goods, which makes eight cases.
test.each(Object.keys(ownLines).flatMap(place => Object.keys(kinds).map(kind => [place, kind] as const)))(
  '%s, %s: of four there can be one more where one was counted, and not two',
  async (place, kind) => {
    const goods = kinds[kind]!()
    const shelf = shelfOf(goods)
    // The dish carries the product under both names, since sale lines read `id` and orders read
    // `productId`.
    const charge = await ownLines[place]!({ id: goods.sold, productId: goods.sold, quantity: 4, ...goods.line })
    await shelf.count(1)
    setSetting('stock_allow_negative_sale', '0')
    // Four are out and one is counted, so 5 is the most the line can reach. The refused 6 must
    // leave nothing behind, or the 5 that follows would fail or the shelf would not end at 0.
    await expect(charge(6)).rejects.toThrow('sem estoque suficiente')
    await charge(5)
    expect(shelf.stock()).toBe(0)
  },
)

test('a meal of which more is ordered later is one sale: all that was cooked is put right', async () => {
  const id = stockProduct({ name: 'Pizza', stock: 10 })
  const cook = (quantity: number, firstTicketId?: number) =>
    shop.invoke('delivery:preparation:send', { items: [{ productId: id, quantity }], firstTicketId })
  const { ticket } = await cook(3)
  // The second ticket names the first, and the sale below names only the first as well. It must
  // still cover 3 + 1 = 4, so that the shelf stays at the counted 6.
  await cook(1, ticket.id)
  await count(id, 6)
  await sell({ preparationTicketId: ticket.id, items: [{ id, quantity: 4 }], payments: [cash(40)] })
  expect(stockOf(id)).toBe(6)
})
