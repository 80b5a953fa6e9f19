/*
 * Fills the database with years of repair orders, times searches, lists, the dashboard and a
 * year's report on them, and then compares a sale made from an order with a plain sale of the same
 * goods. The bulk rows come from SQL, because only their number matters; the orders that are sold
 * go through the program, because their item ids are needed. Everything runs on one database, and
 * all orders are deleted at the end.
 */
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, median, note, time } from './figures'

const orders = 20_000
const lines = 20
const sales = 40

/** A workshop of some years: every second device was paid, the others wait. */
export async function measureRepairs(line: Line, other: Bystander, db: Db): Promise<void> {
  heading(`${orders} repairs of three items`)
  // Each of these is sold once at its list price, so products with variants, a recipe, fractions
  // or no price are left out.
  const goods = db
    .prepare<[], { id: number; price: number }>(
      `SELECT id, price FROM products WHERE active = 1 AND product_type = 'product' AND unit = 'UN' AND recipe_enabled <> 1
         AND fraction_sale_enabled <> 1 AND price > 0 AND id NOT IN (SELECT product_id FROM product_variants) LIMIT ${lines}`,
    )
    .all()
  fill(db, goods[0]!.id)
  // Each run looks for another number, so no answer can be reused: run 5 asks for 10059.
  const searched = await time(20, run =>
    line.invoke('technical:orders:list', { query: `${1000 + run}9`, status: 'all' }),
  )
  note({ name: 'technical:orders:list, searched', ms: searched, limit: { ms: 50 } })
  const all = await time(20, () => line.invoke('technical:orders:list', { status: 'all' }))
  note({ name: 'technical:orders:list, all', ms: all, limit: { ms: 50 } })
  note({ name: 'technical:dashboard', ms: await time(20, () => line.invoke('technical:dashboard')), limit: { ms: 50 } })

  // A single day is asked for first and not timed, so what only a first report costs stays out of
  // the year's figure.
  await line.invoke('technical:reports', { from: '2025-01-01', to: '2025-01-01' })
  const year = { from: '2025-01-01', to: '2025-12-31' }
  // A field that nobody reads makes each question a new one.
  const report = time(5, run => line.invoke('technical:reports', { ...year, run }))
  // The reports are already running, as their promise isn't awaited yet; awaiting it before this
  // line would leave nothing to wait beside.
  const wait = await other.longestWait(report)
  note({ name: 'technical:reports of a year', ms: await report, limit: { ms: 200 } })
  note({ name: 'Longest wait meanwhile', ms: wait, limit: { ms: 50 } })

  // Every quantity is 1, so the sum of the prices is what both kinds of sale have to pay.
  const total = goods.reduce((sum, { price }) => sum + price, 0)
  const payments = [{ methodCode: 'cash', amount: total }]
  const items = goods.map(({ id, price }) => ({ id, quantity: 1, price }))
  const written = await writeOrders(line, goods, sales)
  const plain: number[] = []
  const ofOrders: number[] = []
  // By turns, so that what else this computer does weighs on both. Each third sale would put away what all three wrote,
  // and for long that is always one of the same kind: it is put away before them.
  for (const order of written) {
    db.pragma('wal_checkpoint(PASSIVE)')
    // Lines are matched by position: the saved order must give its items back in the order in
    // which `goods` was sent.
    const technical = order.items.map((item, at) => ({ ...items[at]!, technical_order_item_id: item.id }))
    const begun = performance.now()
    await line.invoke('sales:create', { items, payments, printAfterSale: false })
    // One reading ends the plain sale and begins the one from the order, so nothing between them
    // goes uncounted.
    const between = performance.now()
    await line.invoke('sales:create', { technicalOrderId: order.id, items: technical, payments, printAfterSale: false })
    plain.push(between - begun)
    ofOrders.push(performance.now() - between)
  }
  // The plain sale is the floor: medians of 28 and 20 ms make a ratio of 1.4.
  const [ms, floor] = [median(ofOrders), median(plain)]
  note({ name: `A sale of ${lines} lines from an order`, ms, floor, limit: { ratio: 1.5 } })
  // The links to sales are cleared before the orders go. No condition is set, so the filled orders
  // and the written ones both disappear.
  db.exec(`UPDATE technical_service_orders SET sale_id = NULL; DELETE FROM technical_service_orders`)
}

async function writeOrders(line: Line, goods: readonly { id: number; price: number }[], count: number) {
  const written = []
  for (let at = 0; at < count; at++) {
    const { order } = await line.invoke('technical:orders:save', {
      customerName: 'Ana Souza',
      brand: 'Lumiara',
      reportedDefect: 'Não liga',
      items: goods.map(({ id, price }) => ({ productId: id, description: 'Peça', quantity: 1, unitPrice: price })),
    })
    written.push(order)
  }
  return written
}

function fill(db: Db, product: number): void {
  // Odd numbers are paid and get a sale; even ones are delivered, or in repair if 20 divides them:
  // 7 is paid, 22 delivered, 40 in repair. The dates go back from the end of 2025 over 1460 days
  // and then start again, so order 1461 is of 2025-12-30, and each day has 13 or 14 orders.
  db.exec(`WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${orders})
    INSERT INTO technical_service_orders (order_number, customer_name, customer_phone, brand, model, imei_serial,
      reported_defect, diagnosis, solution, priority, status, subtotal, total, sale_id, paid_at, created_at, updated_at)
    SELECT 'OS-BENCH-' || printf('%06d', n), 'Cliente ' || n, '1190' || printf('%07d', n), 'Lumiara', 'A' || n % 9,
      printf('%015d', n * 7919), 'Não carrega desde ontem e esquenta quando fica na tomada', 'Conector oxidado',
      'Conector trocado, placa limpa e bateria testada', iif(n % 50, 'normal', 'urgent'),
      iif(n % 2, 'paid', iif(n % 20, 'delivered', 'repair')), 150, 150,
      iif(n % 2, (SELECT id FROM sales ORDER BY id LIMIT 1) + n, NULL), iif(n % 2, '2025-06-01T12:00:00.000Z', NULL),
      strftime('%Y-%m-%dT12:00:00.000Z', '2025-12-31', -(n % 1460) || ' days'),
      strftime('%Y-%m-%dT12:00:00.000Z', '2025-12-31', -(n % 1460) || ' days')
    FROM numbers`)
  // Three items for every order in the table, 60,000 for 20,000 orders: the first names the
  // product, the other two none. Three times 50 is the 150 that the order carries. As no order is
  // left out, this has to run before others are written.
  db.exec(`INSERT INTO technical_service_order_items (order_id, product_id, description, unit_price, total, created_at, updated_at)
    SELECT o.id, iif(i.n, NULL, ${product}), 'Peça ou trabalho', 50, 50, o.created_at, o.created_at
    FROM technical_service_orders o, (SELECT 0 AS n UNION SELECT 1 UNION SELECT 2) i`)
}
