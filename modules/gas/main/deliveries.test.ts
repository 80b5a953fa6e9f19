/*
 * Takes deliveries through ordering, leaving, payment, return, editing and cancelling, in a shop
 * opened afresh for each test. The helpers come from the depot fixture, and reader looks into the
 * tables to check what really happened to stock and sales. The sums rest on ten cylinders at 110
 * and gallons at 15. Requests that change an order carry its version, so the tests take it from
 * the latest answer, after leaving from the route's orders.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { SaleResult } from '../../../common/selling/sale'
import { cash, stockProduct, stockVariant } from '../../../main/sale/sale-fixtures'
import { reader } from '../../../main/sales-history/cancel/cancel-fixtures'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { type Depot, home, openDepot, sell } from './delivery-fixtures'
import type { DeliveryOrderDetail, DeliveryRouteDetail } from './records'

let shop: Shop
let gas: number
let water: number
let ana: number
let ask: Depot['ask']
let order: Depot['order']
let atDoor: Depot['atDoor']
let leave: Depot['leave']
let bring: Depot['bring']

beforeEach(async () => {
  ;({ shop, gas, water, ana, ask, order, atDoor, leave, bring } = await openDepot())
})
afterEach(() => shop.close())

test('an order leaves, is paid at the door and is in the books once', async () => {
  const made = await order(
    [
      { productId: gas, quantity: 2 },
      { productId: water, quantity: 1 },
    ],
    {
      deliveryFee: 5,
      changeFor: 300,
    },
  )
  // Two cylinders at 110, a gallon at 15 and the fee of 5 make 240.
  expect(made).toMatchObject({ number: 'G000001', status: 'waiting', total_cents: 24_000, payment_state: 'pending' })
  const route = await leave(made)
  const [out] = route.orders
  // The version is read from the route because leaving may have moved it on from the one in made.
  const money = { id: made.id, version: out!.version, confirmed: true, completeDelivery: true }
  const done = await ask('receive', money)
  // The customer pays with 300 for 240, hence 60 in change.
  expect(done).toMatchObject({ status: 'delivered', payment_state: 'paid', received_cents: 30_000, change_cents: 6000 })
  // The same request again, with its old version, gives the same answer and must not book a second
  // sale; the count below proves it.
  expect(await ask('receive', money)).toEqual(done)
  const { one, value } = reader(shop)
  expect(one('SELECT total, sale_channel, fulfillment_type, customer_name, surcharge_amount FROM sales')).toEqual({
    total: 240,
    sale_channel: 'gas_delivery',
    fulfillment_type: 'delivery',
    customer_name: 'Ana Souza',
    surcharge_amount: 5,
  })
  expect(value('SELECT COUNT(*) FROM sales')).toBe(1)
  // Two of the ten cylinders are gone, taken once although the payment was sent twice.
  expect(value(`SELECT stock FROM products WHERE id = ${gas}`)).toBe(8)
  const told = { channel: 'catalog:updated', payload: expect.objectContaining({ productIds: [gas, water] }) }
  expect(shop.pushes).toContainEqual(told)
  // Its only order is delivered, so the route closes by itself.
  expect(await ask<DeliveryRouteDetail>('route', { id: route.id })).toMatchObject({ status: 'completed' })
})

test('what is promised stays out of other sales, and is free again when the order is called off', async () => {
  const promised = await order([{ productId: gas, quantity: 4 }])
  // Four of ten are promised, so a sale of seven fails and one of six passes.
  await expect(sell(shop, gas, 7, 110)).rejects.toThrow(
    'Estoque de Botijão 13 kg reservado para entregas. Disponível: 6.',
  )
  await sell(shop, gas, 6, 110)
  // Four still stand on the shelf, but all of them are promised, so a new order is refused just as
  // a sale is.
  await expect(order([{ productId: gas, quantity: 1 }])).rejects.toThrow('Estoque disponível insuficiente para Botijão')
  const asked = { id: promised.id, version: promised.version, reason: 'Ninguém em casa' }
  // The two requests differ in their PIN alone: Juliana's does not allow the cancellation, Rita's
  // does.
  await expect(ask('cancel', { ...asked, pin: julianaPin })).rejects.toThrow()
  expect(await ask('cancel', { ...asked, pin: ritaPin })).toMatchObject({ status: 'cancelled' })
  // The four promised cylinders can be sold once the order is cancelled.
  await sell(shop, gas, 4, 110)
})

test('a driver who is back is always booked: neither a counted shelf nor new prices nor a deleted customer refuse it', async () => {
  // Six at 110 make 660 and two more 220, which is what both orders must bring in despite the
  // later price of 200.
  const [one, other] = [await order([{ productId: gas, quantity: 6 }]), await atDoor([{ id: gas, quantity: 2 }], 220)]
  const { orders } = await leave(one, other)
  // Stock, price and customer are changed behind the program's back while both orders are on the
  // road.
  shop.db.exec(`UPDATE products SET stock = 3, price = 200; UPDATE customers SET active = 0, deleted_at = 'x'`)
  // Even with negative stock forbidden for sales, goods that were already handed over have to be
  // booked.
  shop.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('stock_allow_negative_sale', '0')")
  for (const { id, version, total_cents } of orders)
    expect(
      await ask('receive', { id, version, methodCode: 'pix_manual', confirmed: true, completeDelivery: true }),
    ).toMatchObject({ status: 'delivered', total_cents, method_code: 'pix_manual' })
  const { value } = reader(shop)
  // 660 and 220, the totals agreed before the price changed.
  expect(value('SELECT SUM(total) FROM sales')).toBe(880)
  // The count of 3 less the 8 delivered; a negative stock is accepted here.
  expect(value(`SELECT stock FROM products WHERE id = ${gas}`)).toBe(-5)
})

test('a shelf that is counted while goods are on the road is right when the drivers are back', async () => {
  // Three of the ten cylinders will be paid for and one will come back, so the count has to work
  // for both outcomes.
  const [paid, sentBack] = [
    await order([{ productId: gas, quantity: 3 }]),
    await atDoor([{ id: gas, quantity: 1 }], 110),
  ]
  const { orders } = await leave(paid, sentBack)
  const stock = () => reader(shop).value(`SELECT stock FROM products WHERE id = ${gas}`)
  // Ten were there, four are on the road; one of the six was broken.
  shop.login(ritaPin)
  // The second count replaces the first, leaving 5 on the shelf while 4 are on the road.
  for (const counted of [6, 5]) await shop.invoke('products:save', { id: gas, data: { stock: counted } })
  shop.login(julianaPin)
  // All five can be sold, so the goods on the road are not held against the shelf a second time.
  await sell(shop, gas, 5, 110)
  expect(stock()).toBe(0)
  await bring(paid)
  // The three delivered cylinders were already absent when the shelf was counted, so booking them
  // takes nothing more.
  expect(stock()).toBe(0)
  const back = { id: sentBack.id, version: orders.find(({ id }) => id === sentBack.id)!.version, returned: true }
  await ask('cancel', { ...back, reason: 'Ninguém em casa', pin: ritaPin })
  // The cylinder that came back was not in the count either and is therefore added.
  expect(stock()).toBe(1)
})

test('a shelf that is counted while paid goods wait for their driver is right when they have left', async () => {
  const items = [{ id: gas, quantity: 3 }]
  // Each call pays for three cylinders in the till and makes a delivery order, without the goods
  // leaving yet.
  const paid = (requestId: string) =>
    shop.invoke('sales:create', {
      requestId,
      items,
      payments: [cash(330)],
      deliveryCheckout524: { customer: { id: ana, ...home } },
    })
  await paid('leaves')
  const calledOff = (await paid('stays')) as SaleResult
  const stock = () => reader(shop).value(`SELECT stock FROM products WHERE id = ${gas}`)
  // Both sales took their three at once: 10 - 3 - 3 = 4, although ten still stand there.
  expect(stock()).toBe(4)
  // All ten still stand there.
  shop.login(ritaPin)
  // The person counting sees the six sold cylinders too, so the count includes goods that are no
  // longer for sale.
  for (const counted of [9, 10]) await shop.invoke('products:save', { id: gas, data: { stock: counted } })
  await shop.invoke('sales:cancel', { saleId: calledOff.id, reason: 'O cliente desistiu', pin: ritaPin })
  // The three of the cancelled sale were among the ten counted, so giving them back must not make
  // 13.
  expect(stock()).toBe(10)
  await leave(await ask('detail', { id: 1 }))
  // Only now do the other three leave the shelf that was counted.
  expect(stock()).toBe(7)
  await bring({ id: 1 })
  // The delivery itself takes nothing more, as the goods went when the driver left.
  expect(stock()).toBe(7)
})

test('nobody counts the barrel who edits what is sold of it', async () => {
  const barrel = {
    fraction_sale_enabled: 1,
    package_unit: 'L',
    unit: 'L',
    package_quantity: 30,
    sale_package_unit: 'BARRIL',
  }
  const beer = stockProduct({ name: 'Chope', price: 20, stock: 60, ...barrel })
  stockVariant({ product_id: beer, name: 'Copo 300 ml', price: 8, stock: 1 })
  // Thirty litres at 20 each make 600, half of the 60 in stock.
  const out = await atDoor([{ id: beer, quantity: 30, fraction_mode: 'unit' }], 600)
  await leave(out)
  shop.login(ritaPin)
  // This saves a note and no stock, so it must not pass for a count while 30 litres are on the
  // road.
  await shop.invoke('products:save', { id: beer, data: { notes: 'Geladeira 2' } })
  shop.login(julianaPin)
  await bring(out)
  // Had the edit counted as one, the 30 delivered litres would have been left out and 60 would
  // remain.
  expect(reader(shop).value(`SELECT stock FROM products WHERE id = ${beer}`)).toBe(30)
})

test('a dose holds its part of the bottle', async () => {
  const bottle = stockProduct({
    name: 'Gin',
    price: 90,
    stock: 1,
    unit: 'UN',
    package_unit: 'ML',
    package_quantity: 1000,
  })
  const recipe = JSON.stringify([{ componentProductId: bottle, quantity: 50, unit: 'ML' }])
  const dose = stockProduct({ name: 'Dose', price: 12, stock: 20, recipe_enabled: 1, recipe_items_json: recipe })
  await atDoor([{ id: dose, quantity: 2 }], 24)
  // Two doses of 50 ml are 100 of the bottle's 1000, so 0.1 of the bottle is held and not two
  // doses. The fraction is compared loosely because of rounding.
  expect(reader(shop).value('SELECT quantity FROM gas_stock_reservations524')).toBeCloseTo(0.1)
  // With 0.9 of the only bottle left, a whole one can't be sold.
  await expect(sell(shop, bottle, 1, 90)).rejects.toThrow('Disponível: 0.9.')
})

test('a cart that is saved twice is one order; once it was called off its tab makes another', async () => {
  const cart = { requestId: 'tab' }
  const first = await atDoor([{ id: water, quantity: 1 }], 15, cart)
  // The request id is the same, so the second cart changes the first order instead of adding one.
  expect((await atDoor([{ id: water, quantity: 3 }], 45, cart)).id).toBe(first.id)
  const paid = {
    requestId: 'tab',
    items: [{ id: water, quantity: 1 }],
    payments: [cash(15)],
    deliveryCheckout524: { customer: { id: ana, ...home } },
  }
  // While that order is open, paying under its request id would sell the same cart twice.
  await expect(shop.invoke('sales:create', paid)).rejects.toThrow('já é o pedido G000001')
  // A cancelled order no longer holds the request id, so the identical payment passes next.
  await ask('cancel', { id: first.id, version: first.version, reason: 'Desistiu', pin: ritaPin })
  const sale = (await shop.invoke('sales:create', paid)) as SaleResult
  const [order] = (await ask<{ rows: DeliveryOrderDetail[] }>('overview')).rows
  expect(order).toMatchObject({ sale_id: sale.id, payment_state: 'paid', status: 'waiting', payment_timing: 'now' })
  // The paid order is the second one. Its goods left the stock with the sale, and a reservation on
  // top would count them twice.
  expect(reader(shop).value('SELECT COUNT(*) FROM gas_stock_reservations524 WHERE order_id = 2')).toBe(0)

  // Cancelled on the sales screen, the order shows it at once.
  await shop.invoke('sales:cancel', { saleId: sale.id, reason: 'O cliente devolveu tudo', pin: ritaPin })
  // Nobody cancelled the order itself; its status and reason follow from the sale.
  expect(await ask('detail', { id: order!.id })).toMatchObject({
    status: 'cancelled',
    cancel_reason: 'Venda vinculada cancelada ou estornada no PDV',
  })
})

test('an edited order keeps the prices that were agreed on, also those of two lines of one product', async () => {
  const container = stockProduct({ name: 'Vasilhame', price: 25, stock: 50 })
  const full = stockProduct({ name: 'Água', price: 10, stock: 9, returnable_enabled: 1, return_product_id: container })
  // One filling at 10 with its container at 25 makes 35.
  const made = await atDoor([{ id: full, quantity: 1 }], 35)
  // From here on a new gallon costs 30, whereas the agreed lines must stay at 10 and 25.
  shop.db.exec(`UPDATE products SET price = price * 2`)
  const [line] = made.items
  // The first item sends the id of its stored line and so keeps the agreed price; the second has
  // none and is priced anew.
  const edited = await ask('save', {
    id: made.id,
    version: made.version,
    requestId: 'edit',
    customer: { id: ana, ...home },
    methodCode: 'cash',
    items: [
      { id: line!.id, productId: full, quantity: 2 },
      { productId: water, quantity: 1 },
    ],
  })
  // Two of ten with their containers of 25, and one more at today's 30.
  expect(edited).toMatchObject({ total_cents: 10_000, version: made.version + 1 })
  // The container was not sent as an item, yet its quantity follows the filling from 1 to 2.
  expect(edited.items.map(({ name, quantity, price_cents }) => [name, quantity, price_cents])).toEqual([
    ['Água', 2, 1000],
    ['Vasilhame', 2, 2500],
    ['Galão 20 l', 1, 3000],
  ])
})

/** An order of cylinders at 110 as its form sends it, with other quantities. */
const edit = (made: DeliveryOrderDetail, items: Fields[]) =>
  ask('save', {
    ...{ id: made.id, version: made.version, requestId: 'edit', methodCode: made.method_code },
    ...{ customer: { id: ana, ...home }, items },
  })

test('a container that is added is charged to whom it was agreed with, and the others owe theirs', async () => {
  const container = stockProduct({ name: 'Vasilhame', price: 25, stock: 50 })
  const inContainer = { returnable_enabled: 1, return_product_id: container, unit: 'UN', stock: 9 }
  const full = stockProduct({ name: 'Água', price: 10, ...inContainer })
  const juice = stockProduct({ name: 'Suco', price: 12, ...inContainer })
  const [found] = await ask<{ container: object }[]>('products', { search: 'suco' })
  // The product list already names the container and its price, so the form can ask before
  // charging it.
  expect(found!.container).toEqual({ name: 'Vasilhame', price: 25, perPiece: 1 })

  const made = await atDoor([{ id: water, quantity: 1 }], 15)
  const first = { id: made.items[0]!.id, productId: water, quantity: 1 }
  // Without withContainer only the filling is charged: 15 + 10 = 25.
  const unasked = await edit(made, [first, { productId: full, quantity: 1 }])
  expect(unasked.total_cents).toBe(2500)
  const [gallon, lent] = unasked.items.map(({ id, product_id, quantity }) => ({ id, productId: product_id, quantity }))
  // Two juices at 12 and two containers at 25 add 74 to the 25 so far. The earlier line stays
  // without a charged container.
  const paid = await edit(unasked, [gallon!, lent!, { productId: juice, quantity: 2, withContainer: true }])
  expect(paid.total_cents).toBe(2500 + 2400 + 5000)
  await leave(paid)
  await bring(paid)
  // Delivery records both containers: the one not charged is owed, the other is paid.
  expect(
    reader(shop).all('SELECT source_product_name AS of, deposit_mode AS mode FROM customer_returnables ORDER BY id'),
  ).toEqual([
    { of: 'Água', mode: 'unpaid' },
    { of: 'Suco', mode: 'paid' },
  ])
})

// Each row gives the method's percentage, the amount a PIN allowed, the first quantity and the
// edits with their totals. In the second row 40 off 440 shrinks to 10 off 110, and back at four
// pieces it stays 10, hence 430. In the third, two pieces make 220 - 10 = 210, and 10 percent less
// is 189.
test.each<[string, Fields, number, number, [pieces: number, total: number][]]>([
  [
    'a percentage of the way of paying follows the goods',
    { discount_percent: 10 },
    0,
    1,
    [
      [4, 396],
      [1, 99],
    ],
  ],
  [
    'what a PIN allowed becomes less with them, never more',
    {},
    40,
    4,
    [
      [1, 100],
      [4, 430],
    ],
  ],
  ['both together', { discount_percent: 10 }, 10, 1, [[2, 189]]],
])('%s', async (_, method, allowed, pieces, changes) => {
  shop.db.exec(`UPDATE payment_methods SET discount_percent = ${method.discount_percent ?? 0} WHERE code = 'cash'`)
  // A manual discount needs the token of an authorization; rows without one send an empty token.
  const { token } = allowed
    ? await shop.invoke('sales:authorize-discount', { pin: ritaPin, amount: allowed })
    : { token: '' }
  // The allowed amount comes off first and the percentage is taken from the rest: for one piece
  // with 10 allowed, 10 percent of 100 makes a discount of 20 in all.
  const rest = pieces * 110 - allowed
  const discount = allowed + (rest * Number(method.discount_percent ?? 0)) / 100
  let made = await atDoor([{ id: gas, quantity: pieces }], pieces * 110 - discount, {
    checkout: { discount, manualDiscount: allowed, discountAuthorizationToken: token },
  })
  // Each edit starts from the result of the one before, so the version moves along and a discount
  // once reduced stays so.
  for (const [quantity, total] of changes) {
    made = await edit(made, [{ id: made.items[0]!.id, productId: gas, quantity }])
    expect(made.total_cents).toBe(total * 100)
  }
})

// The requests are functions because order, atDoor and water get their values in beforeEach, after
// this table has been built.
test.each<[string, () => Promise<unknown>, string]>([
  ['half a gallon', () => order([{ productId: water, quantity: 0.5 }]), 'Informe uma quantidade inteira válida.'],
  ['less than nothing', () => order([{ productId: water, quantity: '-2' }]), 'Informe uma quantidade inteira válida.'],
  ['a billion', () => atDoor([{ id: water, quantity: 1e9 }], 1), 'Confira os produtos e as quantidades do pedido.'],
  [
    'a fee of a billion',
    () => order([{ productId: water, quantity: 1 }], { deliveryFee: 1e9 }),
    'Informe um valor válido.',
  ],
  [
    '31 February',
    () => order([{ productId: water, quantity: 1 }], { scheduledAt: '2026-02-31T10:00' }),
    'Confira a data',
  ],
  ['nobody', () => order([{ productId: water, quantity: 1 }], { customerId: 99 }), 'Selecione um cliente ativo.'],
])('%s is refused and stores nothing', async (_, request, message) => {
  await expect(request()).rejects.toThrow(message)
  // The refusal must come before anything is written, or undo it.
  expect(reader(shop).value('SELECT COUNT(*) FROM gas_orders522')).toBe(0)
})

test('a former Host finishes its own orders, and makes no new ones', async () => {
  const made = await order([{ productId: gas, quantity: 1 }])
  // The device loses its role while an order is open, which is what separates the two outcomes
  // below.
  shop.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal')")
  await expect(order([{ productId: gas, quantity: 1 }])).rejects.toThrow(
    'As entregas são administradas no computador Host',
  )
  const { orders } = await leave(made)
  // The order made earlier can still leave, be paid and be delivered.
  expect(
    await ask('receive', { id: made.id, version: orders[0]!.version, confirmed: true, completeDelivery: true }),
  ).toMatchObject({ status: 'delivered' })
})

test('a size of its own is promised by itself', async () => {
  const shirt = stockProduct({ name: 'Regulador', price: 30, stock: 5 })
  const short = stockVariant({ product_id: shirt, name: 'Curto', price: 0, stock: 2 })
  stockVariant({ product_id: shirt, name: 'Longo', price: 40, stock: 3 })
  await order([{ productId: shirt, variantId: short, quantity: 2 }])
  // Five are in stock under the product, but the size Curto had two and both are promised, so the
  // other size can't help out.
  await expect(order([{ productId: shirt, variantId: short, quantity: 1 }])).rejects.toThrow('apresentação selecionada')
  const rows = await ask<{ variant_name: string; available: number }[]>('products', { search: 'regul' })
  // The list counts the same way: 2 - 2 for Curto, and an untouched 3 for Longo.
  expect(rows.map(({ variant_name, available }) => [variant_name, available])).toEqual([
    ['Curto', 0],
    ['Longo', 3],
  ])
})

test('a list that is worked on begins with what waits, and lacks nothing on its next page', async () => {
  const one = (more?: Fields) => order([{ productId: water, quantity: 1 }], more)
  // The test places 26 orders of one gallon, more than the fixture's stock would have to bear.
  shop.db.exec(`UPDATE products SET stock = 99 WHERE id = ${water}`)
  const planned = await one({ scheduledAt: '2099-01-01T10:00' })
  const [gone, off] = [await one(), await one()]
  await leave(gone)
  await ask('cancel', { id: off.id, version: off.version, reason: 'Pedido repetido', pin: ritaPin })
  const waiting: number[] = []
  for (let count = 0; count < 23; count++) waiting.push((await one()).id)
  const idsOf = async (asked: Fields) =>
    (await ask<{ rows: { id: number }[] }>('overview', asked)).rows.map(({ id }) => id)
  // A page holds 24 orders: the 23 waiting ones, oldest first, then the one planned for 2099,
  // though it was made before them.
  expect(await idsOf({ inTurn: true })).toEqual([...waiting, planned.id])
  // What is on the road comes next and the cancelled order last, with none lost between the pages.
  expect(await idsOf({ inTurn: true, page: 2 })).toEqual([gone.id, off.id])
  expect(await idsOf({ inTurn: true, status: 'cancelled' })).toEqual([off.id])
  // Without inTurn the newest come first, so the second page holds the two oldest of the 26.
  expect(await idsOf({ page: 2 })).toEqual([gone.id, planned.id])
})
