/*
 * Walks delivery orders through unusual situations in a fresh depot for each test and prints what
 * comes out. Orders are made at the till with atDoor or in the module with order, sent off with
 * leave and settled with bring. Most failures are caught and printed, so that a run goes on to its
 * next step and the results are read from the console.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { cashSessionSummary } from '../../../../main/cash/summary'
import { cash, stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot } from '../delivery-fixtures'
import { receiptHtml } from '../tickets/ticket'

let d: Depot
beforeEach(async () => {
  d = await openDepot()
})
afterEach(() => d.shop.close())
/**
 * Strings are printed as they are, everything else as indented JSON.
 */
const show = (...x: unknown[]) => console.log(...x.map(v => (typeof v === 'string' ? v : JSON.stringify(v, null, 1))))

test('containers', async () => {
  const container = stockProduct({ name: 'Vasilhame', price: 25, stock: 50 })
  const full = stockProduct({
    name: 'Água',
    price: 10,
    stock: 9,
    unit: 'UN',
    returnable_enabled: 1,
    return_product_id: container,
    return_due_days: 15,
  })
  // Two pieces at 10 plus two containers at 25 make the 70 paid here.
  const paid = await d.atDoor([{ id: full, quantity: 2 }], 70)
  // With the deposit unpaid, only the piece itself is charged: 10, without the 25 for its
  // container.
  const unpaid = await d.atDoor([{ id: full, quantity: 1 }], 10, { checkout: { returnableDepositMode: 'unpaid' } })
  const module = await d.order([{ productId: full, quantity: 1 }])
  await d.leave(paid, unpaid, module)
  // Prices double while the orders are on the road, so the printed sales show whether the agreed
  // amounts were kept.
  d.shop.db.exec('UPDATE products SET price = price * 2')
  // Each order has its own catch, so one that fails does not keep the others from being tried.
  for (const o of [paid, unpaid, module]) await d.bring(o).catch(e => show('FAIL', String(e)))
  const { all } = reader(d.shop)
  show(
    'containers',
    all(
      'SELECT sale_id, quantity_expected, deposit_unit_amount, deposit_mode, inventory_issued FROM customer_returnables',
    ),
    all('SELECT name, stock FROM products'),
    all('SELECT total FROM sales'),
    all('SELECT sale_id, description, quantity, unit_price FROM sale_items'),
  )
})

test('cleanup of customers', async () => {
  const a = await d.atDoor([{ id: d.gas, quantity: 1 }], 110)
  const b = await d.order([{ productId: d.gas, quantity: 1 }])
  await d.leave(a, b)
  const { cleanupCustomers } = await import('../../../../main/cleanup/scopes')
  // Runs while both orders are on the road, so they must be shown and settled after their customer
  // was cleaned up.
  cleanupCustomers()
  for (const o of [a, b]) {
    show(receiptHtml(await d.ask('detail', { id: o.id })).slice(-1800, -1))
    await d.bring(o).then(
      x => show(x.status),
      e => show('FAIL', String(e)),
    )
  }
})

test('bad shapes', async () => {
  // Each payload has an entry that is not an object where one is expected. An action that accepts
  // it prints nothing.
  for (const [a, p] of [
    [
      'save',
      {
        requestId: 'x',
        customerId: d.ana,
        customer: home,
        methodCode: 'cash',
        paymentTiming: 'delivery',
        items: [null],
      },
    ],
    ['dispatch', { requestId: 'r', driverId: 1, orders: [null] }],
    ['dispatch', { requestId: 'r', driverId: 1, orders: ['a'] }],
  ] as const)
    await d.ask(a, p).catch(e => show('BAD', a, String(e)))
  // The payload has no requestId, so nothing in the second of the two equal calls marks it as a
  // repeat of the first.
  const paid = () =>
    d.shop
      .invoke('sales:create', {
        items: [{ id: d.water, quantity: 1 }],
        payments: [cash(15)],
        deliveryCheckout524: { customer: { id: d.ana, ...home } },
      } as never)
      .then(
        x => show('ok', (x as any).id),
        e => show('FAIL', String(e)),
      )
  await paid()
  await paid()
})

test('corrections and returns', async () => {
  // Two gas at 110, one water at 15 and the fixed surcharge of 5 make 240.
  const a = await d.atDoor(
    [
      { id: d.gas, quantity: 2 },
      { id: d.water, quantity: 1 },
    ],
    240,
    { checkout: { surchargeMode: 'fixed', surchargeValue: 5, surchargeLabel: 'Taxa' } },
  )
  await d.leave(a)
  const done = await d.bring(a)
  d.shop.login(julianaPin)
  const { all, one } = reader(d.shop)
  show(
    one('SELECT total, surcharge_category, surcharge_label, subtotal, surcharge_amount, customer_document FROM sales'),
  )
  // Corrects the finished sale down to one gas, then shows what the order and the cash session
  // make of it.
  const saleId = done.sale_id!
  await d.shop
    .invoke(
      'sales:update-items' as never,
      {
        saleId,
        items: [{ productId: d.gas, quantity: 1, unitPrice: 110 }],
        pin: ritaPin,
        reason: 'erro de digitação',
      } as never,
    )
    .catch(e => show('FAIL', String(e)))
  show(await d.ask('detail', { id: a.id }))
  show(cashSessionSummary(1)!)
})
test('mixed at once', async () => {
  // The shares of 60 in cash and 50 by Pix cover the 110 of one gas.
  await d.shop.invoke('sales:create', {
    requestId: 'm',
    items: [{ id: d.gas, quantity: 1 }],
    payments: [cash(60, 100), { methodCode: 'pix_manual', amount: 50 }],
    deliveryCheckout524: { customer: { id: d.ana, ...home } },
  } as never)
  const [o] = (await d.ask<any>('overview')).rows
  show(o)
})
