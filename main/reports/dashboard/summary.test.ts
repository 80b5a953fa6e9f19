/*
 * Asks for the dashboard as the page does and checks its figures against sales whose sums can be
 * done by hand. Some tests write rows straight into the database, to reach states and dates of
 * their choice; others sell, cancel and take back through the shop, to see that later changes
 * show. The clock stands still unless a test moves it. Each test has a shop of its own, closed
 * afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { FullDashboard } from '../../../common/reports/dashboard'
import type { CashSessionSummary } from '../../../common/selling/cash'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { takeOverOpenCashSession } from '../../cash/sessions'
import { sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'
import { knownCustomer, sell, takeBack } from '../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { comparedDays } from './days'

let shop: Shop
beforeEach(async () => {
  // In São Paulo it is 20:30, so the business day is still 31 March.
  shop = await openTill({ at: '2026-03-31T23:30:00Z' })
})
afterEach(() => shop.close())

type Sale = Partial<RowOf<typeof sales>>
let number = 0
/**
 * Half of the total is profit unless `sale` says otherwise, as its columns come last and win.
 */
const sold = (day: string, total: number, sale: Sale = {}) =>
  insertRow(shop.db, sales, {
    number: String(++number),
    business_date: day,
    created_at: `${day}T12:00:00.000Z`,
    payment_method: 'cash',
    subtotal: total,
    gross_total: total,
    net_profit: total / 2,
    total,
    ...sale,
  })

/**
 * Logs in as Rita each time, because a cashier would get the restricted answer without figures.
 */
async function summary(request = {}): Promise<FullDashboard> {
  shop.login(ritaPin)
  return (await shop.invoke('dashboard:summary', request)) as FullDashboard
}

// Each row of this day differs in what it counts for: money that came in, an order, revenue, or
// none of these.
test('what came in, what was sold and what is under way are three sums', async () => {
  const today = '2026-03-31'
  sold(today, 100, { operator_name: 'Bia', cash_session_id: 1, surcharge_amount: 5 })
  // Sold on credit: an order and revenue, but no money that came in.
  sold(today, 30, { status: 'credit_receivable', sale_origin: 'credit_sale', fulfillment_type: 'Delivery' })
  // A paid debt is the reverse: it came in, 100 + 7 = 107, but is no order and no new revenue.
  sold(today, 7, { sale_type: 'credit_receipt', sale_origin: 'credit_receipt', cash_session_id: 1 })
  // The capital letter matters: the status has to be recognised as cancelled however it is
  // written.
  sold(today, 5, { status: 'Cancelled', sale_channel: 'online' })
  sold(today, 3, { status: 'preparing' })
  sold(today, 0, { status: 'imported_debt', sale_type: 'manual_debt' })
  sold('2026-03-30', 50)
  sold('2026-02-28', 40)
  sold('2025-12-24', 400)
  // 01:00 UTC on 1 April is 22:00 on 31 March in the shop.
  shop.db.exec(`
    INSERT INTO restaurant_tables (code, name, status, opened_at, created_at, updated_at)
      VALUES ('1', 'Mesa 1', 'occupied', '2026-04-01T01:00:00.000Z', '', ''), ('2', 'Mesa 2', 'available', '', '', '')`)

  const { management, ordersToday, recent, ...top } = await summary()
  expect(top).toMatchObject({ revenue: 107, saleCount: 2, profit: 53.5, businessDate: today })
  // The imported debt is no order, so 4 are recorded. Less 2 completed and 1 cancelled, plus the
  // open table, 2 are in progress.
  expect(ordersToday).toMatchObject({
    recorded: 4,
    total: 5,
    completed: 2,
    cancelled: 1,
    inProgress: 2,
    openTables: 1,
    revenue: 130,
    averageTicket: 65,
  })
  // The counter has two orders but only 100 of revenue, as the one being prepared doesn't count
  // yet.
  expect(ordersToday.channels.map(({ code, total, revenue }) => [code, total, revenue])).toEqual([
    ['counter', 2, 100],
    ['table', 1, 0],
    ['pickup', 0, 0],
    ['delivery', 1, 30],
    ['online', 1, 0],
  ])
  // Last written first, not by business day: the sale of December was inserted last.
  expect(recent.map(({ total }) => total)).toEqual([400, 40, 50, 30, 100])

  const { comparisons, bestMonth, cashRanking, operatorRanking, financialSummary } = management.analytics
  // From 50 to 130 is a rise of 160%.
  expect(comparisons.today).toMatchObject({ revenue: 130, saleCount: 2, previousRevenue: 50, revenueChange: 160 })
  // 130 + 50 = 180 in March, from three sales against one in February.
  expect(comparisons.month).toMatchObject({ revenue: 180, previousRevenue: 40, saleCountChange: 200 })
  expect(bestMonth).toEqual({ period_key: '2025-12', sale_count: 1, revenue: 400, profit: 200 })
  // The sale on credit has no cash session, so it forms a second group with a session count of 0.
  expect(cashRanking).toMatchObject([
    { rank: 1, revenue: 100, session_count: 1, is_current: true },
    { rank: 2, revenue: 30, session_count: 0, is_current: true },
  ])
  expect(operatorRanking.map(row => [row.operator_name, row.revenue])).toEqual([
    ['Bia', 100],
    ['Operador', 30],
  ])
  // Whatever took half of it, the profit is that of the sales.
  expect(financialSummary).toMatchObject({ gross: 125, surcharges: 5, revenue: 130, realProfit: 65 })
  expect(management.openCashRows).toMatchObject([{ operator_name: 'Juliana', sale_count: 2, online: true }])
  expect(management.shiftBreakdown.map(({ revenue }) => revenue)).toEqual([130, 0, 0, 0])
  expect((await summary({ period: 'custom', date: '2026-03-30' })).revenue).toBe(50)
  // There is no 30 February, so the request falls back to today.
  expect((await summary({ period: 'custom', date: '2026-02-30' })).selectedDate).toBe(today)
})

test('goods that came back are sold no more, and an old best month knows it', async () => {
  const shirt = stockProduct({ price: 50, cost: 20 })
  const sale = await sell(shop, { items: [{ id: shirt, quantity: 2 }], customerId: knownCustomer('Ana') }, 100)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })).items
  await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  // One of two shirts is left: 50 of revenue, less 20 of cost, is 30 of profit.
  const half = await summary()
  expect(half).toMatchObject({ revenue: 50, profit: 30 })
  expect(half.management.analytics.bestMonth).toEqual({ period_key: '2026-03', sale_count: 1, revenue: 50, profit: 30 })
  await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  const { ordersToday, management } = await summary()
  // The order remains recorded, but once everything came back it counts as cancelled and no longer
  // as completed.
  expect(ordersToday).toMatchObject({ recorded: 1, completed: 0, cancelled: 1, inProgress: 0 })
  // March was the only month with sales, and nothing of it is left.
  expect(management.analytics.bestMonth).toBeNull()
})

test('the turn says what its drawer says, also when something came back', async () => {
  const id = stockProduct({ price: 50, cost: 20 })
  const sale = await sell(shop, { items: [{ id, quantity: 2 }], customerId: knownCustomer('Ana') }, 100)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })).items
  await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  shop.login(ritaPin)
  takeOverOpenCashSession()
  const drawer = (await shop.invoke('cash:summary', {})) as CashSessionSummary
  // One of the two pieces came back, yet the turn still shows the full 100, unlike the figures of
  // the day, which are net.
  expect(drawer).toMatchObject({ salesTotal: 100, saleCount: 1 })
  expect(await summary()).toMatchObject({ shiftRevenue: drawer.salesTotal, shiftSaleCount: drawer.saleCount })
})

test("what happens to last week's sales shows at once, and may make another month the best", async () => {
  sold('2026-02-10', 90)
  const id = stockProduct({ price: 20, cost: 8 })
  const sale = await sell(shop, { items: [{ id, quantity: 5 }], customerId: knownCustomer('Ana') }, 100)
  const other = await sell(shop, { items: [{ id, quantity: 1 }] }, 20)
  // A week on, 31 March is the last day of the week before, and 10 February lies outside the 30
  // days, so `days[0]` is 31 March.
  shop.clock.set('2026-04-07T23:30:00Z')
  const shown = async () => {
    const { comparisons, days, bestMonth } = (await summary()).management.analytics
    return [comparisons.week.previousRevenue, days[0]?.revenue, bestMonth?.period_key, bestMonth?.revenue]
  }
  expect(await shown()).toEqual([120, 120, '2026-03', 120])
  await cancel(shop, other.id)
  // The cancelled 20 is gone from all three places at once.
  expect(await shown()).toEqual([100, 100, '2026-03', 100])
  const items = [{ productId: id, quantity: 4, unitPrice: 20 }]
  const { items: lines } = await shop.invoke('sales:update-items', {
    saleId: sale.id,
    items,
    pin: ritaPin,
    reason: 'Quantidade errada',
  })
  // Four pieces at 20 make 80, which is less than February's 90, so the best month changes.
  expect(await shown()).toEqual([80, 80, '2026-02', 90])
  await takeBack(shop, sale.id, { items: [{ saleItemId: Number(lines[0]!.id), quantity: 1 }] })
  // The return takes another 20 off March and leaves February as it is.
  expect(await shown()).toEqual([60, 60, '2026-02', 90])
})

test('bills and debts are those that somebody still owes', async () => {
  // 1 is already paid on every account, so what is owed is the amount less 1.
  const due = (type: string, amount: number, rest = "'open', '', '2026-03-10'") =>
    shop.db.exec(`INSERT INTO accounts (type, description, amount, paid_amount, status, deleted_at, due_date, created_at,
      updated_at) VALUES ('${type}', '', ${amount}, 1, ${rest}, '', '')`)
  due('receivable', 11)
  due('receivable', 21, "'overdue', '', '2026-02-10'")
  due('payable', 31, "'partial', NULL, '2026-03-31'")
  due('payable', 41, "'open', '2026-03-01', '2026-03-31'")
  due('payable', 51, "'paid', '', '2026-03-31'")
  // 10 + 20 are owed by customers, of which 10 fall due in March. The bill marked as deleted and
  // the paid one are left out; a null `deleted_at` counts as not deleted, just like an empty one.
  expect(await summary()).toMatchObject({ receivable: 30, receivableMonth: 10, payableMonth: 30 })
})

test('what nobody supplies yet adds no supplier to the shopping list', async () => {
  stockProduct({ name: 'Sal', stock: 0 })
  const { purchasePlan } = await summary()
  expect(purchasePlan).toMatchObject({ totalItems: 1, withoutSupplierItems: 1, supplierCount: 0 })
})

test('a reminder falls due while nobody writes anything', async () => {
  // At 20:30 the reminder is still 24 and a half hours away, just beyond the day that is looked
  // ahead.
  shop.db.exec(`INSERT INTO reminders (title, due_at, created_at, updated_at)
    VALUES ('Padeiro', '2026-04-02T00:00:00.000Z', '', '')`)
  expect(await summary()).toMatchObject({ reminders: 0, businessNow: '31/03/2026, 20:30:00' })
  shop.clock.advance(31 * 60_000)
  // Asked directly, without another login, so that only the clock has moved. 31 minutes later the
  // reminder is less than 24 hours away.
  const later = await shop.invoke('dashboard:summary', {})
  expect(later).toMatchObject({ reminders: 1, businessNow: '31/03/2026, 21:01:00' })
})

test('a cashier gets no figure, whatever is asked', async () => {
  sold('2026-03-31', 100)
  shop.login(julianaPin)
  // `toEqual` and not `toMatchObject`: a figure that slipped into the answer would fail the test.
  expect(await shop.invoke('dashboard:summary', { period: 'month' })).toEqual({
    restricted: true,
    management: null,
    scope: 'operator_cash',
    businessDate: '2026-03-31',
    selectedDate: '2026-03-31',
    businessTimezone: 'America/Sao_Paulo',
    businessNow: '31/03/2026, 20:30:00',
  })
  for (const channel of ['performance:insights', 'reports:print'] as const)
    await expect(shop.invoke(channel)).rejects.toThrow('Somente administrador ou gerente pode')
})

// The earlier span has as many days as the current one, up to the length of its month: 31 days of
// March meet 28 of February, and 30 meet 29 in a leap year. January looks back into the year
// before.
test.each([
  ['2026-03-31', '2026-02-01', '2026-02-28'],
  ['2026-01-05', '2025-12-01', '2025-12-05'],
  ['2024-03-30', '2024-02-01', '2024-02-29'],
])('the month up to %s follows %s to %s', (day, from, to) => {
  expect(comparedDays(day).month.before).toEqual({ from, to })
})
