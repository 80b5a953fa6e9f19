/*
 * Drives the three report channels against a shop that is opened afresh for each test, and checks
 * their figures. The tests make sales, stock, vehicles or orders first, then read them through
 * `page` for one view or `reports` for a span of days. Several of them set times just after
 * midnight UTC, which the reports must still count to the evening before. The shop starts with a
 * login that may read the reports; the last test changes it to one that may not.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../../common/selling/sale'
import { partFitments, partVehicles, workshopOrders } from '../../../../main/database/schema/autoparts'
import { insertRow } from '../../../../main/database/write-row'
import { knownCustomer, takeBack } from '../../../../main/returns/money/money-fixtures'
import { cash, openTill, putIntoKit, stockProduct } from '../../../../main/sale/sale-fixtures'
import { cancelSaleAuthoritatively } from '../../../../main/sales-history/cancel/cancel'
import { julianaPin, ritaPin, type Shop } from '../../../../tests/shop'
import type { PartsReports, ViewName, ViewPage, ViewSummary } from './records'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

const page = (view: ViewName | 'all', request: object = {}) =>
  shop.invoke('autoparts:reports:page', { view, ...request }) as Promise<ViewPage>
/**
 * With one date the span is that single day.
 */
const reports = (dateFrom: string, dateTo = dateFrom) =>
  shop.invoke('autoparts:reports', { dateFrom, dateTo }) as Promise<PartsReports>

const car = { vehicleType: 'car', make: 'Corima', model: 'Pardal', year: 2012, plate: 'ABC1234' }
/**
 * `more` is spread last, so a sale on credit can replace the cash payment, which assumes a price
 * of 10 a unit.
 */
const sell = async (id: number, quantity: number, more: object = {}) =>
  (await shop.invoke('sales:create', {
    items: [{ id, quantity }],
    payments: [cash(10 * quantity)],
    vehicleContext: car,
    ...more,
  })) as SaleResult

test('what is sold for a car counts as in every report: on credit, in the evening, less what came back', async () => {
  const pads = stockProduct({ name: 'Pastilha', cost: 6 })
  const disc = stockProduct({ name: 'Disco' })
  await sell(pads, 1)
  const customerId = knownCustomer('Ana')
  await sell(pads, 2, {
    customerId,
    payments: [{ methodCode: 'credit_store', amount: 20 }],
    creditTerms: { adminPin: ritaPin, installments: 1, dueDays: 30 },
  })
  // This sale is cancelled at once, so its 4 units must be missing from the totals below.
  const cancelled = await sell(disc, 4)
  const approver = { id: 1, name: 'Rita' }
  await cancelSaleAuthoritatively({ saleId: cancelled.id, reason: 'Peça errada', approver })
  const { id } = await sell(disc, 3, { customerId })
  // The newest line is the disc just sold, so this has to be read before anything else is sold.
  const saleItemId = shop.db.prepare('SELECT MAX(id) FROM sale_items').pluck().get() as number
  await takeBack(shop, id, { items: [{ saleItemId, quantity: 1 }] })
  // Already August in London.
  shop.clock.set('2026-08-01T01:00:00Z')
  await sell(pads, 3)

  const { sales, abc } = await reports('2026-07-31')
  // Four sales remain: three of pads with 1 + 2 + 3 = 6 units and one of discs with 3 - 1 = 2.
  // That makes 8 units at 10 each, so 80.
  expect(sales).toMatchObject([{ make: 'Corima', model: 'Pardal', year: 2012, sales_count: 4, units: 8, revenue: 80 }])
  // The pads bring 60 and cost 6 × 6 = 36, which leaves 24. The last sale keeps its UTC time,
  // though it counts to 31 July.
  expect(abc).toMatchObject([
    { name: 'Pastilha', units: 6, revenue: 60, profit: 24, last_sale_at: '2026-08-01T01:00:00.000Z' },
    { name: 'Disco', units: 2, revenue: 20, profit: 12 },
  ])
  expect((await reports('2026-08-01')).sales).toEqual([])
  // Asked without dates, the pages give the same rows as the report of 31 July.
  expect((await page('abc')).rows).toEqual(abc)
  expect((await page('vehicles')).rows).toEqual(sales)
})

test('a page says what must be bought, and never lies outside its list', async () => {
  // One part below its minimum, one below zero and one exactly at its minimum.
  const stocks: [stock: number, min_stock: number][] = [
    [2, 5],
    [-4, 0],
    [5, 5],
  ]
  for (const [at, [stock, min_stock]] of stocks.entries()) stockProduct({ name: `Peça ${at}`, stock, min_stock })
  // Twenty parts, numbered 3 to 22, share the accented part number that the search below looks
  // for.
  for (let at = 3; at < 23; at++) stockProduct({ name: `Peça ${at}`, part_number: 'ÓL-7' })
  stockProduct({ name: 'Alinhamento', product_type: 'service', stock: 0 })
  const kit = stockProduct({ name: 'Kit', stock: 0, min_stock: 3 })
  putIntoKit(kit, stockProduct({ name: 'Peça do kit' }))

  const first = await page('all', { pageSize: 5 })
  // The view "all" is answered as stock, and the page size of 5 is raised to 10. The 26 rows are 3
  // + 20 parts, the service, the kit and the part inside it.
  expect(first).toMatchObject({ view: 'stock', total: 26, pages: 3, pageSize: 10, from: 1, to: 10 })
  // Peça 1 needs 4 to get from -4 to 0, and Peça 0 needs 3 to get from 2 to 5. The kit has 0 of a
  // minimum of 3, yet doesn't show up beside them.
  expect(first.rows.slice(0, 3)).toMatchObject([
    { name: 'Peça 1', suggested_quantity: 4 },
    { name: 'Peça 0', suggested_quantity: 3 },
    { name: 'Alinhamento', suggested_quantity: 0 },
  ])
  // Page 99 falls back to the last one, which holds the remaining 6 rows.
  expect(await page('stock', { page: 99, pageSize: 10 })).toMatchObject({ page: 3, from: 21, to: 26 })
  // Neither case nor accent matters: "ol-7" finds "ÓL-7".
  expect(await page('abc', { search: 'ol-7' })).toMatchObject({ total: 20 })
  // An empty list still has one page, but its range is 0 to 0.
  expect(await page('makes', { search: 'nada' })).toMatchObject({
    rows: [],
    total: 0,
    page: 1,
    pages: 1,
    from: 0,
    to: 0,
  })

  const { summary, counts } = (await shop.invoke('autoparts:reports:summary')) as ViewSummary
  // Nothing here is linked to a vehicle, and the service is left out of that count: 26 - 1 = 25.
  expect(summary).toMatchObject({ products: 26, services: 1, negative_stock: 1, low_stock: 3, unlinked_products: 25 })
  expect(counts).toMatchObject({ stock: 26, abc: 26, unlinked: 25, vehicles: 0 })
})

test('coverage counts the parts that may be sold for a make, of the catalogs that the company has', async () => {
  const stamp = '2026-07-31T12:00:00.000Z'
  const stamps = { created_at: stamp, updated_at: stamp }
  const vehicle = (make: string, vehicle_type = 'car') =>
    insertRow(shop.db, partVehicles, { make, model: 'Um', vehicle_type, ...stamps })
  const [corima, truck] = [vehicle('Corima'), vehicle('Bisão', 'truck')]
  // A new part for each link, so the counts of parts and of links rise together.
  const link = (vehicle_id: number, compatibility_status: string) =>
    insertRow(shop.db, partFitments, {
      product_id: stockProduct({ name: `Peça ${compatibility_status}` }),
      ...{ vehicle_id, compatibility_status, ...stamps },
    })
  for (const status of ['confirmed', 'check', 'incompatible']) link(corima, status)
  link(truck, 'confirmed')
  const customer_id = knownCustomer('Ana')
  shop.db
    .prepare(
      `INSERT INTO autoparts_customer_vehicles (customer_id, make, model, created_at, updated_at)
       VALUES (@customer_id, 'Corima', 'Dois', '', ''), (@customer_id, 'Corima', 'Dois', '', '')`,
    )
    .run({ customer_id })
  // The incompatible link counts neither as a part nor as a fitment, and the truck's make is
  // absent although its link is confirmed.
  expect((await page('makes')).rows).toEqual([
    { vehicle_type: 'car', make: 'Corima', models: 1, products: 2, fitments: 2 },
  ])
  // The customer's cars are of model "Dois" and the catalog has just "Um", so the 2 parts are
  // found by the make. Both cars belong to one customer.
  expect((await page('customerVehicles')).rows).toMatchObject([{ vehicles: 2, customers: 1, coverage_products: 2 }])
})

test('an order taken in the evening is of that day, and only management reads any of it', async () => {
  insertRow(shop.db, workshopOrders, {
    order_number: 'OS-1',
    total: 80,
    created_at: '2026-08-01T01:00:00.000Z',
    updated_at: '',
  })
  // No status was inserted, so "checkin" comes from the table's default.
  expect((await reports('2026-07-31')).workOrders).toMatchObject([{ status: 'checkin', count: 1, total: 80 }])
  expect((await reports('2026-08-01')).workOrders).toEqual([])
  // From here on the same shop is used by somebody without the right to see the figures, and each
  // of the three channels has to refuse.
  shop.login(julianaPin)
  for (const channel of ['autoparts:reports', 'autoparts:reports:summary', 'autoparts:reports:page'] as const)
    await expect(shop.invoke(channel, {})).rejects.toThrow('Somente administrador ou gerente')
})
