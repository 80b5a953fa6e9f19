import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../tests/company'
import { julianaPin, ritaPin } from '../../tests/shop'

const modules = async () => ({
  ...(await import('../sale/sale-fixtures')),
  ...(await import('../returns/money/money-fixtures')),
  ...(await import('../sync/history/recovery')),
  ...(await import('../frame/settings')),
  ...(await import('../sync/people/operators')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type AComputer = (typeof company.computers)[number]
let host: AComputer
let till: AComputer

beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [AComputer, AComputer]
  host.login(ritaPin)
  for (const { modules } of [host, till]) modules.setSetting('vendors_enabled', '1')
  host.modules.stockProduct({ name: 'Café', stock: 1000 })
  const vendor = "INSERT INTO vendors (name, commission_percent, created_at, updated_at) VALUES (?, 10, '', '')"
  for (const name of ['Carla', 'Rui']) host.db.prepare(vendor).run(name)
  // The till numbers its vendors itself.
  till.db.prepare(vendor).run('Antiga')
  await host.invoke('team:save', {
    ...{ month: month(), key: 'user:juliana' },
    ...{ goal: { amount: 500 }, linkedVendorKey: 'vendor:1' },
  })
  for (const computer of [host, till]) await computer.exchange()
  till.login(julianaPin)
  await till.invoke('cash:open', { openingAmount: 100 })
})
afterEach(() => company.close())

const month = () => new Date().toISOString().slice(0, 7)

async function sell(amount: number, vendorId?: number | 'none') {
  const id = till.db.prepare("SELECT id FROM products WHERE name = 'Café'").pluck().get() as number
  await till.invoke('sales:create', {
    items: [{ id, quantity: amount / 10 }],
    payments: [till.modules.cash(amount)],
    ...(vendorId && { vendorId }),
  })
}

async function hostHears() {
  await till.exchange()
  host.modules.forgetHostHistory()
  await host.modules.syncHostHistory544()
}

const people = async (computer: AComputer) => {
  const { rows } = await computer.invoke('team:performance')
  return Object.fromEntries(rows.map(row => [row.key, [row.amount, row.goal.amount, row.linkedVendorName]]))
}

const commissions = async () =>
  (await host.invoke('vendors:performance')).map(row => [row.name, row.sale_count, row.commission_due, row.sales_reach])

test('a login name that changes takes everything along, on all computers, and leaves nothing to its next owner', async () => {
  await sell(300)
  await hostHears()
  const employee = { id: 2, name: 'Juliana', role: 'cashier' }
  await host.invoke('operator:save', { ...employee, username: 'juliana.reis' })
  await host.invoke('operator:save', { name: 'Nova Moça', username: 'juliana', role: 'cashier', pin: '2580' })
  // The till hasn't heard of it yet.
  till.offline(true)
  await sell(50)
  till.offline(false)
  await till.exchange()
  await sell(20)
  await hostHears()

  const everybody = { 'user:juliana.reis': [370, 500, 'Carla'], 'user:juliana': [0, 0, ''] }
  expect(await people(host)).toMatchObject({ ...everybody, 'vendor:1': [370, 0, ''] })
  till.login(ritaPin)
  expect(await people(till)).toMatchObject(everybody)
})

test('a commission is for what all registers sold, less what came back; where one of them doesn’t tell, for this one alone', async () => {
  await sell(300)
  await sell(80, 3)
  await sell(40, 'none')
  await till.modules.takeBack(till as never, 1, {
    ...{ items: [{ saleItemId: 1, quantity: 10 }], creditDisposition: 'cash' },
    customerId: till.modules.knownCustomer('Ana'),
  })
  await hostHears()
  const all = 'Todos os caixas'
  expect(await commissions()).toEqual([
    ['Carla', 1, 20, all],
    ['Rui', 1, 8, all],
  ])
  const { rows, summary } = await host.invoke('vendors:sales', { vendorId: 1 })
  expect([rows.map(({ total }) => total), summary.commission_due, summary.goal_reached]).toEqual([[200], 20, false])
  expect(await host.invoke('team:history', { kind: 'vendor' })).toMatchObject({ total: { configured: false } })

  // As an older register sends it, and as a cloud keeps it that knows no vendors.
  const last = [...company.account.sales.values()].at(-1)!
  const { vendorName: _, vendorHostId: __, ...older } = last.record
  Object.assign(last, { record: older, revision: ++company.account.saleRevision })
  await hostHears()
  expect(await commissions()).toEqual([
    ['Carla', 0, 0, 'Este caixa'],
    ['Rui', 0, 0, 'Este caixa'],
  ])
  expect((await host.invoke('vendors:sales', { vendorId: 1 })).rows).toEqual([])
  const team = await host.invoke('team:performance')
  expect([team.vendorScope, team.scope]).toEqual(['Este caixa.', 'Vendas registradas e sincronizadas neste Host.'])
})

test('a till that has only heard of the people so far credits the next sale, too', async () => {
  await host.invoke('operator:save', { id: 2, name: 'Juliana', role: 'cashier', username: 'juliana.reis' })
  await host.exchange()
  await till.modules.syncAccountOperators()
  expect(till.db.prepare('SELECT username FROM users WHERE id = 2').pluck().get()).toBe('juliana.reis')
  expect(await till.invoke('team:context')).toMatchObject({ name: 'Carla' })
})
