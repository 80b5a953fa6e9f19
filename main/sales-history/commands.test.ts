/*
 * Runs commands from the office against a till with a real sales history and compares the database
 * afterwards. Before each test the second computer opens its cash with 100 and sells 1, 2 and 3
 * pieces at 10, which leaves 44 of 50 in stock and 160 in cash. The first test queues commands
 * while the till is off; the second loses the answer to a command and has it delivered again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../tests/company'
import { julianaPin } from '../../tests/shop'

const modules = async () => ({ ...(await import('../sale/sale-fixtures')), ...(await import('../sync/commands/pull')) })
let company: Company<Awaited<ReturnType<typeof modules>>>
let till: (typeof company.computers)[0]
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  till = company.computers[1]!
  till.login(julianaPin)
  await till.invoke('cash:open', { openingAmount: 100 })
  const id = till.modules.stockProduct({ name: 'Arroz', price: 10, stock: 50 })
  for (const quantity of [1, 2, 3])
    await till.invoke('sales:create', { items: [{ id, quantity }], payments: [till.modules.cash(10 * quantity)] })
})
afterEach(() => company.close())

/**
 * Addressed to the second device, the same computer that "till" stands for.
 */
const send = (type: string, payload: object) =>
  company.cloud.sendCommand(company.account, company.account.devices[1]!.id, type, payload as Record<string, unknown>)
const read = (sql: string) => till.db.prepare(sql).all()
/**
 * Ordered by id, so the first is the sale of one piece and the second that of two.
 */
const uuids = () => till.db.prepare('SELECT sync_uuid FROM sales ORDER BY id').pluck().all()
const pull = () => till.modules.pullAndApplyRemoteCommands()

test('the office cancels, corrects, closes and counts at a till that was switched off', async () => {
  const [first, second] = uuids()
  // Marks all sales as synced with an old date, so that a row touched by a command shows: it loses
  // the mark, while the third sale keeps its "x".
  till.db.exec("UPDATE sales SET synced_at = 'x', updated_at = '2026-01-01'")
  till.stop()
  const from = { adminName: 'Dona Rita' }
  // "erro" has 4 characters and the minimum is 5, so this one fails without holding up the four
  // behind it.
  const refused = send('sale.cancel', { ...from, saleUuid: first, reason: 'erro' })
  const commands = [
    send('sale.cancel', { ...from, saleUuid: first, reason: 'Cliente desistiu' }),
    send('sale.change_payment', { ...from, syncUuid: second, methodCode: 'pix_manual' }),
    send('cash.force_close', { cashSessionId: '1', requestedBy: 'Dona Rita' }),
    send('cash.force_review', { cashSessionId: 1, reviewedBy: 'Dona Rita', correctedCashAmount: 129 }),
  ]
  await till.start()
  expect(await pull()).toMatchObject({ received: 5, applied: 4, failed: 1 })
  expect(refused).toMatchObject({ status: 'failed', outcome: expect.stringContaining('5 caracteres') })
  // Expected cash is 160 - 10 for the cancelled sale - 20 for the one moved to another method =
  // 130. The count of 129 then differs by -1.
  expect(commands.map(({ outcome }) => outcome)).toMatchObject([
    { ok: true, saleUuid: first },
    { saleUuid: second, paymentMethod: 'pix_manual', changed: true },
    { cashSessionId: 1, closed: true, expected: 130 },
    { reviewed: true, reviewStatus: 'divergent' },
  ])
  const changed = { synced_at: null, updated_at: expect.not.stringContaining('2026-01-01') }
  expect(read('SELECT status, payment_method, synced_at, updated_at FROM sales')).toMatchObject([
    { status: 'cancelled', ...changed },
    { status: 'completed', payment_method: 'pix_manual', ...changed },
    { synced_at: 'x' },
  ])
  // 44 were left after the three sales, and the cancelled one gives 1 back.
  expect(read('SELECT stock FROM products')).toEqual([{ stock: 45 }])
  expect(read('SELECT status, closed_by, verified_closing_amount, difference FROM cash_sessions')).toEqual([
    { status: 'closed', closed_by: 'Host', verified_closing_amount: 129, difference: -1 },
  ])
})

// Payloads are functions because the sales they refer to exist only once beforeEach has run.
test.each([
  ['sale.cancel', () => ({ saleUuid: uuids()[0], reason: 'Cliente desistiu' }), "status = 'cancelled'"],
  ['sale.change_payment', () => ({ saleUuid: uuids()[0], methodCode: 'pix_manual' }), "payment_method = 'pix_manual'"],
])('%s happens once, also when the till dies before it can answer', async (type, payload, isDone) => {
  const command = send(type, payload())
  company.cloud.when(`/api/sync/commands/${command.id}/ack`, { as: 'cut', late: 60_000, once: true })
  // Not awaited: its acknowledgement is cut off, so the test watches the database for the effect
  // instead.
  pull()
  const done = () => read(`SELECT id FROM sales WHERE ${isDone}`).length
  await vi.waitFor(() => expect(done()).toBe(1))
  await till.kill()
  const before = read('SELECT * FROM sales')
  const trail = () => read("SELECT id FROM audit_logs WHERE action LIKE 'sale%'").length
  const steps = trail()
  // The unacknowledged command arrives a second time and has to count as applied without being
  // carried out again.
  expect(await pull()).toMatchObject({ received: 1, failed: 0 })
  expect(command.status).toBe('applied')
  // The audit count would give away a second run even if it left the sales rows the same.
  expect([read('SELECT * FROM sales'), trail()]).toEqual([before, steps])
  expect(read('SELECT stock FROM products')).toEqual([{ stock: type === 'sale.cancel' ? 45 : 44 }])
})
