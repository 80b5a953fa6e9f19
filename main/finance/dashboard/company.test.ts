/*
 * Lets a Host and a till work side by side, exchanges their data and reads the Host's dashboard.
 * Sales and drawer movements of both must show up there, while costs entered at the till must not.
 * The drawer figure is then asked for again with a duplicate row and without a network.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sync/history/recovery')),
  ...(await import('../../sale/sale-fixtures')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company.close())

test('the Host counts what was sold and taken out of the drawer at a till, and says whose costs it knows', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers
  host!.login(ritaPin)
  host!.modules.stockProduct({ name: 'Café', price: 100, cost: 60 })
  for (const computer of company.computers) {
    computer.login(ritaPin)
    await computer.exchange()
    computer.login(ritaPin)
    await computer.invoke('cash:open', { openingAmount: 100 })
    const taken = { type: 'withdrawal', paymentMethod: 'cash', note: 'Cofre', authorizationPin: ritaPin } as const
    // Different amounts tell the drawers apart: 45 can only be 40 from the till and 5 from the
    // Host.
    await computer.invoke('cash:movement', { ...taken, amount: computer === till ? 40 : 5 })
  }
  const id = till!.db.prepare<[], number>('SELECT id FROM products').pluck().get()
  await till!.invoke('sales:create', { items: [{ id: id!, quantity: 1 }], payments: [till!.modules.cash(100)] })
  // These 30 stay with the till, which is why the Host's managed_expenses below are 0.
  await till!.invoke('costs:save', { title: 'Gelo', amount: 30 })
  await till!.exchange()
  host!.modules.forgetHostHistory()
  await host!.modules.syncHostHistory544()

  const dashboard = () => host!.invoke('finance:dashboard')
  // The channel asks the other drawers after its own answer is built, so the till's 40 turns up in
  // a later call. Hence the repeated asking.
  await vi.waitFor(async () => expect((await dashboard()).summary.cash_withdrawals).toBe(45))
  expect(await dashboard()).toMatchObject({
    dataScopeLabel: 'Vendas de todos os caixas, custos deste',
    summary: { gross_sales: 100, managed_expenses: 0, cash_withdrawal_count: 2 },
    cashMovements: [{ amount: 40, cash_label: expect.stringContaining('Caixa') }, { amount: 5 }],
    cashPurposeCategories: [{ amount: 45, count: 2 }],
  })
  // The till's database was put back here.
  const taken = till!.db.prepare('SELECT type, amount, created_at FROM cash_movements').get()
  // Type, amount and time are those of the till's movement, so both have the same sign and count
  // once: 45, not 85.
  host!.db
    .prepare(
      'INSERT INTO cash_movements (cash_session_id, type, amount, created_at) VALUES (1, @type, @amount, @created_at)',
    )
    .run(taken)
  expect((await dashboard()).summary.cash_withdrawals).toBe(45)
  // Without a network it says what it heard last.
  host!.offline(true)
  expect((await dashboard()).summary.cash_withdrawals).toBe(45)
  // The screen learns through this push that the drawers have news.
  expect(host!.pushes).toContainEqual(
    expect.objectContaining({
      channel: 'fast-remote:updated',
      payload: expect.objectContaining({ key: expect.stringContaining('dashboard_drawers_') }),
    }),
  )
})
