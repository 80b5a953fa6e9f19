/*
 * Drives the cost channels the way the pages do: through `shop.invoke`, against a shop opened anew
 * before each test with Rita logged in and the clock at 15:00 UTC on March 10, 2026. Answers of
 * the channels are compared with what was sent, and now and then with the table itself or with
 * `costTotals`, which is called directly and reads the same open database. Since the clock is
 * fixed, an entry without a date falls on 2026-03-10. The last block swaps the login and checks
 * that the channels refuse it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { cashMovements, cashSessions } from '../../database/schema/stock'
import { insertRow } from '../../database/write-row'
import type { CostFields } from './entry'
import { costTotals } from './totals'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

/**
 * The given fields are spread last, so a test can replace the title and amount. An edit answers
 * with a bare entry that has no `rows`; throwing there narrows the type to that of a new entry.
 */
const save = async (fields: object) => {
  const saved = await shop.invoke('costs:save', { title: 'Aluguel', amount: 100, ...fields })
  if (!('rows' in saved)) throw new Error('Not a new entry.')
  return saved
}
const everyEntry = () => shop.db.prepare('SELECT * FROM cost_entries').all()

test('a year of rent, and one month of it taken out again', async () => {
  const { group, rows } = await save({ recurrence: 'monthly', installmentCount: 12, entryDate: '2026-01-31' })
  // Months are counted from the first date, not from the previous entry: February 31 rolls over to
  // March 3, yet the next one is March 31 again.
  expect(rows.map(row => `${row.installment_number} ${row.entry_date}`).slice(0, 4)).toEqual([
    '1 2026-01-31',
    // February has no 31st.
    '2 2026-03-03',
    '3 2026-03-31',
    '4 2026-05-01',
  ])
  expect(rows[0]).toMatchObject({ amount: 100, fixed_variable: 'fixed', payment_method: 'cash', installment_count: 12 })
  // Twelve entries with the whole 100 each make 1200. The last falls on 2026-12-31, which counts
  // because both ends of the period belong to it.
  expect(costTotals('2026-01-01', '2026-12-31')).toEqual({ expenses: 1200, waste: 0 })

  // An id takes out one month, the group whatever is still active of the series: 12 - 1 = 11.
  // After that the group finds nothing, and the removal refuses instead of answering with a count
  // of 0.
  await shop.invoke('costs:delete-safe', { id: rows[1]!.id })
  expect(costTotals('2026-01-01', '2026-12-31').expenses).toBe(1100)
  expect(await shop.invoke('costs:delete-safe', { group })).toMatchObject({ count: 11, restoredItems: 0 })
  await expect(shop.invoke('costs:delete-safe', { group })).rejects.toThrow('já removido')
  expect(costTotals('2026-01-01', '2026-12-31').expenses).toBe(0)
})

// The first case meets the ceiling of 120 entries, the second falls back to one entry because no
// count was sent. Waste ignores both the recurrence and the payment method it is sent. The last
// case sends column names, and its 3 installments have no effect without a recurrence.
test.each([
  [
    { recurrence: 'installment', installmentCount: 500 },
    { count: 120, recurrence: 'installment', method: 'cash' },
  ],
  [{ recurrence: 'monthly' }, { count: 1, recurrence: 'monthly', method: 'cash' }],
  [
    { kind: 'waste', recurrence: 'monthly', installmentCount: 5, paymentMethod: 'pix' },
    { count: 1, recurrence: 'one_time', method: 'other' },
  ],
  [
    { payment_method: 'boleto', installments: 3 },
    { count: 1, recurrence: 'one_time', method: 'boleto' },
  ],
])('%o is stored as %o', async (sent, expected) => {
  const { count, rows } = await save(sent)
  const { recurrence, payment_method: method, entry_date } = rows[0]!
  expect({ count, recurrence, method }).toEqual(expected)
  expect(entry_date).toBe('2026-03-10')
})

// Every refusal must come before the first insert, hence the empty table afterwards. February 31
// has the form of a date but is no day of the calendar; an unknown id must not turn into a new
// entry.
test.each([
  [{ amount: 0 }, 'Informe um valor maior que zero.'],
  [{ amount: -5 }, 'Informe um valor maior que zero.'],
  [{ amount: 'doze' }, 'Informe um valor maior que zero.'],
  [{ title: ' ', reason: '' }, 'Informe a descrição da despesa.'],
  [{ title: '', kind: 'waste' }, 'Informe o motivo do desperdício.'],
  [{ entryDate: '2026-02-31' }, 'Informe uma data válida.'],
  [{ entryDate: '0055-07-08' }, 'Informe uma data válida.'],
  [{ id: 99 }, 'Lançamento não encontrado ou já removido.'],
])('%o is refused', async (sent, refusal) => {
  await expect(save(sent)).rejects.toThrow(refusal)
  expect(everyEntry()).toEqual([])
})

test('an edit changes one entry and not what it belongs to', async () => {
  const { rows, group } = await save({ recurrence: 'installment', installmentCount: 2 })
  const { id } = rows[1]!
  // The kind is sent as waste to show that the stored one wins. `includeInReport` is left out, and
  // what is left out counts as switched on.
  const changed: CostFields = {
    id,
    title: 'Aluguel novo',
    amount: 120,
    entryDate: '2026-04-15',
    kind: 'waste',
    includeInProfit: false,
  }
  expect(await shop.invoke('costs:save', changed)).toMatchObject({
    id,
    title: 'Aluguel novo',
    amount: 120,
    entry_date: '2026-04-15',
    kind: 'expense',
    recurrence_group: group,
    installment_number: 2,
    include_in_profit: 0,
    include_in_report: 1,
  })
  // An edit looks for active entries only, so a removed one cannot be changed or brought back by
  // saving it.
  await shop.invoke('costs:delete', { id })
  await expect(shop.invoke('costs:save', changed)).rejects.toThrow('já removido')
})

test('the list finds what was written, and adds up all of it', async () => {
  await save({ title: 'Taxa de 10%', category: 'Banco' })
  await save({ title: 'Taxa de 100 reais', amount: 50, entryDate: '2026-02-01', includeInProfit: false })
  await save({ kind: 'waste', title: 'Copo quebrado', amount: 7 })
  const titles = async (filter: object) => (await shop.invoke('costs:list', filter)).rows.map(({ title }) => title)
  // Two entries share March 10, and there the higher id comes first; the one of February 1
  // follows.
  expect(await titles({})).toEqual(['Copo quebrado', 'Taxa de 10%', 'Taxa de 100 reais'])
  // The percent sign is searched for as a character. As a wildcard it would find "Taxa de 100
  // reais" too.
  expect(await titles({ search: '10%' })).toEqual(['Taxa de 10%'])
  // The term matches the category, and the accent makes no difference.
  expect(await titles({ search: 'bánco' })).toEqual(['Taxa de 10%'])
  expect(await titles({ kind: 'expense', dateTo: '2026-02-28' })).toEqual(['Taxa de 100 reais'])
  // The second page holds one row, but the sums cover both expenses: 100 + 50 = 150, of which 100
  // counts towards the profit.
  expect(await shop.invoke('costs:list', { kind: 'expense', pageSize: 1, page: 2 })).toMatchObject({
    rows: [{ title: 'Taxa de 100 reais' }],
    total: 2,
    pages: 2,
    amount: 150,
    counted: 100,
  })
})

test('the report sums up the costs, and the drawers by the days of the shop', async () => {
  await save({ category: 'Loja' })
  await save({ amount: 30, includeInProfit: false, entryDate: '2026-02-28' })
  // Left out of the report, this waste is missing from the categories below, yet its 8 stays in
  // the summary and the month, which go by `include_in_profit`.
  await save({ kind: 'waste', title: 'Leite', amount: 8, includeInReport: false })
  const cash_session_id = insertRow(shop.db, cashSessions, {
    operator_name: 'Juliana',
    register_code: 'CX-1',
    device_name: 'Balcão',
    opened_at: '2026-02-28T12:00:00.000Z',
  })
  const move = (created_at: string, amount: number, fields: object = {}) =>
    insertRow(shop.db, cashMovements, { cash_session_id, type: 'withdrawal', amount, created_at, ...fields })
  // 22:30 of the last day of February, and of the last day of March.
  move('2026-03-01T01:30:00.000Z', 5)
  move('2026-04-01T01:30:00.000Z', 40, { purpose_code: 'purchase', supplier_name: 'Padaria' })
  move('2026-03-05T12:00:00.000Z', 60, { purpose_code: 'customer_refund', created_by_name: 'Rita' })
  move('2026-03-05T13:00:00.000Z', 20, { type: 'supply' })

  const report = await shop.invoke('costs:dashboard', { dateFrom: '2026-03-01', dateTo: '2026-03-31' })
  // The withdrawals are 40 + 60; the 5 still belongs to February. A customer refund has no label
  // of its own among the purposes of the costs and is shown as "Outro".
  expect(report).toMatchObject({
    summary: { expenses: 100, waste: 8, total: 108, expense_count: 1, waste_count: 1, withdrawals: 100, supplies: 20 },
    categories: [{ kind: 'expense', category: 'Loja', count: 1, amount: 100 }],
    paymentMethods: [{ payment_method: 'cash', count: 1, amount: 100 }],
    monthly: [{ period_key: '2026-03', expenses: 100, waste: 8 }],
    cashPurposeCategories: [
      { purpose_label: 'Outro', amount: 60 },
      { purpose_label: 'Compra', amount: 40 },
    ],
  })
  // Newest first, by the moment of the movement and not by the order of writing.
  expect(report.cashMovements.map(({ amount }) => amount)).toEqual([40, 20, 60])
  // The movement names nobody who made it, so the operator of its drawer session stands in.
  expect(report.cashMovements[0]).toMatchObject({
    destination: 'Padaria',
    created_by: 'Juliana',
    cash_label: 'Caixa CX-1 • Balcão',
    movement_type: 'Sangria / saída',
    payment_method_label: 'Dinheiro',
  })
  // Two per page leave the third movement for page 2. Turning pages must not change the summary.
  const next = await shop.invoke('costs:dashboard', { ...report.period, page: 2, pageSize: 2 })
  expect([next.cashMovements.map(({ amount }) => amount), next.summary]).toEqual([[60], report.summary])
  // Without dates the period runs from the first of the current month to today.
  expect((await shop.invoke('costs:dashboard', {})).period).toEqual({ dateFrom: '2026-03-01', dateTo: '2026-03-10' })
})

test.each([
  'costs:list',
  'costs:save',
  'costs:delete',
  'costs:dashboard',
  'costs:save-stock-waste',
  'costs:delete-safe',
] as const)('%s asks for the right to the finances', async channel => {
  // This login replaces Rita's. The empty request would fail for other reasons in `costs:save`, so
  // getting this message shows that the right is checked before the fields.
  shop.login(julianaPin)
  await expect(shop.invoke(channel, {})).rejects.toThrow(
    'Seu funcionário não tem permissão para esta operação financeira.',
  )
})
