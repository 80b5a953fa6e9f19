/*
 * Runs three computers of one company and checks that their books, networks and sudden ends do not
 * touch each other. Each makes one sale; then one of them loses its network and gets it back, and
 * at last it is killed during a request and started again. The sales made at the beginning are
 * what the final comparison relies on.
 */
import { afterEach, expect, test } from 'vitest'
import { type Company, openCompany } from './company'
import { julianaPin } from './shop'

const modules = () => import('../main/sale/sale-fixtures')
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company.close())

test('three computers of one company sell, each from its own books; what was sold outlives a sudden end', async () => {
  company = await openCompany({ computers: 3, modules })
  const { cloud, computers } = company
  const till = computers[1]!
  const other = computers[2]!
  expect(computers.map(({ role }) => role)).toEqual(['host', 'terminal', 'terminal'])
  expect(new Set(company.account.devices.map(({ fingerprint }) => fingerprint)).size).toBe(3)

  for (const [at, { login, invoke, modules }] of computers.entries()) {
    login(julianaPin)
    await invoke('cash:open', { openingAmount: 100 })
    // The prices 10, 11 and 12 tell the three databases apart in totals().
    const id = modules.stockProduct({ name: 'Arroz', price: 10 + at })
    await invoke('sales:create', { items: [{ id, quantity: 1 }], payments: [modules.cash(10 + at)] })
  }
  // Looks up db on each call, because a killed computer has another connection afterwards.
  const totals = () => computers.map(({ db }) => db.prepare('SELECT total FROM sales').pluck().all())
  expect(totals()).toEqual([[10], [11], [12]])

  // Only the till has no network.
  const ask = ({ invoke }: typeof till) => invoke('server:test', { apiUrl: cloud.secureUrl })
  till.offline(true)
  await expect(ask(till)).rejects.toThrow()
  expect(await ask(other)).toMatchObject({ ok: true })
  till.offline(false)
  expect(await ask(till)).toMatchObject({ ok: true })

  // Holds the answer back for 100 ms, so that the kill falls while the request is under way.
  cloud.when('/api/health', { late: 100 })
  let heard = false
  const hear = () => {
    heard = true
  }
  // Both outcomes count as heard: the request of a killed computer may neither succeed nor fail.
  ask(till).then(hear, hear)
  await till.kill()
  expect(await ask(other)).toMatchObject({ ok: true })
  expect(heard).toBe(false)
  expect(till.state.currentOperator).toBeNull()
  expect(till.role).toBe('terminal')
  expect(totals()).toEqual([[10], [11], [12]])
})
