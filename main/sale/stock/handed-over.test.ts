/*
 * Checks that goods the customer already has can be charged whatever became of the stock, while
 * goods still on the shelf are refused. Each way of getting goods is a function that prepares the
 * situation and returns the charge, so that a test can let something happen between the two. The
 * tables of ways and events are multiplied into cases, and single tests at the end cover deposits
 * and amounts that are only partly handed over. `openBar` has to run first, as it sets the `shop`
 * and `beer` that all helpers use.
 */
import { afterEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { ritaPin, type Shop } from '../../../tests/shop'
import { deliveryItems, deliveryOrders } from '../../database/schema/deliveries'
import { insertRow } from '../../database/write-row'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { cacheOnlineOrders } from '../../online-orders/inbox'
import { cash, openTill, putIntoKit, stockProduct } from '../sale-fixtures'

let shop: Shop
/**
 * The id of the product under test, new with each `openBar`. The tables below therefore hold
 * functions that read it late, not values built while the file loads.
 */
let beer = 0
afterEach(() => shop.close())

/**
 * Beer, combo and kit all cost this, so two of whichever product are paid with 20.
 */
const price = 10
/**
 * The casts let one helper reach any channel and read its answer as loose fields, at the price of
 * the compiler's check on the payload.
 */
const ask = (channel: string, payload: Fields) =>
  shop.invoke(channel as 'sales:create', payload as never) as Promise<unknown> as Promise<Fields>
/**
 * `more` is spread last and can replace the cart, as the table sale does with an empty `items`;
 * the payment still follows `quantity`.
 */
const sell = (quantity: number, more: Fields = {}) =>
  ask('sales:create', { items: [{ id: beer, quantity }], payments: [cash(price * quantity)], ...more })

/**
 * One beer goes into each combo, so two of them take two beers, the same as selling beer directly.
 */
const combo = () =>
  stockProduct({
    ...{ name: 'Balde', price, recipe_enabled: 1 },
    recipe_items_json: JSON.stringify([{ componentProductId: beer, quantity: 1, unit: 'UN' }]),
  })

function kit() {
  // The kit's own stock is 0; what it can draw on is the beer put into it.
  const id = stockProduct({ name: 'Kit', price, stock: 0 })
  putIntoKit(id, beer)
  return id
}

async function atTable(product: number) {
  shop.db.exec(
    "INSERT OR IGNORE INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (7, '7', 'Mesa 7', '', '')",
  )
  await ask('delivery:table:send-preparation', { tableId: 7, items: [{ productId: product, quantity: 2 }] })
  // The sale names the table and sends no items, so what is charged has to come from what the
  // table holds.
  return () => sell(2, { tableId: 7, items: [] })
}

async function online(status: string, product = beer) {
  const item = { product_local_id: product, name: 'Cerveja', quantity: 2, price, total: 2 * price }
  // The total is in cents and the item price in reais: 2 × 10 reais make 2000.
  const order = { id: 5, order_source: 'site', status, total_cents: 2000, items: [item] }
  cacheOnlineOrders([order])
  const items = [{ id: product, quantity: 2, online_order_item_id: 1, price, manual_price_override: true }]
  return () => sell(2, { onlineOrderId: '5', items })
}

async function repair(status: string) {
  const part = { productId: beer, description: 'Bateria', quantity: 2, unitPrice: price }
  const phone = { customerName: 'Ana', customerPhone: '(11) 98765-4321', brand: 'Lume', reportedDefect: 'Não liga' }
  const { order } = await ask('technical:orders:save', { ...phone, status, items: [part] })
  // The line's id is only known from the answer, and the sale needs it to refer to the repair's
  // item.
  const { id, items } = order as { id: number; items: Fields[] }
  const lines = [{ id: beer, quantity: 2, technical_order_item_id: items[0]!.id, price, manual_price_override: true }]
  return () => sell(2, { technicalOrderId: id, items: lines })
}

/** One is cooked first, another one ordered later. */
async function cookedFirst(more: Fields = {}) {
  // This inner `more` belongs to the ticket and hides the outer one, which goes to the sale alone.
  const send = (more: Fields = {}) =>
    ask('delivery:preparation:send', { items: [{ productId: beer, quantity: 1 }], ...more })
  const { id } = (await send()).ticket as { id: number }
  await send({ firstTicketId: id })
  return () => sell(2, { preparationTicketId: id, ...more })
}

/** Three were sold; two would have been right. */
async function corrected() {
  // Selling three leaves 2 of the 5, and correcting to two brings the shelf to 3, the same 5 - 2
  // as in the other ways.
  const { id } = await sell(3)
  const items = [{ productId: beer, quantity: 2, unitPrice: price }]
  return () => ask('sales:update-items', { saleId: id, items, pin: ritaPin, reason: 'Eram duas' })
}

/** How the customer comes to have two of the goods; the answer is how they are charged. */
const handedOver: Record<string, () => Promise<() => Promise<unknown>>> = {
  'served at a table': () => atTable(beer),
  'served in a combo': () => atTable(combo()),
  'served in a kit': () => atTable(kit()),
  'mounted in a repaired device': () => repair('ready'),
  'packed for an online order': () => online('ready'),
  'cooked before it is paid': () => cookedFirst(),
  'sold, and corrected': corrected,
}
/**
 * The same kinds of sale at a stage where nothing has left yet: the repair is at `checkin` rather
 * than `ready`, the online order `confirmed` rather than `ready`.
 */
const stillHere: typeof handedOver = {
  'in a cart': async () => () => sell(2),
  'for a repair that has only begun': () => repair('checkin'),
  'of an online order that nobody has packed': () => online('confirmed'),
}

const sellsBelowZero = (allowed: boolean) => setSetting('stock_allow_negative_sale', allowed ? '1' : '0')

/** Deliveries that nobody has paid yet hold what is left. */
function promiseToDeliveries(quantity: number): void {
  const stamp = new Date().toISOString()
  const money = { subtotal_cents: 0, total_cents: 0, method_code: 'cash', method_name: 'Dinheiro' }
  const times = { created_at: stamp, updated_at: stamp, payment_timing: 'delivery' }
  // The order goes in first because its line needs the id. The amounts are 0, as only the reserved
  // quantity matters here.
  const order = insertRow(state.db, deliveryOrders, { request_id: 'r', customer_json: '{}', ...money, ...times })
  const line = { order_id: order, product_id: beer, name: 'Cerveja', unit: 'UN', price_cents: 0, total_cents: 0 }
  insertRow(state.db, deliveryItems, { ...line, quantity })
}

/** What happens between handing over and charging; the answer is how many left the shelf by it. */
const meanwhile: Record<string, () => Promise<number>> = {
  'the rest was sold, and nothing may go below zero': async () => {
    // Sold before the setting changes: in the corrected sale just 2 are left by now, and these 5
    // take the shelf to -3.
    await sell(5)
    sellsBelowZero(false)
    return 5
  },
  'deliveries hold the rest': async () => {
    // A promise reserves without moving stock, hence 0. It holds back goods on the shelf even
    // while sales below zero are allowed.
    promiseToDeliveries(5)
    return 0
  },
  'deliveries hold the rest, and nothing may go below zero': async () => {
    promiseToDeliveries(5)
    sellsBelowZero(false)
    return 0
  },
}
/**
 * Kept out of `meanwhile` so that it is combined with handed-over goods only.
 */
const switchedOff = async () => {
  shop.db.exec(`UPDATE products SET active = 0 WHERE id = ${beer}`)
  sellsBelowZero(false)
  return 0
}

/**
 * `pluck` makes the query answer with the bare number instead of a row.
 */
const stock = () => shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(beer)

async function openBar() {
  shop = await openTill({ login: ritaPin })
  beer = stockProduct({ name: 'Cerveja', price, stock: 5 })
}

/**
 * Seven ways times four events give 28 cases. They carry the name of the way, and the test looks
 * up its function after the bar is open.
 */
const cases = Object.keys(handedOver).flatMap(road =>
  Object.entries({ ...meanwhile, 'it was switched off': switchedOff }).map(
    ([what, happens]) => [road, what, happens] as const,
  ),
)

// The two goods count in full: the shelf ends at -2 after the other five were sold, and at 3 when
// the event took nothing. `_` is there just to fill the title.
test.each(cases)('%s: charged although %s, and its stock goes down', async (road, _, happens) => {
  await openBar()
  const charge = await handedOver[road]!()
  const sold = await happens()
  await charge()
  expect(stock()).toBe(5 - sold - 2)
})

test.each(
  Object.keys(stillHere).flatMap(road =>
    Object.entries(meanwhile).map(([what, happens]) => [road, what, happens] as const),
  ),
)('%s: refused because %s', async (road, _, happens) => {
  await openBar()
  const charge = await stillHere[road]!()
  const sold = await happens()
  // Either reason will do, missing stock or a reservation. The stock afterwards shows that the
  // refused sale took nothing.
  await expect(charge()).rejects.toThrow(/sem estoque suficiente|reservado para entregas/)
  expect(stock()).toBe(5 - sold)
})

test('what goods came in has left with them', async () => {
  await openBar()
  const box = stockProduct({ name: 'Casco', stock: 0 })
  shop.db.exec(`UPDATE products SET returnable_enabled = 1, return_product_id = ${box} WHERE id = ${beer}`)
  const charge = await cookedFirst({ returnableDepositMode: 'unpaid', saveCustomer: true, customerName: 'Ana' })
  sellsBelowZero(false)
  await charge()
  // Two beers leave 3 of 5, and their two bottles bring the empty stock of `Casco` to -2 although
  // nothing may go below zero by then.
  expect(shop.db.prepare('SELECT stock FROM products ORDER BY id').pluck().all()).toEqual([3, -2])
})

// Follows one table through several saves; `tableItemId` 1 is the line that `atTable` made.
test('guests go on ordering after a dish has run out, but not that dish', async () => {
  await openBar()
  await atTable(beer)
  await sell(5)
  sellsBelowZero(false)
  const coffee = stockProduct({ name: 'Café', price })
  const save = (quantity: number) => {
    const served = { productId: beer, tableItemId: 1, quantity, price }
    return ask('delivery:table:send-preparation', { tableId: 7, items: [served, { productId: coffee }] })
  }
  // Two of the three are on the table already, and there is nothing left for the third.
  await expect(save(3)).rejects.toThrow('Cerveja está sem estoque suficiente. Solicitado: 3; disponível: 0.')
  // Keeping the two or going down to one asks for nothing new, so the coffee can be ordered. One
  // beer stays on the table.
  for (const quantity of [2, 1]) expect((await save(quantity)).ok).toBe(true)
  // Two new ones are on the shelf, and the one on the table is not among them.
  await ask('products:save', { id: beer, data: { stock: 2 } })
  // The one on the table and the two on the shelf make 3, so four are refused and three pass.
  await expect(save(4)).rejects.toThrow('Solicitado: 4; disponível: 3.')
  expect((await save(3)).ok).toBe(true)
})

test('of a cooked dish there can be one more where deliveries leave one', async () => {
  await openBar()
  const { ticket } = await ask('delivery:preparation:send', { items: [{ productId: beer, quantity: 2 }] })
  await ask('products:save', { id: beer, data: { stock: 3 } })
  promiseToDeliveries(2)
  const charge = (quantity: number) => sell(quantity, { preparationTicketId: (ticket as Fields).id })
  // Deliveries hold 2 of the 3 on the shelf, which leaves 1. Four would need two besides the
  // cooked ones; three need just that one.
  await expect(charge(4)).rejects.toThrow('reservado para entregas. Disponível: 1.')
  await charge(3)
  // The cooked two are not taken from the newly set stock, so charging three lowers it by one,
  // from 3 to 2.
  expect(stock()).toBe(2)
})
