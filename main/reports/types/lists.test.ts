/*
 * Runs reports by their type against a shop opened anew for each test and compares rows, sums and
 * notes. Most tests write straight into the database, so that odd times, texts and amounts can be
 * set; the one about returned goods sells and takes back through the program. Unless a test gives
 * other dates, `ask` looks at 1 to 10 March 2026.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ReportRequest } from '../../../common/reports/request'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { deviceFingerprint, setSetting } from '../../frame/settings'
import { knownCustomer, sell, takeBack } from '../../returns/money/money-fixtures'
import { stockProduct } from '../../sale/sale-fixtures'
import { runReport } from './run'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

const ask = (type: string, request: ReportRequest = {}) =>
  runReport({ type, dateFrom: '2026-03-01', dateTo: '2026-03-10', ...request })

test('a list that leaves something out says so, and its sums cover all', () => {
  // The recursive query counts from 1 to 1200 and gives as many sales, each with one withdrawal:
  // more than the longest list below, which ends at 1000.
  shop.db.exec(`INSERT INTO cash_sessions (id, operator_name, opened_at) VALUES (1, 'Rita', '2026-03-10T12:00:00.000Z');
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 1200)
    INSERT INTO sales (number, subtotal, total, payment_method, cash_session_id, created_at, business_date)
      SELECT 'V' || n, 2, 2, 'cash', 1, '2026-03-10T12:00:00.000Z', '2026-03-10' FROM numbers;
    INSERT INTO cash_movements (cash_session_id, type, amount, created_at)
      SELECT 1, 'withdrawal', 1, created_at FROM sales`)
  // Takes the length of the list, the first figure of the summary and the first note, which is
  // undefined where nothing was left out.
  const cut = (type: string) => {
    const { rows, summary, selectedFilters } = ask(type)
    return [rows.length, summary[0]!.value, selectedFilters?.[0]?.value]
  }
  const covers = 'Os totais consideram o período inteiro.'
  expect(cut('sales')).toEqual([500, 1200, `500 de 1.200 vendas. ${covers}`])
  expect(cut('orders')).toEqual([1000, 1200, `1.000 de 1.200 pedidos. ${covers}`])
  expect(cut('cash_movements')).toEqual([1000, 1200, `1.000 de 1.200 movimentações. ${covers}`])
  expect(cut('cash')).toEqual([1, 1, undefined])
})

test('what brought most is named, however little of it was sold', () => {
  // Each Bala line sells 2 pieces for 2 in all, Cofre 1 piece for 900: 200 × 2 + 900 gives the
  // sale's 1300. By pieces Cofre comes behind all the others and drops off the rows, by revenue it
  // comes first.
  shop.db.exec(`INSERT INTO sales (id, number, subtotal, total, payment_method, created_at, business_date)
      VALUES (1, 'V1', 1300, 1300, 'cash', '2026-03-10T12:00:00.000Z', '2026-03-10');
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 200)
    INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total) SELECT 1, 'Bala ' || n, 2, 1, 0, 2 FROM numbers;
    INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total) VALUES (1, 'Cofre', 1, 900, 0, 900)`)
  for (const type of ['best_sellers', 'daily']) {
    const { rows, greatest } = ask(type)
    expect(rows.some(({ name }) => name === 'Cofre')).toBe(false)
    expect(greatest?.[0]).toMatchObject({ name: 'Cofre', revenue: 900 })
  }
})

test('a table where people sit is an order, unless one person was asked for', () => {
  // At half past ten at night on the 9th, by the shop's clock.
  shop.db.exec(`INSERT INTO restaurant_tables (id, code, name, status, total, opened_at, created_at, updated_at)
    VALUES (7, '', 'Varanda', 'occupied', 80, '2026-03-10T01:30:00.000Z', '', '')`)
  // 01:30 UTC on the 10th is 22:30 on the 9th three hours west, so days cut by UTC would miss the
  // table.
  const ninth = { dateFrom: '2026-03-09', dateTo: '2026-03-09' }
  // A list of names leaves the table in, while the single `operatorId` of the next request takes
  // it out.
  expect(ask('orders', { ...ninth, operatorNames: ['Juliana'] }).rows).toEqual([
    expect.objectContaining({ id: 'table-7', number: 'Varanda', business_date: '2026-03-09', total: 80 }),
  ])
  expect(ask('orders', { ...ninth, operatorId: 2 }).rows).toEqual([])
})

test('drawers of the period: by their own day, also one of another computer', () => {
  // These hours are a fallback: Bia's drawer has none of its own and shows 19:00–01:00, Ana's
  // keeps the 22:00–06:00 saved with it.
  setSetting('work_shift_schedule_json', JSON.stringify({ night: { start: '19:00', end: '01:00' } }))
  shop.db
    .prepare(
      `INSERT INTO cash_sessions (id, device_fingerprint, operator_name, work_shift, shift_start, shift_end, status,
         expected_amount, closing_amount, difference, opened_at)
       VALUES (1, ?, 'Ana', 'night', '22:00', '06:00', 'open', NULL, NULL, NULL, '2026-03-11T01:30:00.000Z'),
         (2, 'another', 'Bia', 'night', '', '', 'closed', 90, 80, -10, '2026-03-10T15:00:00.000Z'),
         (3, 'another', 'Caio', 'night', '', '', 'closed', 1, 1, 0, '2026-03-11T03:30:00.000Z')`,
    )
    .run(deviceFingerprint())
  // Caio's drawer opened at 03:30 UTC, which is 00:30 on the 11th by the shop's clock, and falls
  // out; Ana's, at 01:30 UTC, still belongs to the 10th. `grossTotal` is null for the other
  // computer's drawer, but 0 for this one's without sales.
  expect(ask('cash').rows).toMatchObject([
    { operator: 'Bia', schedule: '19:00–01:00', expected: 90, closing_amount: 80, difference: -10, grossTotal: null },
    { operator: 'Ana', schedule: '22:00–06:00', expected: 0, grossTotal: 0 },
  ])
  const shifts = ask('shifts', { workShifts: ['night'] })
  // The third row is the night's: Bia's and Ana's drawers make 2, of which Ana's is still open.
  expect(shifts.rows[2]).toMatchObject({ schedule: '19:00–01:00', sessions: 2, open_cash: 1 })
  expect(shifts.selectedFilters).toEqual([{ label: 'Caixas', value: expect.stringContaining('só para as vendas') }])
})

test('what goods cost besides their purchase, by its name, and what the whole sale was charged on top', () => {
  // The blank label has to come out under a general name, and the two spellings of Caixa stay
  // apart.
  const costs = [
    { label: 'Caixa', amount: 1.5 },
    { label: ' ', amount: 2 },
    { label: 'caixa', amount: 1 },
  ]
  shop.db.exec(`INSERT INTO sales (id, number, subtotal, total, surcharge_percent, surcharge_amount, surcharge_category,
      payment_method, created_at) VALUES (1, 'V1', 110, 110, 10, 10, 'freight', 'pix', '2026-03-10T15:00:00.000Z')`)
  const line = shop.db.prepare(`INSERT INTO sale_items
    (sale_id, description, quantity, unit_price, cost, total, additional_costs_json) VALUES (1, ?, 1, 110, 40, ?, ?)`)
  line.run('Bolo', 110, JSON.stringify(costs))
  // Text that is no JSON must count as no costs instead of failing the whole report.
  line.run('Vela', 0, 'not a list')
  const { summary, rows } = ask('sales')
  // The freight of 10 is inside the total of 110, so gross revenue is 110 − 10 = 100.
  expect(
    summary.filter(({ label }) => /^Custo: |^Frete|bruto/.test(label)).map(({ label, value }) => [label, value]),
  ).toEqual([
    ['Faturamento bruto', 100],
    ['Frete / entrega', 10],
    ['Custo: Outro custo', 2],
    ['Custo: Caixa', 1.5],
    ['Custo: caixa', 1],
  ])
  expect(rows).toMatchObject([{ gross_total: 100, surcharge_type: 'Frete / entrega', payment_label: 'pix' }])
  // Revenue is the line's 110 less the 10 of freight, and profit is 100 − 40 of purchase cost; the
  // 4.5 of additional costs is not taken off here.
  expect(ask('best_sellers').rows[0]).toMatchObject({ name: 'Bolo', revenue: 100, profit: 60 })
})

test('of goods that came back no packaging is counted, in the sum nor by its name', async () => {
  await shop.invoke('cash:open', { openingAmount: 0 })
  // A fixed cost counts per piece: 4 pieces at 2 make 8, and 6 once one has come back.
  const extra_costs_json = JSON.stringify([{ label: 'Caixa', type: 'fixed', value: 2 }])
  const items = [{ id: stockProduct({ price: 10, extra_costs_json }), quantity: 4 }]
  const sale = await sell(shop, { items, customerId: knownCustomer('Ana') }, 40)
  const costs = () =>
    ask('sales')
      .summary.filter(({ label }) => /^Custo: |^Custos adicionais/.test(label))
      .map(({ value }) => value)
  expect(costs()).toEqual([8, 8])
  // Wherever costs lead from what was sold to the profit.
  for (const type of ['daily', 'cash'])
    expect(ask(type).summary).toContainEqual({ label: 'Custos adicionais dos produtos', value: 8, type: 'money' })
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })).items
  await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  expect(costs()).toEqual([6, 6])
})

test('the stock of a combo is counted where its components are', () => {
  // The combo's own stock of 3 must not be valued, or 3 × 20 would add 60 to the cost. Its margin
  // is 50 − 20 − 5 of tax, divided by 50: 50%.
  stockProduct({ name: 'Cesta', price: 50, cost: 20, stock: 3, recipe_enabled: 1, tax_rate: 10 })
  stockProduct({ name: 'Vela', price: 0, cost: 2, stock: 1, min_stock: 4 })
  stockProduct({ name: 'Entrega', product_type: 'service' })
  const { summary, rows } = ask('products')
  expect(summary.map(({ value }) => value)).toEqual([1, 1, 2, 0, 1, 1])
  // The match holds for the length too, so the service has no row. Vela sells for 0, where a
  // margin would divide by zero; it is given as 0.
  expect(rows).toMatchObject([
    { name: 'Vela', stock_kind: 'Produto', cost_value: 2, net_margin: 0 },
    {
      name: 'Cesta',
      stock_kind: 'Combo • montável',
      cost_value: null,
      gross_profit: 30,
      net_profit: 25,
      net_margin: 50,
    },
  ])
})
