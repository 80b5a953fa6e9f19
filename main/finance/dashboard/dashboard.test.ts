/*
 * Checks the dashboard's figures against rows written straight into the tables and against entries
 * made through the shop's channels. The clock is fixed in May 2026, so a request without a period
 * means that month, and April serves as the one before. The expected sums show which day a payment
 * belongs to, which payments lower the profit and what a return takes away. Where a test moves the
 * clock, the figures asked for afterwards depend on it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { FinancePeriodRequest } from '../../../common/finance/dashboard'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { productReturns } from '../../database/schema/customers'
import { accountPayments, accounts } from '../../database/schema/finance'
import { saleReturnFinancials } from '../../database/schema/returns'
import { salePayments, sales } from '../../database/schema/sales'
import { cashMovements, cashSessions } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-05-20T15:00:00Z' })
})
afterEach(() => shop.close())

const ask = (request?: FinancePeriodRequest) => shop.invoke('finance:dashboard', request)
const figures = async (request?: FinancePeriodRequest) => (await ask(request)).summary
const april = { period: 'custom', dateFrom: '2026-04-01', dateTo: '2026-04-30' }

type Entry = Partial<RowOf<typeof accounts>>
/**
 * Payments given here do not raise paid_amount, as the rows bypass the payment channel. A test
 * that needs the two to agree, or to differ, sets the amount itself.
 */
function entry(fields: Entry = {}, payments: [day: string, amount: number][] = []): number {
  const created_at = fields.created_at ?? '2026-05-02T12:00:00.000Z'
  const id = insertRow(shop.db, accounts, {
    type: 'payable',
    description: 'Conta de luz',
    amount: 100,
    due_date: '2026-05-10',
    created_at,
    updated_at: created_at,
    ...fields,
  })
  for (const [payment_date, amount] of payments)
    insertRow(shop.db, accountPayments, { account_id: id, amount, payment_date, created_at })
  return id
}

/**
 * Half of the total is profit unless a test says otherwise. The number comes from the count of
 * sales so far, which keeps it unique while none is deleted.
 */
function sold(day: string, total: number, sale: Partial<RowOf<typeof sales>> = {}): number {
  const id = insertRow(shop.db, sales, {
    number: `V${shop.db.prepare('SELECT count(*) FROM sales').pluck().get()}`,
    subtotal: total,
    total,
    net_profit: total / 2,
    payment_method: 'cash',
    created_at: `${day}T15:00:00.000Z`,
    business_date: day,
    ...sale,
  })
  return id
}

test('a bill is paid in part, cancelled and deleted: what was paid stays in the month’s result', async () => {
  // The twin is never touched. Its 100 is what must stay open once the other bill is cancelled.
  const [id, twin] = [entry(), entry()]
  const month = async () => {
    const { payable_open, paid_payables, operating_expenses, real_net_profit } = await figures()
    return { payable_open, paid_payables, operating_expenses, real_net_profit }
  }
  const change = (action: 'cancel' | 'reactivate' | 'delete') =>
    shop.invoke('finance:bulk-update', { action, ids: [id], pin: ritaPin, reason: 'Lançada duas vezes' })
  // Stays the same through every later step, because the 50 has left the shop whatever becomes of
  // the bill.
  const paid = { paid_payables: 50, operating_expenses: 50, real_net_profit: -50 }
  expect(await month()).toMatchObject({ payable_open: 200, paid_payables: 0 })

  await shop.invoke('finance:payment', {
    id,
    amount: 50,
    pin: ritaPin,
    paymentDate: '2026-05-19',
    paymentMethod: 'Pix',
  })
  expect(await month()).toEqual({ payable_open: 150, ...paid })
  await change('cancel')
  expect(await month()).toEqual({ payable_open: 100, ...paid })
  await change('reactivate')
  expect(await month()).toEqual({ payable_open: 150, ...paid })
  await change('cancel')
  await change('delete')
  // Deleting takes the row out of the table, so the 50 counted below no longer has an entry to
  // lean on.
  expect(shop.db.prepare('SELECT id FROM accounts').pluck().all()).toEqual([twin])
  expect(await month()).toEqual({ payable_open: 100, ...paid })
  // The payment is dated 19 May, and April must not see it.
  expect(await figures(april)).toMatchObject({ paid_payables: 0 })
  expect(await shop.invoke('finance:summary')).toMatchObject({ payable_open: 100, paid_month: 50, received_month: 0 })
})

test('money counts on the shop’s day on which it moved, and once', async () => {
  // Entered with 40 paid; the rest came in May.
  entry({ created_at: '2026-04-30T12:00:00.000Z', updated_at: '2026-05-04T12:00:00.000Z', paid_amount: 100 }, [
    ['2026-05-04', 60],
  ])
  // Late in the evening of 30 April.
  entry({ status: 'paid', paid_amount: 7, paid_at: '2026-05-01T01:30:00.000Z' })
  // A date without a time is already the shop's day. Read as midnight UTC it would slip back to 30
  // April, like the entry before it.
  entry({ status: 'paid', paid_amount: 3, paid_at: '2026-05-01' })
  // Entered in April with 5 paid, and cancelled since.
  entry({ created_at: '2026-04-03T12:00:00.000Z', updated_at: '2026-05-04T12:00:00.000Z', paid_amount: 5 })
  // Taken back.
  entry({ status: 'cancelled' }, [
    ['2026-04-02', 20],
    ['2026-05-02', -20],
  ])
  entry({ type: 'receivable', status: 'paid', paid_amount: 11, paid_at: '2026-05-09T12:00:00' })
  // 40 entered as paid, 7 late in the evening, 5 from the cancelled bill and 20 later taken back:
  // 72.
  expect(await figures(april)).toMatchObject({ paid_payables: 72, other_income: 0 })
  const may = await ask()
  // 60 + 3 - 20 = 43 paid and 11 received leave -32. The 20 taken back lowers May and leaves April
  // as it was.
  expect(may.summary).toMatchObject({ paid_payables: 43, other_income: 11, real_net_profit: -32 })
  expect(may.expenses.map(({ movement_date, paid_amount }) => [movement_date, paid_amount])).toEqual([
    ['2026-05-04', 60],
    ['2026-05-02', -20],
    ['2026-05-01', 3],
  ])
})

test('goods bought and money taken out of the drawer lower no profit; rent, costs and waste do', async () => {
  sold('2026-05-03', 500)
  // The spaces must not keep it from being recognised as goods.
  entry({ category: ' Mercadorias ' }, [['2026-05-03', 50]])
  entry({ category: 'Compras / fornecedores' }, [['2026-05-03', 40]])
  // Its purchase makes this a payment for goods, though the category says otherwise: 50 + 40 + 9 =
  // 99.
  entry({ category: 'Luz', purchase_id: 4 }, [['2026-05-03', 9]])
  entry({ category: 'Aluguel' }, [['2026-05-05', 80]])
  entry({ category: ' ' }, [['2026-05-05', 1]])
  await shop.invoke('costs:save', { title: 'Limpeza', amount: 10 })
  await shop.invoke('costs:save', { kind: 'waste', title: 'Leite azedo', amount: 4 })

  const session = insertRow(shop.db, cashSessions, { operator_name: 'Rita', opened_at: '2026-05-19T12:00:00.000Z' })
  const moved = { cash_session_id: session, type: 'withdrawal', amount: 30 }
  // At 02:00 UTC on the 20th the shop still has the 19th, which the requests for single days below
  // rely on.
  insertRow(shop.db, cashMovements, {
    ...moved,
    purpose_code: 'customer_refund',
    created_at: '2026-05-20T02:00:00.000Z',
  })
  insertRow(shop.db, cashMovements, { ...moved, type: 'supply', created_at: '2026-05-20T12:00:00.000Z' })
  // The shop's clock shows 22:10.
  insertRow(shop.db, cashMovements, { ...moved, purpose_code: 'cash_storage', created_at: '2026-05-21T01:10:00.000Z' })
  // In the shop it is still 20 May, though UTC has moved on. A day taken from UTC would lose the
  // movements of that morning.
  shop.clock.set('2026-05-21T01:15:00Z')

  const { summary, series, expenseCategories, cashPurposeCategories } = await ask()
  // The sale brings 250. Rent and the bill without a category take 81, the cleaning 10 and the
  // waste 4, which leaves 155, or 31 percent of 500. Neither the 99 for goods nor the 60 from the
  // drawer is taken off.
  expect(summary).toMatchObject({
    inventory_payments: 99,
    operating_expenses: 81,
    operating_expenses_total: 91,
    waste_total: 4,
    real_net_profit: 250 - 95,
    margin_percent: 31,
    cash_withdrawals: 60,
    cash_supply_count: 1,
  })
  expect(series).toMatchObject([
    { period_key: '2026-05-03', sale_count: 1, gross: 500, net: 250 },
    { period_key: '2026-05-05', sale_count: 0, expenses: 81, net: -81 },
    { period_key: '2026-05-20', sale_count: 0, expenses: 14, net: -14 },
  ])
  // The rows and the summary are added up separately, so a cost missing from one of them shows
  // here.
  expect(series.reduce((sum, { net }) => sum + net, 0)).toBe(summary.real_net_profit)
  expect(expenseCategories).toEqual([
    { category: 'Aluguel', count: 1, amount: 80 },
    { category: 'Sem categoria', count: 1, amount: 1 },
  ])
  expect(cashPurposeCategories.map(({ purpose_label }) => purpose_label)).toEqual([
    'Valor guardado / retirado da gaveta',
    'Devolução ao cliente',
  ])
  const today = await ask({ period: 'day' })
  // Both moved on the shop's 20 May, the later one first. The supply was stored without a purpose
  // and is shown as 'other'.
  expect(today.cashMovements.map(({ purpose_code }) => purpose_code)).toEqual(['cash_storage', 'other'])
  // Only the 19th is looked at for sales and drawers: the sale of the 3rd drops out and one
  // withdrawal of 30 remains. The bills still count for the whole range, so 81 stays.
  expect(
    (await ask({ ...april, period: 'day_of_month', dateTo: '2026-05-31', dayNumbers: '19' })).summary,
  ).toMatchObject({
    cash_withdrawals: 30,
    sale_count: 0,
    operating_expenses: 81,
  })
})

test('a bill read from its slip lowers the profit, unless its sender brings goods', async () => {
  shop.db.exec(`INSERT INTO suppliers (id, name, created_at, updated_at)
      VALUES (1, 'Distribuidora Zumbá', '', ''), (2, 'Contador', '', '');
    INSERT INTO purchases (supplier_id, entry_date, created_at, updated_at) VALUES (1, '2026-04-02', '', '')`)
  // The category alone would make it goods. With a slip attached, it depends on whether the
  // supplier has a purchase, as the first one has and the second has not.
  const slip = { category: 'Compras / fornecedores', attachment_path: 'boleto.pdf' }
  entry({ ...slip, supplier_id: 1 }, [['2026-05-03', 400]])
  entry({ ...slip, supplier_id: 2 }, [['2026-05-03', 50]])
  entry({ ...slip, person: 'Internet' }, [['2026-05-03', 7]])
  entry({ ...slip, category: 'Mercadorias' }, [['2026-05-03', 1]])
  // Goods are 400 from the supplier with a purchase and 1 filed under Mercadorias, slip or not.
  // The other two, 50 + 7, lower the profit.
  expect(await figures()).toMatchObject({ inventory_payments: 401, operating_expenses: 57, real_net_profit: -57 })
})

test('a sale that came back earns nothing', async () => {
  const [whole, part] = [sold('2026-05-03', 100), sold('2026-05-03', 200)]
  // Of these 60, 10 are a surcharge, so the lists below show 50 as gross and 60 as the final
  // total.
  sold('2026-05-04', 60, { subtotal: 0, gross_total: 60, surcharge_amount: 10 })
  sold('2026-04-04', 100, { status: 'cancelled' })
  sold('2026-04-30', 250, { discount: 5 })
  for (const [id, amount] of [
    [whole, 100],
    [part, 50],
  ] as const) {
    const key = String(id)
    const names = { local_uuid: key, sync_uuid: key, return_number: key }
    insertRow(shop.db, productReturns, { id, ...names, sale_id: id, created_at: '', updated_at: '' })
    // Returns are kept in cents, sales in whole currency units, hence the factor of 100.
    insertRow(shop.db, saleReturnFinancials, {
      return_id: id,
      sale_id: id,
      customer_id: 1,
      amount_cents: amount * 100,
      disposition: 'money',
      created_at: '',
    })
  }
  const { summary, payments, sales: listed, bestDays, bestMonths } = await ask()
  // The sale that came back whole is not counted at all, the other one with 200 - 50 = 150.
  // Together with the 60 that makes 210, on average 105 for two sales. Against the 250 of April
  // this is -40 / 250 = -16 percent.
  expect(summary).toMatchObject({
    sale_count: 2,
    gross_sales: 210,
    total_sales: 210,
    average_ticket: 105,
    previous_gross: 250,
    gross_change_percent: -16,
  })
  expect(payments).toEqual([{ name: 'cash', sale_count: 2, amount: 210, fees: 0 }])
  expect(listed.map(({ sale_date, gross, final_total }) => [sale_date, gross, final_total])).toEqual([
    ['2026-05-04', 50, 60],
    ['2026-05-03', 150, 150],
  ])
  expect(bestDays.map(({ gross }) => gross)).toEqual([150, 50])
  expect(bestMonths.map(({ period_key, sale_count, gross }) => [period_key, sale_count, gross])).toEqual([
    ['2026-04', 1, 250],
    ['2026-05', 2, 200],
  ])
  // Nothing was sold before April, and a change from zero has no percentage.
  expect((await ask(april)).summary.gross_change_percent).toBeNull()

  insertRow(shop.db, salePayments, { sale_id: part, method_code: 'pix', method_name: '', amount: 200, created_at: '' })
  // 200 were paid by Pix, but 50 went back, so 150 are left.
  expect((await ask()).payments).toEqual([{ name: 'pix', sale_count: 1, amount: 150, fees: 0 }])
  // A year is too long for a row per day, so the keys are months.
  expect((await ask({ period: 'year' })).series.map(({ period_key }) => period_key)).toEqual(['2026-04', '2026-05'])
})

test('whatever waits for money is open, until it is cancelled or deleted', async () => {
  entry({ due_date: '2026-05-21' })
  entry({ type: 'receivable', status: 'overdue', paid_amount: 30 })
  entry({ type: 'receivable', status: 'partial', paid_amount: 30, due_date: '2026-05-20' })
  entry({ status: 'cancelled' })
  entry({ status: 'paid', paid_amount: 100 })
  entry({ deleted_at: '2026-05-11T12:00:00.000Z' })
  // The receivables have 70 left each, 140 together. One fell due on the 10th, the other is due
  // today and not late yet, so 70 is overdue.
  const open = { receivable_open: 140, payable_open: 100, overdue_receivable: 70, overdue_payable: 0 }
  expect(await figures()).toMatchObject(open)
  const { upcoming, ...summary } = await shop.invoke('finance:summary')
  expect(summary).toMatchObject(open)
  // Both kinds of entry share one list by due date, and it includes what is already late.
  expect(upcoming.map(({ due_date }) => due_date)).toEqual(['2026-05-10', '2026-05-20', '2026-05-21'])

  // Juliana may not see the figures, and the channel itself refuses her.
  shop.login(julianaPin)
  await expect(ask()).rejects.toThrow('não tem permissão')
})

test('what a customer owes has grown overnight, whoever looks first', async () => {
  shop.db.exec("INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '')")
  const debt = { customerId: 1, amount: 100, installments: 1, firstDueDate: '2026-05-20' }
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
  await shop.invoke('credit:late-interest:settings-save', { enabled: true, mode: 'daily', rate: 1, graceDays: 0 })
  shop.clock.set('2026-05-22T12:00:00Z')
  // Two days late at 1 percent a day makes 102. Nothing else has refreshed the debt since the
  // clock moved, so asking for the figures has to do it.
  expect(await figures()).toMatchObject({ receivable_open: 102, overdue_receivable: 102 })
})
