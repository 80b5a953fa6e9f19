import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SalePayload } from '../../../common/selling/sale'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'
import { cash } from '../../sale/sale-fixtures'

const modules = async () => ({
  ...(await import('../../storefront/provisioning')),
  ...(await import('../../online-orders/arriving/poll')),
})
type Own = Awaited<ReturnType<typeof modules>>

let company: Company<Own>
let host: Computer<Own>
let till: Computer<Own>
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[host, till] = company.computers as [Computer<Own>, Computer<Own>]
  for (const computer of company.computers) computer.login(ritaPin)
  await host.invoke('products:save', { data: { name: 'Cola', stock: 20, price: 8, cost: 3, barcode: '7891000100103' } })
  company.cloud.openStore(company.account)
  for (const computer of company.computers) await computer.modules.refreshStorefrontProvisioning()
  await everybody()
  await till.invoke('cash:open', { openingAmount: 0 })
})
afterEach(() => company.close())

async function everybody(): Promise<void> {
  for (const computer of [host, till, host, till]) {
    await computer.exchange()
    await computer.modules.checkDeliveryOnlineOrders()
  }
  await host.invoke('storefront:sync')
  for (const computer of [host, till]) await computer.exchange()
}

const product = ({ db }: Computer<Own>) =>
  db.prepare<[], { id: number; stock: number }>('SELECT id, stock FROM products').get()!
const stocks = () => [host, till].map(computer => product(computer).stock)

const order = (quantity: number, paid: boolean) =>
  company.cloud.orderOnline(company.account, {
    ...{ paid, fulfillment: 'pickup', items: [{ name: 'Cola', price: 8, quantity, barcode: '7891000100103' }] },
  })
const step = (computer: Computer<Own>, id: number, action: string) =>
  computer.invoke('storefront:order-action', { id, action })
const charge = (id: number, quantity: number) =>
  till.invoke('sales:create', {
    ...{ onlineOrderId: String(id), payments: [cash(8 * quantity)], printAfterSale: false },
    items: [{ id: product(till).id, quantity, price: 8, online_order_item_id: 1, manual_price_override: true }],
  } as unknown as SalePayload)

test('what was paid on the site and delivered leaves the stock once, on all computers', async () => {
  const [onSite, atTill] = [order(5, true), order(3, false)]
  await everybody()
  expect(stocks()).toEqual([20, 20])
  await step(host, onSite.id, 'complete')
  await everybody()
  await everybody()
  expect(stocks()).toEqual([15, 15])
  await charge(atTill.id, 3)
  await step(till, atTill.id, 'complete')
  await everybody()
  await everybody()
  expect(stocks()).toEqual([12, 12])
})

test('the Host counts a shelf, another till charges what was packed by then: both say what stands there', async () => {
  const [onSite, atTill] = [order(5, true), order(3, false)]
  await everybody()
  for (const { id } of [onSite, atTill]) await step(host, id, 'ready')
  await everybody()
  await host.invoke('products:save', { id: product(host).id, data: { stock: 12 } })
  await everybody()
  expect(stocks()).toEqual([12, 12])
  await charge(atTill.id, 3)
  await step(host, onSite.id, 'complete')
  await everybody()
  await everybody()
  expect(stocks()).toEqual([12, 12])
})
