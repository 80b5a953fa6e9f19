/*
 * Takes gas deliveries and technical repairs through sale, backup, wipe and restore on a single
 * offline computer, and expects their tables to end up exactly as they were. The helpers create
 * the records through the app's own channels, orders() takes the snapshot to compare with, copy()
 * makes the backup and restore() brings it back. The first test empties sales and then customers;
 * the second puts back a whole day and then fetches the later work again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../cleanup/scopes')),
  ...(await import('../../finance/purge/purge')),
  ...(await import('../local-backup')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
let host: (typeof company.computers)[number]
beforeEach(async () => {
  company = await openCompany({ computers: 1, modules })
  host = company.computers[0]!
  host.offline(true)
  host.login(ritaPin)
  // This product and the customer below are the first of their tables; order and repair name both
  // by id 1.
  host.modules.stockProduct({ name: 'Botijão', price: 110, stock: 10, unit: 'UN' })
  const stamps = "'2026-07-01T10:00:00Z', 'x'"
  host.db.exec(
    `INSERT INTO customers (name, phone, created_at, updated_at) VALUES ('Ana Souza', '11987654321', ${stamps})`,
  )
  await host.invoke('cash:open', { openingAmount: 100 })
})
afterEach(() => company.close())

/**
 * The channel is cast to one fixed name so that any can be called, and fields typed never can be
 * passed on wherever a value is expected.
 */
const ask = (channel: string, payload: object) =>
  host.invoke(channel as 'gas:detail', payload as never) as Promise<unknown> as Promise<Record<string, never>>

const home = {
  name: 'Ana Souza',
  phone: '11987654321',
  address: 'Rua A',
  number: '1',
  neighborhood: 'Centro',
  city: 'Z',
  state: 'SP',
}
const order = (requestId: string) =>
  ask('gas:save', {
    ...{ requestId, customerId: 1, customer: home, methodCode: 'cash', paymentTiming: 'delivery' },
    items: [{ productId: 1, quantity: 1 }],
  })
async function bring(id: number) {
  const drivers = (await ask('gas:saveDriver', { name: 'João', plate: 'abc-1d23' })) as unknown as { id: number }[]
  const waiting = await ask('gas:detail', { id })
  await ask('gas:dispatch', { requestId: `route-${id}`, driverId: drivers.at(-1)!.id, orders: [waiting] })
  // Read again after the dispatch, so that the receipt carries the version the order has by then.
  const { version } = await ask('gas:detail', { id })
  return ask('gas:receive', { id, version, confirmed: true, completeDelivery: true })
}

const labour = { itemType: 'service', description: 'Mão de obra', quantity: 1, unitPrice: 60 }
/**
 * The form is spread last: it can replace any default, and with an id it saves the existing repair
 * again instead of a new one.
 */
const repair = async (form: object = {}) => {
  const device = {
    customerId: 1,
    customerName: 'Ana Souza',
    customerPhone: '11987654321',
    brand: 'Lume',
    reportedDefect: 'x',
  }
  const saved = await ask('technical:orders:save', { ...device, items: [], ...form })
  return saved.order as unknown as {
    id: number
    items: { id: number; description: string; quantity: number; unit_price: number }[]
  }
}
/**
 * The payment is fixed at 60, which fits one labour line of 1 x 60; a repair with other items
 * would need another amount.
 */
const charge = ({ id, items }: Awaited<ReturnType<typeof repair>>) =>
  ask('sales:create', {
    technicalOrderId: id,
    items: items.map(item => ({
      ...{ id: `technical-${item.id}`, name: item.description, quantity: item.quantity, price: item.unit_price },
      technical_order_item_id: item.id,
    })),
    payments: [host.modules.cash(60)],
  })

/** Every order with all that belongs to it. */
const orders = () => {
  // Names come from the schema, so a new table with either prefix is compared without a change
  // here.
  const tables = host.db
    .prepare<[], string>(
      `SELECT name FROM sqlite_master WHERE type = 'table' AND (name GLOB 'gas_*' OR name GLOB 'technical_*')`,
    )
    .pluck()
    .all()
  // Events that belong to no order are left out of the comparison.
  const ofOrders = (name: string) => (name === 'gas_events522' ? 'WHERE order_id > 0' : '')
  return Object.fromEntries(
    tables.map(
      name => [name, host.db.prepare(`SELECT * FROM ${name} ${ofOrders(name)} ORDER BY rowid`).all()] as const,
    ),
  )
}
/**
 * The call only stages the copy, and the restore is concluded on a restart. That ends the session,
 * hence the second login.
 */
async function restore(backupId: string, ...groups: string[]) {
  await host.invoke('backup:restore', { pin: ritaPin, backupId, groups })
  await host.kill()
  host.login(ritaPin)
}
const copy = async () => (await host.modules.createLocalBackup(host.modules.beforeCostRepair, false)).fileName

test('a delivery and a repair come back with their sales, and with their customer', async () => {
  await order('one')
  await bring(1)
  await charge(await repair({ items: [labour], status: 'ready', devicePassword: '1379' }))
  // Never delivered, so it has no sale and is the one order left after the sales are wiped.
  await order('two')
  host.db.exec('INSERT OR REPLACE INTO gas_customer_preferences526 (customer_id, interval_days) VALUES (1, 45)')
  const [before, file] = [orders(), await copy()]

  host.db.transaction(() => host.modules.cleanupSalesBetween('2000-01-01', '2100-01-01'))()
  expect(orders().gas_orders522).toHaveLength(1)
  await restore(file, 'sales')
  expect(orders()).toEqual(before)

  // The first half ended in the state of the snapshot, so the same copy and the same expectation
  // serve again.
  host.db.transaction(host.modules.cleanupCustomers)()
  await restore(file, 'customers')
  expect(orders()).toEqual(before)
})

test('what was brought and repaired today is not charged again once a day was put back and today fetched', async () => {
  await order('one')
  const device = await repair()
  // At this point the delivery is still open and the repair has no items; neither has been
  // charged.
  const yesterday = await copy()

  await bring(1)
  await charge(await repair({ id: device.id, items: [labour], status: 'ready' }))
  await order('two')
  await repair({ brand: 'Outra' })
  const today = orders()
  await restore(yesterday, 'full')
  // Makes sure that the day really was put back, as the last comparison would otherwise prove
  // nothing.
  expect(orders()).not.toEqual(today)

  // The full restore saved today's state under this name before replacing it, and that copy is now
  // the only source of today's work.
  const preventive = host.modules.localBackupRows().find(({ id }) => id.includes(host.modules.beforeRestore))!
  // Both groups are needed: repairs come with the customers, gas orders with the sales. Equal
  // tables also mean that the delivery and the repair, open again since yesterday's copy, are tied
  // to their sales once more.
  await restore(preventive.id, 'customers', 'sales')
  expect(orders()).toEqual(today)
})
