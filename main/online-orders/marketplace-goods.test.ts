/*
 * Follows the stock of one product on two computers of a company, the host and a till, while
 * marketplace orders for it are packed, delivered, paid and charged. After each step everybody
 * lets both exchange and poll until they should agree, and stocks reads the two side by side. The
 * count starts at 20 and an order takes 5, so a wrong 10 or 15 shows goods that left twice or not
 * at all.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { openCompany } from '../../tests/company'
import { ritaPin } from '../../tests/shop'
import { cash } from '../sale/sale-fixtures'
import { hearSales, modules, openStore, type StoreCompany, type StoreComputer } from './store-fixtures'

let company: StoreCompany
let host: StoreComputer
let till: StoreComputer
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[host, till] = company.computers as [StoreComputer, StoreComputer]
  await openStore(company, 8)
  await everybody()
})
afterEach(() => company.close())

/**
 * Each computer gets two turns, because what the till sends in its first reaches the host only in
 * the host's second. The last exchange spreads what the host made of the sales.
 */
async function everybody(): Promise<void> {
  for (const computer of [host, till, host, till]) {
    await computer.exchange()
    await computer.modules.checkDeliveryOnlineOrders()
  }
  await hearSales(host)
  await host.invoke('storefront:sync')
  for (const computer of [host, till]) await computer.exchange()
}

const product = ({ db }: StoreComputer) =>
  db.prepare<[], { id: number; stock: number }>('SELECT id, stock FROM products').get()!
const stocks = () => [host, till].map(computer => product(computer).stock)
const count = (stock: number) => host.invoke('products:save', { id: product(host).id, data: { stock } })

/**
 * Five at 8 come to 40, which is the cash that charge pays.
 */
const items = [{ name: 'Cola', price: 8, quantity: 5, barcode: '7891000100103' }]
async function ordered(source: 'ifood' | '99food', paid: boolean): Promise<number> {
  const { id } = company.cloud.orderOnline(company.account, { source, paid, items })
  await everybody()
  return id
}
async function step(id: number, action: string): Promise<void> {
  await host.invoke('storefront:order-action', { id, action })
  await everybody()
}

test.each(['ifood', '99food'] as const)(
  'what %s was paid for leaves the stock when it is delivered, once',
  async source => {
    const id = await ordered(source, true)
    await step(id, 'out_for_delivery')
    // On its way is not delivered yet: the goods still count.
    expect(stocks()).toEqual([20, 20])
    await step(id, 'delivered')
    // Completing comes after the delivery that took the five and must not take them again.
    await step(id, 'complete')
    expect(stocks()).toEqual([15, 15])
  },
)

test('a shelf that is counted while such goods are packed says what stands there, before and after', async () => {
  const id = await ordered('ifood', true)
  await step(id, 'ready')
  await count(15)
  await everybody()
  expect(stocks()).toEqual([15, 15])
  await step(id, 'delivered')
  // The count of 15 was made with the five already packed, so the delivery does not bring it down
  // to 10.
  expect(stocks()).toEqual([15, 15])
  await count(14)
  await everybody()
  expect(stocks()).toEqual([14, 14])
})

/** On the till, whether it has heard of the order's payment or not. */
const charge = (id: number) =>
  till.invoke('sales:create', {
    ...{ onlineOrderId: String(id), payments: [cash(40)], printAfterSale: false },
    items: [{ id: product(till).id, quantity: 5, price: 8, online_order_item_id: 1, manual_price_override: true }],
  } as unknown as SalePayload)

test('what the shop collects cash for is taken by the sale that charges it, also where a driver had the money', async () => {
  const [atTill, byDriver] = [await ordered('99food', false), await ordered('99food', false)]
  for (const id of [atTill, byDriver]) await step(id, 'delivered')
  // Delivered but unpaid: the goods wait for the sale that charges them.
  expect(stocks()).toEqual([20, 20])
  await charge(atTill)
  await everybody()
  expect(stocks()).toEqual([15, 15])

  // Cut off, the till cannot hear that the driver had the money, and charges the order a second
  // time.
  till.offline(true)
  await host.invoke('storefront:order-action', {
    ...{ id: byDriver, action: 'mark_paid', operator: 'Beto', paymentChannel: 'driver' },
  })
  await host.modules.checkDeliveryOnlineOrders()
  const { id } = (await charge(byDriver)) as SaleResult
  till.offline(false)
  for (let turn = 0; turn < 2; turn++) await everybody()
  // Paid in two places, the order still takes its five once: 15 becomes 10.
  expect(stocks()).toEqual([10, 10])
  await till.invoke('sales:cancel', { saleId: id, pin: ritaPin, reason: 'Pago ao entregador' } as never)
  for (let turn = 0; turn < 2; turn++) await everybody()
  // Cancelling the till's sale brings nothing back, since the customer has the goods and the
  // driver's payment stands.
  expect(stocks()).toEqual([10, 10])
})
