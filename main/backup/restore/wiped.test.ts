/*
 * Checks that a restore on the host holds against the exchange with a till that has already taken
 * over the later state. Each test lets both computers agree, makes a copy, changes or wipes data,
 * exchanges again and then restores. A last exchange follows, after which both must show the same,
 * because the till could otherwise hand the deletions or the newer prices back.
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
afterEach(() => company.close())

type Computer = (typeof company.computers)[number]
let host: Computer
let till: Computer
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Computer, Computer]
  for (const computer of [host, till]) computer.login(ritaPin)
})
const exchange = async () => {
  // The host goes before the till in each round, so what the till sends is fetched by the host a
  // round later and may need another to settle on both.
  for (const _ of [1, 2, 3]) for (const computer of company.computers) await computer.exchange()
}
const goods = ({ db }: Computer) =>
  db.prepare('SELECT name, price, stock, barcode FROM products WHERE active = 1 ORDER BY name').raw().all()
async function restore(backupId: string, groups: string[]) {
  await host.invoke('backup:restore', { pin: ritaPin, backupId, groups })
  await host.kill()
  host.login(ritaPin)
}

const wipes = {
  'catalog and customers': () => {
    host.modules.cleanupProducts()
    host.modules.cleanupCustomers()
  },
  'customers for good': () => {
    host.modules.cleanupProducts()
    // Ana is the only customer the test adds, hence number 1.
    host.modules.purgeCustomers([1])
  },
}

// Two kinds of wipe, each brought back by a full restore and by chosen groups, make four runs.
test.each(
  Object.keys(wipes).flatMap(wipe => [
    [wipe, ['full']] as const,
    [wipe, ['products', 'customers', 'sales', 'finance']] as const,
  ]),
)('%s wiped by mistake and brought back by %j stay back', async (wipe, groups) => {
  host.modules.stockProduct({ name: 'Pão', price: 10, stock: 100, barcode: '789' })
  host.modules.stockProduct({ name: 'Bolo', price: 20, stock: 50 })
  host.db.exec(`INSERT INTO customers (name, phone, created_at, updated_at)
    VALUES ('Ana Souza', '11987654321', '2026-07-01T10:00:00Z', '2026-07-01T10:00:00Z')`)
  await exchange()
  const { fileName } = await host.modules.createLocalBackup(host.modules.beforeCleanup, false)
  host.db.transaction(wipes[wipe as keyof typeof wipes])()
  await exchange()
  const people = ({ db }: Computer) => db.prepare('SELECT name FROM customers WHERE active = 1').raw().all()
  // The wipe must have reached the till before the restore, or the test would not show that the
  // till's deletions stay without effect.
  expect([goods(till), people(till)]).toEqual([[], []])
  // Of products that nobody ever sold nothing is left after a while.
  host.db.exec('PRAGMA foreign_keys = OFF; DELETE FROM products')

  // The product rows themselves are gone by now, not just inactive, so the restore has to insert
  // them and cannot merely switch them on.
  await restore(fileName, [...groups])
  await exchange()
  for (const computer of [host, till]) {
    expect(people(computer)).toEqual([['Ana Souza']])
    expect(goods(computer)).toEqual([
      ['Bolo', 20, 50, null],
      ['Pão', 10, 100, '789'],
    ])
    expect(people(computer)).toEqual([['Ana Souza']])
  }
})

test('yesterday’s prices are the shop’s again, and what the tills sold since stays sold', async () => {
  const bread = host.modules.stockProduct({ name: 'Pão', price: 10, stock: 100 })
  await exchange()
  const { fileName } = await host.modules.createLocalBackup('manual', false)
  await host.invoke('products:save', { id: bread, data: { price: 99 } })
  await host.invoke('products:save', { data: { name: 'Bolo', price: 20, stock: 5 } } as never)
  await exchange()
  await till.invoke('cash:open', { openingAmount: 100 })
  // Looked up by name, as a product may have another number on the till than on the host.
  const id = till.db.prepare("SELECT id FROM products WHERE name = 'Pão'").pluck().get() as number
  await till.invoke('sales:create', { items: [{ id, quantity: 2 }], payments: [till.modules.cash(198)] })
  await exchange()
  // The copy knows neither the price of 99, nor Bolo, nor the till's sale.
  await restore(fileName, ['full'])
  await exchange()
  // Pão is at the copy's price of 10, but its 100 in stock are less the 2 the till sold. Bolo,
  // missing from the copy, returns with the exchange.
  const expected = [
    ['Bolo', 20, 5, null],
    ['Pão', 10, 98, null],
  ]
  expect([host, till].map(goods)).toEqual([expected, expected])
})
