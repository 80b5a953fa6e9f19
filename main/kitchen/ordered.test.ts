/*
 * Takes one meal through two computers of the same company: the till sends it to the kitchen and
 * makes a pickup order of it, the Host counts the shelf at one of two moments and then charges.
 * The company, host and till are shared by the helpers and opened anew for each case. Between the
 * steps everybody() lets both computers exchange, so that the next step acts on what the other one
 * did.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SalePayload } from '../../common/selling/sale'
import { type Company, type Computer, openCompany } from '../../tests/company'
import { ritaPin } from '../../tests/shop'
import { cash } from '../sale/sale-fixtures'

const modules = async () => ({
  ...(await import('../storefront/provisioning')),
  ...(await import('../online-orders/arriving/poll')),
})
type Own = Awaited<ReturnType<typeof modules>>

let company: Company<Own>
let host: Computer<Own>
let till: Computer<Own>
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[host, till] = company.computers as [Computer<Own>, Computer<Own>]
  for (const computer of company.computers) computer.login(ritaPin)
  await host.invoke('products:save', { data: { name: 'Lasanha', stock: 10, price: 8, cost: 3 } })
  company.cloud.openStore(company.account)
  for (const computer of company.computers) await computer.modules.refreshStorefrontProvisioning()
  await everybody()
  await host.invoke('cash:open', { openingAmount: 0 })
})
afterEach(() => company.close())

async function everybody(): Promise<void> {
  // Two rounds, so that what the till passes on in its first turn can still reach the Host in its
  // second.
  for (const computer of [host, till, host, till]) {
    await computer.exchange()
    await computer.modules.checkDeliveryOnlineOrders()
    // Goods that came back are looked for around each request.
    await computer.invoke('delivery:tables:list', {})
  }
}

const product = ({ db }: Computer<Own>) =>
  db.prepare<[], { id: number; stock: number }>('SELECT id, stock FROM products').get()!
/**
 * Ten Lasanhas less the four that are cooked: 6 is what somebody would find on the shelf.
 */
const count = () => host.invoke('products:save', { id: product(host).id, data: { stock: 6 } })

test.each(['while it is cooked', 'once it is packed'])(
  'a till cooks and orders, the Host counts the shelf %s and charges: both say what stands there',
  async counted => {
    const item = { id: product(till).id, name: 'Lasanha', price: 8, quantity: 4 }
    const { ticket } = await till.invoke('delivery:preparation:send', { items: [item] })
    const placed = { fulfillment: 'pickup', items: [item], preparationTicketId: ticket.id }
    const { id } = (await till.invoke('delivery:phone-order:create', placed)).order!
    await everybody()
    if (counted === 'while it is cooked') await count()
    await everybody()
    await host.invoke('storefront:order-action', { id, action: 'ready' })
    await everybody()
    if (counted === 'once it is packed') await count()
    await everybody()
    const stocks = () => [host, till].map(computer => product(computer).stock)
    // The count already leaves the four out. Taken off once more they would give 2, put back they
    // would give 10.
    expect(stocks()).toEqual([6, 6])
    // Four at 8 make the 32 in cash. The item carries the till's product id, so the Host's own
    // takes its place.
    await host.invoke('sales:create', {
      items: [{ ...item, id: product(host).id, online_order_item_id: 1 }],
      ...{ onlineOrderId: String(id), payments: [cash(32)], printAfterSale: false },
    } as SalePayload)
    // Nobody needs the kitchen's ticket any more.
    await till.invoke('delivery:preparation:status', { id: ticket.id, status: 'cancelled' })
    await everybody()
    await everybody()
    expect(stocks()).toEqual([6, 6])
  },
)
