/*
 * Times sales at the counter and the requests about deliveries, with the orders written straight
 * into the database. The sale is timed before and after that, so the first figure is the floor of
 * the second. The report is started without waiting for it, so that the bystander can take waits
 * beside it, and these are shown against those of a second without such work. At the end the
 * orders and their items are deleted.
 */
import { setTimeout as pause } from 'node:timers/promises'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'

const orders = 50_000
const open = 100

/** Five years of a depot, with a morning's orders still to be brought. */
export async function measureGas(line: Line, other: Bystander, db: Db): Promise<void> {
  heading(`${orders} deliveries, ${open} of them open`)
  // The first products stand in orders of the online store, which each of their sales looks through.
  const last = 'SELECT id, price FROM products WHERE active = 1 ORDER BY id DESC LIMIT 1'
  const product = db.prepare<[], { id: number; price: number }>(last).get()!
  const sale = {
    items: [{ id: product.id, quantity: 1 }],
    payments: [{ methodCode: 'cash', amount: product.price }],
    printAfterSale: false,
  }
  // Two rounds of 44 sales, warm ones counted in, take 88 of these.
  await line.invoke('products:save', { id: product.id, data: { stock: 1000 } })
  const sell = () => time(40, () => line.invoke('sales:create', sale))
  const floor = await sell()
  fill(db, product.id)
  // With all the orders there, a sale may take at most 1 ms longer than before.
  note({ name: 'A sale at the counter', ms: await sell(), floor, limit: { ms: floor + 1 } })
  note({ name: 'gas:overview', ms: await time(20, () => line.invoke('gas:overview', {})), limit: { ms: 50 } })
  // Six orders have this street, from n = 4321 to n = 49321 in steps of 9,000.
  const searched = await time(20, () => line.invoke('gas:overview', { search: 'rua 4321' }))
  note({ name: 'gas:overview, searched', ms: searched, limit: { ms: 50 } })
  const counted = await time(40, () => line.invoke('gas:overview', { summaryOnly: true }))
  note({ name: 'gas:overview, the count alone', ms: counted, limit: { ms: 5 } })
  const customers = await time(10, run =>
    line.invoke('gas:customers', { segment: 'custom', minDays: run, search: 'a' }),
  )
  note({ name: 'gas:customers, slowest filter', ms: customers, limit: { ms: 200 } })

  // The month in which the first 10,000 orders lie, on its days 1 to 30; the others are dated 60
  // days or more before it.
  const period = { start: '2026-01-01', end: '2026-01-31' }
  // What was sold above is still being sent.
  const quiet = await other.longestWait(pause(1000))
  const report = time(5, run => line.invoke('gas:report', { ...period, driverId: run % 2 }))
  const wait = await other.longestWait(report)
  note({ name: 'gas:report, of 10000 orders', ms: await report, limit: { ms: 200 } })
  note({ name: 'Longest wait meanwhile', ms: wait, floor: quiet, limit: { ms: 50 } })
  // The items go first, as they point to the orders.
  for (const table of ['gas_order_items522', 'gas_orders522']) db.exec(`DELETE FROM ${table}`)
}

/** The first 10,000 are of one month. The open ones hold a little of fifty goods, and leave enough for the counter. */
function fill(db: Db, product: number): void {
  // Orders with n above 49,900 are waiting and unpaid, the others delivered and paid. As for
  // dates, n = 45 falls on 16 January 2026, and n = 10500 lies 60 days before the first of that
  // month.
  db.exec(`WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${orders})
    INSERT INTO gas_orders522 (request_id, customer_id, customer_json, status, payment_timing, method_code, method_name,
      subtotal_cents, total_cents, payment_state, created_at, updated_at)
    SELECT 'bench-' || n, (SELECT id FROM customers ORDER BY id LIMIT 1) + n % 5000,
      json_object('name', 'Cliente ' || n, 'phone', '1190' || printf('%07d', n), 'address', 'Rua ' || (n % 9000), 'number', '1',
        'neighborhood', 'Centro', 'city', 'São Paulo', 'state', 'SP'),
      iif(n > ${orders - open}, 'waiting', 'delivered'), 'delivery', 'cash', 'Dinheiro', 11000, 11000,
      iif(n > ${orders - open}, 'pending', 'paid'),
      datetime('2026-01-01 12:00', iif(n <= 10000, n % 30, -60 - n % 1500) || ' days') , ''
    FROM numbers`)
  // One item for each order, with the same 11,000 cents as the order's total.
  db.exec(`INSERT INTO gas_order_items522 (order_id, product_id, name, unit, quantity, price_cents, total_cents)
    SELECT id, ${product} + id % 50, 'Botijão', 'UN', 1, 11000, 11000 FROM gas_orders522`)
}
