/*
 * Puts the Host back to a database copy that is older than what the cloud and the other till
 * already know, then creates new records there. The restored database can hand out local ids a
 * second time, so Caio and Café could be taken for Bia and Feijão. The test passes only if both
 * customers, both products and both sales exist side by side afterwards.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../database/files/staged-restore')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company.close())

test('after the Host was put back from an older copy, what is new there takes nobody’s place elsewhere', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers as [Computer, Computer]
  type Computer = (typeof company.computers)[number]
  // Two rounds, so that what the till learns or answers in the first still reaches the Host in the
  // second.
  const exchange = async () => {
    for (const computer of [host, till, host, till]) await computer.exchange()
  }
  const register = (customer: string, product: string) => {
    host.db
      .prepare("INSERT INTO customers (name, created_at, updated_at) VALUES (?, '2026-01-01', '2026-01-01')")
      .run(customer)
    return host.modules.stockProduct({ name: product, price: 10, stock: 20 })
  }
  const sell = (id: number) =>
    host.invoke('sales:create', { items: [{ id, quantity: 1 }], payments: [host.modules.cash(10)] })
  host.login(ritaPin)
  await host.invoke('cash:open', { openingAmount: 100 })
  await exchange()

  const staging = host.modules.restoreStagingFolder()
  const staged = join(staging, 'copy.db')
  mkdirSync(staging, { recursive: true })
  // The copy is made before Bia and Feijão exist; the Host forgets them, the cloud does not.
  await host.db.backup(staged)
  await sell(register('Bia', 'Feijão'))
  await exchange()
  const sha256 = createHash('sha256').update(readFileSync(staged)).digest('hex')
  writeFileSync(host.modules.pendingRestoreMarkerPath(), JSON.stringify({ staged, sha256 }))
  await host.stop()
  await host.start()
  host.login(ritaPin)
  await sell(register('Caio', 'Café'))
  await exchange()

  // raw() gives rows as arrays, in the order of the selected columns.
  const all = (computer: Computer, sql: string) => computer.db.prepare(sql).raw().all()
  expect(all(till, 'SELECT name FROM customers WHERE active = 1 ORDER BY name')).toEqual([['Bia'], ['Caio']])
  for (const computer of [host, till])
    expect(all(computer, 'SELECT name, stock FROM products ORDER BY name')).toEqual([
      ['Café', 19],
      ['Feijão', 19],
    ])
  // Each product began with 20 and was sold once, hence 19 above and two sales here.
  expect(company.account.sales.size).toBe(2)
})
