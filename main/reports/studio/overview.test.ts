/*
 * Runs the studio overview against a shop opened afresh for each test and compares the whole
 * picture with figures that can be worked out by hand. Some sales are written straight into the
 * tables, which allows any day and amount; others go through the till, so that payments, credit
 * and returns leave their usual traces. The clock stands at an hour when the UTC date is already
 * the next one, so a report that took the UTC date for the shop's would miss the day. Each request
 * is made after logging in with Rita's PIN.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { StudioRequest } from '../../../common/reports/studio'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { saleItems, sales } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { insertRow } from '../../database/write-row'
import { setSettings } from '../../frame/settings'
import { books, knownCustomer, sell, takeBack } from '../../returns/money/money-fixtures'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import { cancel, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'

/**
 * Opened before each test and closed after it, so no test sees the rows of another.
 */
let shop: Shop
beforeEach(async () => {
  // Half past eight in the evening: in UTC it is tomorrow.
  shop = await openTill({ at: '2026-03-15T23:30:00Z' })
  // In the shop this is 21:30 on the fifteenth. The session belongs to that day although its
  // stored date says the sixteenth.
  shop.db.exec("UPDATE cash_sessions SET opened_at = '2026-03-16T00:30:00.000Z'")
})
afterEach(() => shop.close())

const today = { dateFrom: '2026-03-15', dateTo: '2026-03-15' }
/**
 * Logs in on each call, so a test may have worked as somebody else before. Afterwards the login
 * stays with Rita.
 */
async function studio(request: StudioRequest = today) {
  shop.login(ritaPin)
  return shop.invoke('reports:studio-overview', request)
}

type Sale = Partial<RowOf<typeof sales>>
/**
 * Runs on through the whole file, so a sale's number is not used twice.
 */
let number = 0
/**
 * Writes a sale and one line without going through the till. No sale_payments row is made, so such
 * sales show in the figures of sales but bring nothing to the ledger. The sale's profit is set to
 * half its total, whatever the line says. 17:20 UTC is the 14:20 of business_time.
 */
function sold(day: string, total: number, sale: Sale = {}, line: Partial<RowOf<typeof saleItems>> = {}): number {
  const sale_id = insertRow(shop.db, sales, {
    number: String(++number),
    business_date: day,
    business_time: '14:20:00',
    created_at: `${day}T17:20:00.000Z`,
    payment_method: 'cash',
    subtotal: total,
    gross_total: total,
    net_profit: total / 2,
    total,
    ...sale,
  })
  // The line's own profit follows from its cost of 1 for each piece, apart from the net_profit of
  // the sale. A test can thus tell which of the two a figure was made from.
  insertRow(shop.db, saleItems, {
    sale_id,
    description: 'Avulso',
    quantity: 1,
    unit_price: total,
    cost: 1,
    total,
    ...line,
  })
  return sale_id
}

// The period is the fourteenth and fifteenth, with sales of 30 and 100. The one before is the
// twelfth and thirteenth, with 20 and 50.
test('a period stands beside the one before, and says who sold what', async () => {
  shop.db.exec(`INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (1, 'Moinho', '', '')`)
  const bread = stockProduct({
    name: 'Pão',
    category: 'Padaria',
    sku: 'P1',
    supplier_id: 1,
    price: 1,
    cost: 1,
    stock: 5,
  })
  // Sold below zero on purpose: the units in stock and their value treat that differently, as the
  // inventory shows at the end.
  const cake = stockProduct({ name: 'Bolo', category: 'Padaria', price: 10, cost: 4, stock: -2 })
  sold(
    '2026-03-15',
    100,
    { cash_session_id: 1, operator_name: 'Bia' },
    { product_id: bread, description: 'Pão', quantity: 10 },
  )
  // The surcharge is part of the 30, so 27 of it is gross. The capital letter in Table must not
  // keep the sale out of the tables' channel. An empty business_time makes the hour come from
  // created_at.
  const service = { surcharge_amount: 3, fulfillment_type: 'Table', business_time: '' }
  sold('2026-03-14', 30, service, { product_id: cake, description: 'Bolo' })
  sold('2026-03-13', 50, {}, { product_id: cake, description: 'Bolo' })
  sold('2026-03-12', 20)
  // Far outside both periods, and larger than the 200 sold in 2026, so the best month and the best
  // year must come from the whole history.
  sold('2025-12-24', 400)
  // Neither this receipt nor the cancelled sale after it may count. Either would turn the day's
  // revenue of 100 into 109.
  sold('2026-03-15', 9, { sale_type: 'credit_receipt', sale_origin: 'credit_receipt' })
  sold('2026-03-15', 9, { status: 'cancelled' })
  // The daily goal is a fraction of a cent above the 100 sold and still counts as reached. The
  // week from the ninth has 20 + 50 + 30 + 100 = 200 against 130. A goal that is not a number
  // becomes 0 and is not reached.
  setSettings({ sale_goal_daily: 100.004, sale_goal_weekly: 130, sale_goal_monthly: 'x' })

  // The dates are given the wrong way round, and the period comes back in order.
  const overview = await studio({ dateFrom: '2026-03-15', dateTo: '2026-03-14' })
  expect(overview.period).toEqual({
    ...{ dateFrom: '2026-03-14', dateTo: '2026-03-15', days: 2 },
    ...{ previousFrom: '2026-03-12', previousTo: '2026-03-13' },
  })
  // Gross is 130 less the surcharge of 3. The profit is that of the sales, 50 + 15 = 65, which is
  // half of 130 and so a margin of 50 percent. The period before had 50 + 20 = 70.
  expect(overview.summary).toMatchObject({
    ...{
      sales: 2,
      gross: 127,
      surcharges: 3,
      revenue: 130,
      saleProfit: 65,
      realProfit: 65,
      averageTicket: 65,
      marginPercent: 50,
    },
    ...{
      previousSales: 2,
      previousRevenue: 70,
      previousProfit: 35,
      previousAverageTicket: 35,
      saleCountChangePercent: 0,
    },
  })
  expect(overview.trend.map(day => [day.date, day.sales, day.revenue])).toEqual([
    ['2026-03-14', 1, 30],
    ['2026-03-15', 1, 100],
  ])
  // Here the profit comes from the lines: 100 less 10 pieces at 1 is 90, and 30 less 1 is 29. The
  // cake's present cost of 4 plays no part, because the line kept its own.
  expect(overview.topProducts).toEqual([
    {
      id: bread,
      name: 'Pão',
      sku: 'P1',
      barcode: '',
      category: 'Padaria',
      quantity: 10,
      sales: 1,
      revenue: 100,
      profit: 90,
    },
    {
      id: cake,
      name: 'Bolo',
      sku: '',
      barcode: '',
      category: 'Padaria',
      quantity: 1,
      sales: 1,
      revenue: 30,
      profit: 29,
    },
  ])
  // The cake has no supplier, and its revenue goes to a group of its own so that nothing is lost
  // from the sum.
  expect(overview.topSuppliers.map(row => [row.name, row.sales, row.revenue])).toEqual([
    ['Moinho', 1, 100],
    ['Sem fornecedor', 1, 30],
  ])
  expect(overview.categoryDistribution).toEqual([{ name: 'Padaria', quantity: 11, revenue: 130, profit: 119 }])
  // From 50 to 30 is a fall of 20, or 40 percent. Growth from nothing is told as 100, since there
  // is nothing to divide by. Goods sold just in the period before are listed too, with 0 now.
  expect(
    overview.skuComparison.map(row => [
      row.name,
      row.current_revenue,
      row.previous_revenue,
      row.revenue_change_percent,
    ]),
  ).toEqual([
    ['Pão', 100, 0, 100],
    ['Bolo', 30, 50, -40],
    ['Avulso', 0, 20, -100],
  ])
  // The second sale has no business_time, so its 17:00 is the hour written in created_at.
  expect(overview.peakHours).toEqual([
    { hour: '14:00', sales: 1, revenue: 100 },
    { hour: '17:00', sales: 1, revenue: 30 },
  ])
  // A sale without a session goes to the group local, which counts no sessions but keeps the
  // revenue.
  expect(overview.cashGroups).toMatchObject([
    { name: 'Caixa Principal', sessions: 1, revenue: 100 },
    { id: 'local', sessions: 0, revenue: 30 },
  ])
  expect(overview.operatorGroups.map(({ name, revenue }) => [name, revenue])).toEqual([
    ['Bia', 100],
    ['Operador', 30],
  ])
  expect(overview.orderChannels).toMatchObject({
    normal: { orders: 1 },
    tables: { revenue: 30 },
    combined: { revenue: 130 },
  })
  expect([overview.bestMonth, overview.bestYear]).toEqual([
    { period: '2025-12', sales: 1, revenue: 400, average_ticket: 400 },
    { period: '2025', sales: 1, revenue: 400, average_ticket: 400 },
  ])
  // The fifteenth is a Sunday: its week began on the ninth.
  expect(overview.goals.store.map(goal => [goal.start, goal.target, goal.actual, goal.reached])).toEqual([
    ['2026-03-15', 100.004, 100, true],
    ['2026-03-09', 130, 200, true],
    ['2026-03-01', 0, 200, false],
    ['2026-01-01', 0, 200, false],
  ])
  // The units add up to 5 - 2 = 3, but the value leaves out what is below zero: 5 loaves at 1 are
  // 5 in cost and in price.
  expect(overview.inventory).toMatchObject({
    skuCount: 2,
    unitsInStock: 3,
    stockCost: 5,
    stockSaleValue: 5,
    soldUnits: 11,
  })
})

// Forty registered goods at 5 each stand against one sale of 30 without a product. It must come
// first, and still find its 20 of the day before although it has no product id to be found by.
test('goods that nobody registered are compared with the days before, also among many others', async () => {
  for (let at = 0; at < 40; at++) sold('2026-03-15', 5, {}, { product_id: stockProduct({ name: `Bala ${at}` }) })
  sold('2026-03-15', 30)
  sold('2026-03-14', 20)
  const { skuComparison } = await studio()
  expect(skuComparison[0]).toMatchObject({ name: 'Avulso', current_revenue: 30, previous_revenue: 20 })
})

test('what came back is taken off, everywhere but in the ledger of the money', async () => {
  const shirt = stockProduct({ price: 50, cost: 20 })
  // Two shirts at 50, paid with 100. One is given back below, so 50 of revenue is left.
  const sale = await sell(shop, { items: [{ id: shirt, quantity: 2 }], customerId: knownCustomer('Ana') }, 100)
  // The return needs the id of the sale's line, which the detail of the sale tells.
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })).items
  await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })

  const overview = await studio()
  // One shirt is left: 50 less its cost of 20 is 30. The money that came in is still the 100 paid
  // at the till.
  expect(overview.summary).toMatchObject({ sales: 1, revenue: 50, saleProfit: 30, totalIn: 100 })
  expect(overview.payments).toMatchObject([{ name: 'Dinheiro', sales: 1, amount: 50 }])
  expect(overview.topProducts).toMatchObject([{ quantity: 1, revenue: 50, profit: 30 }])
  expect(overview.bestMonth).toMatchObject({ sales: 1, revenue: 50 })
  expect(overview.goals.store[0]).toMatchObject({ actual: 50 })
  // An array given to toMatchObject must have the same length, so this also says that the ledger
  // holds no second entry.
  expect(overview.ledger).toMatchObject([{ category: 'Venda recebida', amount: 100 }])
})

// One day with money from the till, the drawer, costs and accounts, checked against the ledger,
// its sums and the other screens that tell the same figures.
test('money is told from wherever it is written down, on the day of the shop', async () => {
  const ana = knownCustomer('Ana')
  const cake = stockProduct({ price: 40 })
  const credit = { methodCode: 'credit_store', amount: 30 }
  const cash = { methodCode: 'cash', amount: 10 }
  const creditTerms = { adminPin: ritaPin, installments: 1, dueDays: 30, interestPercent: 0 }
  // Of the 40, 10 is paid in cash and 30 goes on credit. The ledger may show the 10 alone, since
  // the credit is not money yet.
  await sell(shop, { items: [{ id: cake, quantity: 1 }], customerId: ana, payments: [cash, credit], creditTerms }, 40)
  shop.login(julianaPin)
  await shop.invoke('cash:movement', { type: 'supply', amount: 5, note: 'Troco' })
  // The middle part of a row, shared by both withdrawals, so that they differ in nothing but their
  // moment.
  const took = "'withdrawal', 8, 'employee_payment', 'Bia'"
  // The first withdrawal is in the last millisecond of the shop's fifteenth, the second in the
  // first of the sixteenth. Account 101 was settled without a payment row. Account 102 says 20
  // paid but has a payment of 25, and the payment is what must count. Account 103 is deleted and
  // has to stay out of every sum.
  shop.db.exec(`
    INSERT INTO cash_movements (cash_session_id, type, amount, purpose_code, employee_name, created_at) VALUES
      (1, ${took}, '2026-03-16T02:59:59.999Z'), (1, ${took}, '2026-03-16T03:00:00.000Z');
    INSERT INTO cost_entries (kind, title, amount, entry_date, payment_method, created_at, updated_at) VALUES
      ('expense', 'Gás', 7, '2026-03-15', 'boleto', '', ''), ('waste', 'Leite', 3, '2026-03-15', 'other', '', '');
    INSERT INTO accounts (id, type, description, amount, paid_amount, due_date, status, paid_at, deleted_at, created_at, updated_at)
      VALUES (101, 'payable', 'Aluguel', 90, 90, '2026-03-10', 'paid', '2026-03-15T20:00:00.000Z', '', '2026-03-01T12:00:00.000Z', ''),
        (102, 'payable', 'Luz', 60, 20, '2026-03-14', 'partial', NULL, '', '2026-03-01T12:00:00.000Z', ''),
        (103, 'payable', 'Água', 60, 0, '2026-03-14', 'open', NULL, '2026-03-02', '2026-03-01T12:00:00.000Z', ''),
        (104, 'receivable', 'Aula', 15, 0, '2026-03-20', 'open', NULL, '', '2026-03-01T12:00:00.000Z', '');
    INSERT INTO account_payments (account_id, amount, payment_date, authorized_by_name, created_at)
      VALUES (102, 25, '2026-03-15', 'Rita', '2026-03-15T12:00:00.000Z')`)

  const overview = await studio()
  // Newest first by the stored moment. The withdrawal is on top because its UTC date is the
  // sixteenth. Sale and supply follow in the order of the sources when their moments are equal.
  expect(overview.ledger.map(entry => [entry.category, entry.payment_method, entry.amount, entry.direction])).toEqual([
    ['Pagamento de funcionário', 'Dinheiro', 8, 'exit'],
    ['Venda recebida', 'Dinheiro', 10, 'entry'],
    ['Suprimento de caixa', 'Dinheiro', 5, 'entry'],
    ['Conta paga', 'Não informado', 90, 'exit'],
    ['Conta paga', 'Não informado', 25, 'exit'],
    ['Despesa', 'Boleto', 7, 'exit'],
    ['Desperdício / perda', 'Outro', 3, 'exit'],
  ])
  // In came 10 + 5 = 15. Out went 8 + 90 + 25 + 7 + 3 = 133, which leaves -118. The open credit of
  // 45 is the 30 of this sale and the 15 of account 104.
  expect(overview.summary).toMatchObject({
    ...{ withdrawals: 8, supplies: 5, movementCount: 2, creditIssued: 30, creditIssuedCount: 1, creditOpen: 45 },
    ...{ operatingExpenses: 7, waste: 3, totalIn: 15, totalOut: 133, balance: -118 },
  })
  // Account 102 has 60 - 25 = 35 open and was due on the fourteenth, so all of it is overdue.
  // Account 104 is due on the twentieth and is not.
  expect(overview.accounts).toMatchObject({
    payableOpen: 35,
    payableOverdue: 35,
    receivableOpen: 45,
    receivableOverdue: 0,
  })
  expect(overview.accounts.rows[0]).toMatchObject({ description: 'Luz', open_balance: 35, overdue: true })
  expect(overview.sessionBalances).toMatchObject([{ cash_label: 'Principal', operator: 'Juliana', status: 'open' }])

  const [two, finance] = [
    await studio({ ...today, ledgerRows: 2 }),
    await shop.invoke('finance:dashboard', { period: 'day' }),
  ]
  // The ids hold the position in the joined list, and that list is shorter with a limit, so they
  // are not compared. The sums must not change with the number of rows.
  expect(two.ledger).toEqual(overview.ledger.slice(0, 2).map(entry => ({ ...entry, ledger_id: expect.any(String) })))
  expect(two.ledgerSummary).toEqual(overview.ledgerSummary)
  const { summary, accounts } = overview
  // The finance dashboard reads the same day by another way. If one side changes its rules alone,
  // this fails.
  expect(finance.summary).toMatchObject({
    ...{ cash_withdrawals: summary.withdrawals, cash_supplies: summary.supplies },
    ...{
      paid_payables: 90 + 25,
      receivable_open: accounts.receivableOpen,
      managed_expenses: summary.operatingExpenses,
    },
  })
  const { totals } = await shop.invoke('credit:summary', {})
  expect(summary).toMatchObject({ creditOpen: totals.open, creditOverdue: totals.overdue })

  // Bia is the one who was paid, not the one who sold or ran the drawer, so the withdrawals with
  // her name don't belong to this filter. Costs and accounts belong to no operator and are left
  // out, which the summary says with a flag.
  const bia = await studio({ ...today, operatorNames: ['Bia'] })
  expect(bia.summary).toMatchObject({ operatingExpenses: 0, waste: 0, unallocatedCostsHidden: true, totalOut: 0 })
  expect([bia.ledger, bia.accounts.rows, bia.costIntegrity]).toEqual([[], [], null])
  // A single name in place of a list must give the same result as the list with that name.
  expect((await studio({ ...today, operatorNames: 'Bia' as never })).summary).toEqual(bia.summary)
})

// The cancelled sale counts for nothing, but its 20 is still in the drawer. The ledger tells it as
// having come in, and the accounts as owed to the customer.
test('what was paid down with a cancelled sale is there until the shop gives it back', async () => {
  const { id } = await sellOnCredit(shop)
  await cancel(shop, id)
  const { summary, ledgerSummary, accounts } = await studio()
  expect([summary.sales, ledgerSummary.totalIn, accounts.payableOpen]).toEqual([0, 20, 20])
  expect(books(shop).drawer).toBe(20)
})

// The product costs 3, so each movement's value is three times its quantity. The last adjustment,
// at 03:10 UTC, is already the shop's next day and must be missing.
test('goods that came and went are told with their lot and what moved them', async () => {
  const milk = stockProduct({ name: 'Leite', cost: 3, stock: 9 })
  // The quotes are part of the value, as it is put straight into the SQL. Lots and the first
  // adjustment share this moment, which is how they are brought together.
  const at = "'2026-03-15T12:00:00.000Z'"
  // Two lots fit the first adjustment, and the one from the bulk entry must be chosen. Its reason
  // names both XML and a sale, yet the lot decides the label. In 'Venda XML' there is no lot, and
  // XML goes before the sale.
  shop.db.exec(`
    INSERT INTO product_batches (product_id, lot_code, source, created_at, updated_at)
      VALUES (${milk}, 'L1', '', ${at}, ''), (${milk}, 'L2', 'bulk_stock_entry', ${at}, '');
    INSERT INTO stock_adjustments (product_id, quantity, reason, user_id, created_at) VALUES
      (${milk}, 5, 'Nota XML da venda', 1, ${at}), (${milk}, -2, 'Venda V1', 2, '2026-03-15T13:00:00.000Z'),
      (${milk}, 0, '', 1, '2026-03-15T14:00:00.000Z'), (${milk}, -1, 'Venda XML', 1, '2026-03-15T15:00:00.000Z'),
      (${milk}, 7, '', 1, '2026-03-16T02:50:00.000Z'), (${milk}, 9, '', 1, '2026-03-16T03:10:00.000Z')`)
  const { stockMovements, stockMovementSummary } = await studio()
  expect(
    stockMovements.map(moved => [moved.direction, moved.source_label, moved.lot_code, moved.movement_value]),
  ).toEqual([
    ['entry', 'Ajuste de estoque', '', 21],
    ['exit', 'Nota fiscal / XML', '', 3],
    ['adjustment', 'Ajuste de estoque', '', 0],
    ['exit', 'Venda', '', 6],
    ['entry', 'Entrada em massa', 'L2', 15],
  ])
  // Entries are 7 + 5 = 12 pieces worth 36, exits 2 + 1 = 3 worth 9. The adjustment of 0 counts as
  // a movement but adds to neither side.
  const moved = { movements: 5, entries: 12, exits: 3, entryValue: 36, exitValue: 9, bulkEntries: 1, found: 5 }
  expect(stockMovementSummary).toEqual(moved)
  // User 2 made one of the adjustments, the sale of two pieces.
  expect((await studio({ ...today, operatorId: 2 })).stockMovementSummary).toMatchObject({ movements: 1, found: 1 })
})

test('of sizes that came at one moment each is told with its own lot', async () => {
  const shirt = stockProduct({ name: 'Camisa' })
  shop.login(ritaPin)
  // Both sizes belong to one product and go in with one request. Product and moment can't tell
  // their lots apart, so the variant has to.
  const entries = ['P', 'M'].map(name => ({
    ...{ productId: shirt, variantId: stockVariant({ product_id: shirt, name }) },
    ...{ quantity: 1, unitCost: 0, lotCode: `Lote ${name}` },
  }))
  await shop.invoke('stock:bulk-add', { entries, requestId: 'delivery-0001' })
  const { stockMovements } = await studio()
  expect(stockMovements.map(moved => [moved.variant_name, moved.lot_code])).toEqual([
    ['M', 'Lote M'],
    ['P', 'Lote P'],
  ])
})
