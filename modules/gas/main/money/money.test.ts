/*
 * Checks that the money of a delivery follows what was agreed, from cart or order through dispatch
 * and payment to correction or cancellation. Each test gets a depot of its own, acts through the
 * shop's requests and then compares orders, sales, stock and drawer. Several tests change rows by
 * SQL midway, to show which values were fixed earlier and which are read again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { itemsSubtotal } from '../../../../common/pricing/totals'
import type { SaleAgreement } from '../../../../common/selling/agreement'
import type { SalePayload, SaleResult } from '../../../../common/selling/sale'
import { putIntoKit, stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { cancel, reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { drawer } from '../../../../main/sales-history/corrections/correction-fixtures'
import { ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot } from '../delivery-fixtures'

let depot: Depot
beforeEach(async () => {
  depot = await openDepot()
})
afterEach(() => depot.shop.close())

/**
 * Rows come as arrays of name, stock and amount in use, with 0 for variants in the last place. The
 * first test compares them whole before the sale and after its cancellation.
 */
const stocks = () =>
  depot.shop.db
    .prepare('SELECT name, stock, stock_in_use FROM products UNION ALL SELECT name, stock, 0 FROM product_variants')
    .raw()
    .all()

/** One line of every kind that a till can put into an order. */
function everyKind() {
  const cheese = stockProduct({ name: 'Queijo', product_type: 'weight', unit: 'KG', price: 39.9 })
  const box = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 2.5, sale_package_price: 27 }
  const juice = stockProduct({ name: 'Suco', unit: 'UN', ...box })
  const hose = stockProduct({ name: 'Mangueira', price: 0, stock: 7 })
  const long = stockVariant({ product_id: hose, name: 'Longa', price: 59.9, stock: 7 })
  // Sold by the unit but measured by the litre, so the drink's recipe can draw millilitres from it
  // while the basket takes whole units.
  const gin = stockProduct({ name: 'Gim', unit: 'UN', package_unit: 'L', stock: 5, stock_in_use: 700 })
  const recipe = JSON.stringify([{ componentProductId: gin, quantity: 250, unit: 'ML' }])
  const drink = stockProduct({
    name: 'Drinque',
    price: 18,
    recipe_enabled: 1,
    recipe_stock_mode: 'manual',
    recipe_items_json: recipe,
  })
  const basket = stockProduct({ name: 'Cesta', price: 80 })
  putIntoKit(basket, gin, 2)
  return [
    { id: cheese, quantity: 0.333, price: 39.9 },
    { id: juice, quantity: 2, price: 27, fraction_mode: 'package' },
    { id: juice, quantity: 3, price: 2.5, fraction_mode: 'unit' },
    { id: hose, quantity: 1, price: 59.9, variant_id: long },
    { id: drink, quantity: 3, price: 18 },
    { id: basket, quantity: 1, price: 80 },
  ]
}

test('whatever a till sells is brought as it was agreed: prices, discount and stock', async () => {
  const { shop, atDoor, leave, bring, ask, ana } = depot
  const items = everyKind()
  const before = stocks()
  const discount = 13
  const total = itemsSubtotal(items) + 7 - discount
  // Makes cash grant the same 13 that the cart below states as its discount.
  shop.db.exec("UPDATE payment_methods SET discount_fixed = 13 WHERE code = 'cash'")
  const made = await atDoor(items, total, {
    checkout: { surchargeMode: 'fixed', surchargeValue: 7, discount },
  })
  expect(made.items.map(({ name, variant_name }) => [name, variant_name])).toEqual([
    ['Queijo', ''],
    ['Suco', 'CX com 12'],
    ['Suco', ''],
    ['Mangueira', 'Longa'],
    ['Drinque', ''],
    ['Cesta', ''],
  ])
  // Saved again from its form, nothing of it changes.
  const form = { id: made.id, version: made.version, requestId: 'form', customer: { id: ana, ...home } }
  // No prices are sent back, so those of the edited order can't come from this form.
  const lines = made.items.map(({ id, product_id, variant_id, quantity }) => ({
    ...{ id, productId: product_id, variantId: variant_id, quantity },
  }))
  const edited = await ask('save', { ...form, methodCode: 'cash', items: lines })
  // Line ids are left out, so only the content of the lines is compared.
  const withoutIds = (order: typeof made) => order.items.map(({ id, ...item }) => item)
  expect([edited.total_cents, withoutIds(edited)]).toEqual([made.total_cents, withoutIds(made)])

  await leave(edited)
  // From here the catalog no longer matches the order, so a sale priced from it would miss the
  // expected total.
  shop.db.exec(`UPDATE products SET price = 1, sale_unit_price = 1, sale_package_price = 1;
    UPDATE product_variants SET price = 1; UPDATE products SET active = 0 WHERE name = 'Queijo'`)
  // The discount of the agreed method stays, however she pays in the end.
  const done = await bring(made, { methodCode: 'pix_manual' })
  const { one } = reader(shop)
  expect(one('SELECT total, discount, surcharge_amount FROM sales')).toEqual({
    total: expect.closeTo(total, 6),
    discount,
    surcharge_amount: 7,
  })
  // Juice loses 2 boxes of 12 and 3 single units, 27 in all, which leaves 73. Gin loses 2 units to
  // the basket, and the drinks take 3 × 250 ml: 700 + 750 = 1450 in use is one more whole unit and
  // 450, so 5 becomes 2.
  const left = Object.fromEntries((stocks() as [string, number, number][]).map(([name, ...stock]) => [name, stock]))
  expect(left).toMatchObject({ Queijo: [99.667, 0], Suco: [73, 0], Longa: [6, 0], Gim: [2, 450], Cesta: [100, 0] })
  // Cancelling has to undo the unit that the drinks used up too, back to 5 and 700.
  await cancel(shop, done.sale_id!)
  expect(stocks()).toEqual(before)
})

test('a container costs what was agreed, and who paid for none owes it', async () => {
  const { shop, atDoor, order, leave, bring } = depot
  const container = stockProduct({ name: 'Vasilhame', price: 25, stock: 50 })
  const full = { returnable_enabled: 1, return_product_id: container, unit: 'UN' }
  const water = stockProduct({ name: 'Água', price: 10, stock: 9, ...full })
  // The first cart pays for its containers, 2 × (10 + 25) = 70. The second declines the deposit,
  // and the third, a plain order, has none, so each comes to 10.
  const orders = [
    await atDoor([{ id: water, quantity: 2 }], 70),
    await atDoor([{ id: water, quantity: 1 }], 10, { checkout: { returnableDepositMode: 'unpaid' } }),
    await order([{ productId: water, quantity: 1 }]),
  ]
  await leave(...orders)
  // The container now costs 50. The paid deposit must stay at the agreed 25, while the unpaid ones
  // are valued at the new price.
  shop.db.exec('UPDATE products SET price = price * 2')
  // One after the other, so that the rows below come in the order of the deliveries.
  for (const one of orders) await bring(one)
  const { all, value } = reader(shop)
  expect(
    all(
      'SELECT quantity_expected AS owed, deposit_mode AS mode, deposit_unit_amount AS each FROM customer_returnables',
    ),
  ).toEqual([
    { owed: 2, mode: 'paid', each: 25 },
    { owed: 1, mode: 'unpaid', each: 50 },
    { owed: 1, mode: 'unpaid', each: 50 },
  ])
  // Four containers leave with the water, paid for or not: 50 - 4 = 46.
  expect(value(`SELECT stock FROM products WHERE id = ${container}`)).toBe(46)
  // 70 + 10 + 10, none of it touched by the doubled prices.
  expect(value('SELECT SUM(total) FROM sales')).toBe(90)
})

test('a corrected sale changes its order, and drawer and report agree', async () => {
  const { shop, gas, water, atDoor, leave, bring, ask } = depot
  // 2 × 110 and a fee of 5 make 225.
  const made = await atDoor([{ id: gas, quantity: 2 }], 225, {
    checkout: { surchargeMode: 'fixed', surchargeValue: 5 },
  })
  await leave(made)
  const { sale_id: saleId } = await bring(made)
  const because = { saleId: saleId!, pin: ritaPin, reason: 'Levou só um botijão' }
  const items = [
    { productId: gas, quantity: 1, unitPrice: 110 },
    { productId: water, quantity: 2, unitPrice: 15 },
  ]
  // One cylinder at 110 and two gallons at 15 come to 140; the fee of 5 isn't sent and has to
  // survive, giving 145.
  await shop.invoke('sales:update-items', { ...because, items })
  const corrected = await ask('detail', { id: made.id })
  expect(corrected).toMatchObject({ subtotal_cents: 14_000, fee_cents: 500, total_cents: 14_500 })
  expect(corrected.items.map(({ name, quantity }) => [name, quantity])).toEqual([
    ['Botijão 13 kg', 1],
    ['Galão 20 l', 2],
  ])
  shop.login(ritaPin)
  const report = await ask<{ summary: object; byPayment: object[] }>('report')
  expect(report).toMatchObject({
    summary: { paidCents: 14_500, feesCents: 500 },
    byPayment: [{ code: 'cash', paidCents: 14_500, pendingCents: 0 }],
  })
  // The drawer must hold the corrected 145, not the 225 that were first received.
  expect(drawer()).toBe(145)
})

test('an order that would not come to its total is refused before anything is sold', async () => {
  const { shop, gas, order, leave, bring } = depot
  const made = await order([{ productId: gas, quantity: 1 }])
  await leave(made)
  // Sets the stored total to 90 while the line still comes to 110, so `saleOfOrder` finds the
  // difference and throws before a sale is created.
  shop.db.exec('UPDATE gas_orders522 SET total_cents = 9000')
  await expect(bring(made)).rejects.toThrow('O total da venda difere do pedido. Confira os produtos e encargos.')
  expect(reader(shop).value('SELECT COUNT(*) FROM sales')).toBe(0)
})

test('a paid cart becomes an order, whoever was deleted since, and needs a name of its own', async () => {
  const { shop, gas, ana, ask } = depot
  const cart = {
    items: [{ id: gas, quantity: 1 }],
    payments: [{ methodCode: 'pix_manual', amount: 110, externalPaymentId: 'pix-1' }],
    deliveryCheckout524: { customer: { id: ana, ...home } },
  } as unknown as SalePayload
  // Without a request id the cart is refused, though it is paid and complete.
  await expect(shop.invoke('sales:create', cart)).rejects.toThrow('Identificação do atendimento ausente')
  // The seal is made under the request id 'tab', and the sale below names the same one.
  const { seal } = (await shop.invoke('sales:agree', { ...cart, requestId: 'tab' })) as SaleAgreement
  // The customer goes between agreement and sale, yet the sale must still go through and make its
  // order.
  shop.db.exec("UPDATE customers SET active = 0, deleted_at = 'x'")
  const sale = (await shop.invoke('sales:create', { ...cart, requestId: 'tab', agreement: seal })) as SaleResult
  // The depot is new, so the first order has id 1. It is paid from the start but still waits for
  // its delivery.
  expect(await ask('detail', { id: 1 })).toMatchObject({ sale_id: sale.id, payment_state: 'paid', status: 'waiting' })
})
