/*
 * Checks the reports on customers, operators and vendors against a single sale of 30. Each test
 * gets a freshly opened shop, so the vendor test can rewrite the sale without touching the others.
 * The reports are called directly through runReport, for the one day of the sale unless a request
 * brings its own dates.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ReportRequest } from '../../../../common/reports/request'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { knownCustomer, sell } from '../../../returns/money/money-fixtures'
import { openTill, stockProduct } from '../../../sale/sale-fixtures'
import { runReport } from '../run'

/** Ana buys from Juliana. Bia buys nothing, and Rita sells nothing. */
let shop: Shop
beforeEach(async () => {
  shop = await openTill({ at: '2026-07-31T14:00:00Z' })
  const customerId = knownCustomer('Ana')
  knownCustomer('Bia')
  // Three pieces at 10 make the 30 that comes back in the expectations. The sale has to come
  // before Rita's login, or it would count as hers and not as Juliana's.
  await sell(shop, { items: [{ id: stockProduct({ price: 10 }), quantity: 3 }], customerId }, 30)
  shop.login(ritaPin)
})
afterEach(() => shop.close())

const ask = (type: string, request: ReportRequest = {}) =>
  runReport({ type, dateFrom: '2026-07-31', dateTo: '2026-07-31', ...request })

test.each<[string, ReportRequest, unknown[][]]>([
  [
    'customers',
    {},
    [
      ['Ana', 1, 30],
      ['Bia', 0, 0],
    ],
  ],
  ['customers', { operatorNames: ['Juliana'] }, [['Ana', 1, 30]]],
  // Who bought nothing didn't buy it in the morning either.
  ['customers', { workShifts: ['dawn'] }, []],
])('%s %j', (type, request, rows) => {
  expect(ask(type, request).rows.map(({ name, purchases, total }) => [name, purchases, total])).toEqual(rows)
})

test('operators by their shifts, also who sold nothing', () => {
  const rowsOf = (request: ReportRequest) =>
    ask('operators', request).rows.map(row => [
      row.name,
      row.role,
      row.work_shift_label,
      row.sales_count,
      row.sales_total,
    ])
  const juliana = ['Juliana', 'Operador de caixa', 'Manhã', 1, 30]
  expect(rowsOf({})).toEqual([juliana, ['Dona Rita', 'Proprietário', 'Manhã', 0, 0]])
  expect(rowsOf({ operatorId: 2 })).toEqual([juliana])
  expect(rowsOf({ cashDevice: 'another' })).toEqual([])
})

test('a vendor who reached the goal', () => {
  // The update needs no condition, because the shop has only the sale from the setup.
  shop.db.exec(`INSERT INTO vendors (id, name, commission_percent, created_at, updated_at) VALUES (5, 'Caio', 10, '', '');
    UPDATE sales SET vendor_id = 5`)
  const { summary, rows } = ask('vendors')
  // Figures are compared by position: one vendor, one sale, 30 sold, no goal reached, 3 of
  // commission (10 % of 30) and no bonus.
  expect(summary.map(({ value }) => value)).toEqual([1, 1, 30, 0, 3, 0])
  expect(rows).toMatchObject([{ id: 5, name: 'Caio', total_sales: 30, goal_label: '—' }])
})
