/*
 * Runs a host and a till of one company against each other and compares the stock that both end up
 * with. Before each test the host saves one product with 20 in stock, and both computers exchange
 * until they know it. A test then lets goods leave, counts a shelf or charges on one of them,
 * calls everybody() to carry the news across, and reads stocks(), which gives the host first and
 * the till second. The cases with counts show that goods which left before a count are not taken
 * from the stock a second time by their sale.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { SalePayload } from '../../../common/selling/sale'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'
import { cash } from '../../sale/sale-fixtures'

const modules = async () => ({
  ...(await import('../../frame/settings')),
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
  // The till has to know the product before a test begins: product(till) reads the till's own
  // database and expects a row there.
  await everybody()
  await till.invoke('cash:open', { openingAmount: 0 })
})
afterEach(() => company.close())

/**
 * Two rounds, because what the till sends in the first reaches the host only in the second. The
 * storefront sync comes after them, and one more exchange lets both hear what followed from it.
 */
async function everybody(): Promise<void> {
  for (const computer of [host, till, host, till]) {
    await computer.exchange()
    await computer.modules.checkDeliveryOnlineOrders()
  }
  await host.invoke('storefront:sync')
  for (const computer of [host, till]) await computer.exchange()
}

/**
 * Takes whichever row comes first, so it fits only tests with a single product. The one with sizes
 * adds another and looks up its rows itself.
 */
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

// The order paid on the site takes 5 on completion, 20 to 15. The other takes 3 when it is
// charged, 15 to 12, and completing it afterwards takes nothing more.
test('what was paid on the site and delivered leaves the stock once, on all computers', async () => {
  const [onSite, atTill] = [order(5, true), order(3, false)]
  await everybody()
  // An order that has merely arrived leaves the stock alone.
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

// With 5 and 3 packed, 12 of 20 stand on the shelf, and that is what the host types. Charging one
// order and completing the other must leave it at 12, not bring it down to 4.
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

/** Four of 20 leave the shelf at the till, before anybody pays for them. */
const leaving = {
  async table() {
    await serve([{ productId: product(till).id, quantity: 4 }])
    return {
      charge: () => pay({ tableId: 5, items: [] }),
      callOff: () => till.invoke('delivery:table:cancel', { id: 5 }),
    }
  },
  async repair() {
    // The part counts as out while the repair waits for its sale, so the order is saved unpaid and
    // charged or cancelled later.
    const form = { customerName: 'Ana', brand: 'Lume', reportedDefect: 'Não liga', status: 'ready' }
    const { id } = product(till)
    const items = [{ productId: id, description: 'Bateria', quantity: 4, unitPrice: 8 }]
    const { order } = (await till.invoke('technical:orders:save', { ...form, items })) as unknown as {
      order: { id: number; items: { id: number }[] }
    }
    // The line names the item of the repair it charges, by the id that saving the order answered.
    const sold = [{ id, quantity: 4, price: 8, technical_order_item_id: order.items[0]!.id }]
    return {
      charge: () => pay({ technicalOrderId: order.id, items: sold }),
      callOff: () => till.invoke('technical:orders:cancel' as never, { id: order.id } as never),
    }
  },
  async 'meal that is cooked first'() {
    const { id } = product(till)
    const { ticket } = await till.invoke('delivery:preparation:send', { items: [{ productId: id, quantity: 4 }] })
    return {
      charge: () => pay({ preparationTicketId: ticket.id, items: [{ id, quantity: 4 }] }),
      callOff: () => till.invoke('delivery:preparation:status', { id: ticket.id, status: 'cancelled' }),
    }
  },
}
async function serve(items: { productId: number; quantity: number; variant_id?: number }[], at = till) {
  // A test may serve the same table twice, so the insert passes over a table that is there
  // already.
  at.db.exec(`INSERT OR IGNORE INTO restaurant_tables (id, code, name, created_at, updated_at)
    VALUES (5, '5', 'Mesa 5', '', '')`)
  await at.invoke('delivery:table:send-preparation', { tableId: 5, items })
}
/**
 * 32 pays for four pieces at 8, which is what each caller has taken out, in the test with sizes as
 * two of each.
 */
const pay = (sale: object) =>
  till.invoke('sales:create', { printAfterSale: false, payments: [cash(32)], ...sale } as unknown as SalePayload)
const count = (stock: number) => host.invoke('products:save', { id: product(host).id, data: { stock } })

describe.each(Object.entries(leaving))('what another till has out: %s', (_, leave) => {
  // First the count sets 16, the sale takes 4 and the noted 4 are put back: 16 again. Then 4 more
  // leave, the count sets 12, and calling them off puts 4 back: 16 once more.
  test('the Host counts 16 and reads 16, also once the other 4 are paid, or 20 when they come back', async () => {
    const first = await leave()
    await count(16)
    await everybody()
    expect(stocks()).toEqual([16, 16])
    await first.charge()
    await everybody()
    expect(stocks()).toEqual([16, 16])

    const second = await leave()
    await count(12)
    await everybody()
    await second.callOff()
    // Noted documents are looked at around requests, so one more request gives the till its turn
    // after the calling off.
    await till.invoke('delivery:tables:list', {})
    await everybody()
    expect(stocks()).toEqual([16, 16])
  })

  // The till hears of the count late but compares its moment with the moment the goods left. They
  // left afterwards, so nothing is noted and the sale takes them: 18 less 4 is 14.
  test('what left after the count stood on the shelf', async () => {
    till.offline(true)
    await count(18)
    const { charge } = await leave()
    till.offline(false)
    await everybody()
    await charge()
    await everybody()
    expect(stocks()).toEqual([14, 14])
  })
})

test('of a product in sizes only the counted one is put right', async () => {
  const variants = ['P', 'G'].map(name => ({ name, price: 8, stock: 10 }))
  await host.invoke('products:save', { data: { name: 'Camisa', price: 8, variants } })
  await everybody()
  const sizesAt = ({ db }: Computer<Own>) =>
    db
      .prepare<[], { id: number; product_id: number; stock: number }>('SELECT * FROM product_variants ORDER BY name')
      .all()
  await serve(sizesAt(till).map(({ id, product_id }) => ({ productId: product_id, variant_id: id, quantity: 2 })))
  // Sorted by name, G comes before P.
  const [large, small] = sizesAt(host)
  // The small size goes along with its stock unchanged, so only the large one is counted.
  const counted = [{ ...large!, stock: 8 }, small!]
  await host.invoke('products:save', { id: large!.product_id, data: { variants: counted } })
  await everybody()
  await pay({ tableId: 5, items: [] })
  await everybody()
  // Both reach 8 by different roads: the large one is counted at 8, loses 2 and gets them back,
  // the small one goes from 10 to 8 by the sale alone.
  for (const computer of [host, till]) expect(sizesAt(computer).map(({ stock }) => stock)).toEqual([8, 8])
})

// Nobody pays for the dishes or calls them off, so the 16 counted at the new Host has to stand. If
// the former one put its 4 back, the stock would read 20.
test('a former Host that comes back with dishes which the new one has taken over puts none of them back', async () => {
  await serve([{ productId: product(host).id, quantity: 4 }], host)
  await everybody()
  host.offline(true)
  company.cloud.moveHost(company.account, till.modules.getSetting('cloud_device_id'))
  await till.exchange({ forceFull: true })
  till.login(ritaPin)
  await till.invoke('owner:answer', { id: 'former-host', yes: true })
  await till.invoke('products:save', { id: product(till).id, data: { stock: 16 } })
  await till.exchange()
  host.offline(false)
  // Several rounds, so that a correction made late by either computer would still show up in the
  // stocks.
  for (let turn = 0; turn < 4; turn++) for (const computer of [host, till]) await computer.exchange()
  expect(stocks()).toEqual([16, 16])
})
