/*
 * Fills the shop's database with a large parts catalog and times the autoparts channels on it.
 * Searches and report pages are held to limits in milliseconds, except the abc page, which is
 * compared with a bare query over the same sales. After that a bystander reports its longest wait
 * while heavy jobs run, beside its wait in a quiet second. The rows have to be in place before the
 * first measurement, and the tables are emptied after the last.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { type Db, PdvDatabase } from '../../main/database/connection'
import type { ViewName } from '../../modules/autoparts/main/management/records'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'
import { barcodeOf } from './goods'

/**
 * Rows to write for each kind. For fitments it is the number of attempts, as conflicting rows are
 * ignored; for sales it is how many of the latest existing ones get a car.
 */
const size = { vehicles: 60_000, fitments: 150_000, cars: 20_000, sales: 50_000, orders: 5000, offers: 20_000 }

/**
 * The abc page is left out because it has no fixed limit and is measured against a floor further
 * down.
 */
const views: Exclude<ViewName, 'abc'>[] = [
  ...(['stock', 'vehicles', 'makes', 'supplierPrices', 'purchases', 'inventory'] as const),
  ...(['customerVehicles', 'workshop', 'warranties', 'locations', 'unlinked'] as const),
]

/** A parts shop with the whole price table, and the figures of its two years. */
export async function measureAutoparts(line: Line, other: Bystander, db: Db): Promise<void> {
  heading(`${size.vehicles} vehicles, ${size.fitments} fitments, ${size.cars} customers' cars`)
  fill(db)
  const limit = { ms: 50 }
  // Must name cars that fill makes. Run 7 asks for Marca 7, Modelo 7, 2015, which is row n = 61:
  // 61 / 8 is 7, and 61 % 8 is 5, so the year is 2010 + 5.
  const car = (run: number) => ({
    vehicleType: 'car',
    make: `Marca ${run % 50}`,
    model: `Modelo ${run % 50}`,
    year: 2015,
  })
  note({
    name: 'autoparts:search, what fits a car',
    ms: await time(50, run => line.invoke('autoparts:search', car(run))),
    limit,
  })
  // Five words and three pages give 15 different questions before they repeat. Run 7 asks for
  // 'zum' on page 2.
  const letters = (run: number) => ['caf', 'arr', 'zum', 'lei', 'sab'][run % 5]!
  note({
    name: 'autoparts:products:search, three letters',
    ms: await time(25, run => line.invoke('autoparts:products:search', { query: letters(run), page: 1 + (run % 3) })),
    limit,
  })
  note({
    name: 'autoparts:vehicles:list, three letters',
    ms: await time(25, run =>
      line.invoke('autoparts:vehicles:list', { query: ['mar', 'mod', 'o 7'][run % 3], page: 1 }),
    ),
    limit,
  })

  // Each time something was written: an answer is remembered until then.
  const write = db.prepare("INSERT OR REPLACE INTO settings (key, value) VALUES ('bench', hex(randomblob(9)))")
  const page = (view: ViewName, runs = 5) =>
    time(runs, () => {
      write.run()
      return line.invoke('autoparts:reports:page', { view })
    })
  for (const view of views) note({ name: `autoparts:reports:page, ${view}`, ms: await page(view), limit: { ms: 200 } })
  // It has to find out what was written, too.
  const reader = new PdvDatabase(db.name, { readonly: true })
  // In SQLite a CROSS JOIN keeps the written order, so sales is the outer loop and the items are
  // looked up for each sale. That keeps the floor from changing with the planner's choice.
  const bare = reader.prepare(
    `SELECT SUM(i.quantity), SUM(i.total), SUM(i.cost * i.quantity) FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
     WHERE s.status IN ('completed', 'credit_receivable')`,
  )
  // Both come to much the same: a moment in which the computer is busy must not decide.
  const runs = 20
  // The write is timed here as it is in page, so both figures carry the same extra cost and their
  // ratio stays fair.
  const floor = await time(runs, () => {
    write.run()
    bare.get()
  })
  reader.close()
  // The limit is relative: with a floor of 40 ms, a ratio of 1.5 stands at 60 ms.
  note({ name: 'autoparts:reports:page, abc', ms: await page('abc', runs), floor, limit: { ratio: 1.5 } })

  const quiet = await other.longestWait(pause(1000))
  // The work has already started when it is passed in. It is awaited once more after the wait was
  // measured, so a job that fails throws here and no figure is noted for it. Each call is awaited
  // in turn, which keeps the jobs from overlapping.
  const waits = async (name: string, work: Promise<unknown>) => {
    const ms = await other.longestWait(work)
    await work
    note({ name: `Longest wait while ${name}`, ms, floor: quiet, limit })
  }
  await waits('a report is made', line.invoke('autoparts:reports', {}))
  const rows = Array.from({ length: 5000 }, (_, at) => `${barcodeOf(at)};Marca ${at % 50};Modelo ${at % 50}`)
  const sheet = `Código;Montadora;Modelo\n${rows.join('\n')}\n`
  // The import is invoked without a file, so the sheet has to be laid out with the bystander
  // beforehand.
  other.files = [{ name: 'aplicacoes.csv', data: Buffer.from(sheet).toString('base64') }]
  await waits('a sheet of 5,000 lines is read', line.invoke('autoparts:fitments:import'))
  await waits('a catalog is downloaded', wholeCatalog(line))
  empty(db)
}

/**
 * Resolves once the state is anything but 'running', so the wait covers the whole download and not
 * just its start. Progress is asked for every 100 ms.
 */
async function wholeCatalog(line: Line): Promise<void> {
  let run = await line.invoke('autoparts:catalog:download', { vehicleType: 'car' })
  while (run.state === 'running') {
    await pause(100)
    run = (await line.invoke('autoparts:catalog:progress'))!
  }
}

/**
 * Writes everything in one transaction. The factor 7919 shares no divisor with 45000, so the
 * fitments go through 45,000 products before one comes again. The share for the vehicle is cubed:
 * 0.5 becomes 0.125, so about half of the fitments fall on the first 7,500 of 60,000 vehicles.
 */
function fill(db: Db): void {
  // Counts from 0 to count - 1: for 3 the recursion goes on while n < 2 and gives 0, 1, 2. The
  // first row comes without a condition, so count must be at least 1.
  const numbers = (count: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count - 1})`
  // Spreads rows over the last 700 days by their n: row 701 is one day old. It can only stand in a
  // SELECT that has n.
  const stamp = "strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-' || (n % 700) || ' days')"
  // The lowest ids, to which the inserts add an offset. That relies on products and customers
  // being numbered without gaps.
  const [first, people] = ['products', 'customers'].map(
    table => db.prepare<[], number>(`SELECT MIN(id) FROM ${table}`).pluck().get()!,
  )
  // Half of all parts are for the few cars that everybody drives.
  const chance = '(n * 104729 % 60013 / 60013.0)'
  // Each model once for all of its years, and once for each of seven.
  db.exec(`BEGIN;
    ${numbers(size.vehicles)} INSERT INTO autoparts_vehicles (vehicle_type, make, model, version, year_start, year_end, fuel,
        source, source_brand_id, source_model_id, source_year_id, created_at, updated_at)
      SELECT 'car', 'Marca ' || (n / 8 % 50), 'Modelo ' || (n / 8), iif(n % 8, (2010 + n % 8) || ' Flex', ''),
        iif(n % 8, 2010 + n % 8, 0), iif(n % 8, 2010 + n % 8, 0), 'Flex', 'fipe', n / 8 % 50, n / 8, iif(n % 8, n % 8, ''),
        ${stamp}, ${stamp} FROM numbers;
    ${numbers(size.fitments)} INSERT OR IGNORE INTO autoparts_product_fitments (product_id, vehicle_id, created_at, updated_at)
      SELECT ${first} + n * 7919 % 45000, (SELECT MIN(id) FROM autoparts_vehicles) + CAST(${size.vehicles} * ${chance} * ${chance} * ${chance} AS INTEGER),
        ${stamp}, ${stamp} FROM numbers;
    ${numbers(size.cars)} INSERT INTO autoparts_customer_vehicles (customer_id, plate, make, model, model_year, created_at, updated_at)
      SELECT ${people} + n, 'ABC' || printf('%04d', n % 10000), 'Marca ' || (n % 50), 'Modelo ' || (n % 900), 2015,
        ${stamp}, ${stamp} FROM numbers;
    INSERT INTO autoparts_sale_context (sale_id, vehicle_type, make, model, year, created_at, updated_at)
      SELECT id, 'car', 'Marca ' || (id % 50), 'Modelo ' || (id % 900), 2010 + id % 8, created_at, created_at
      FROM sales ORDER BY id DESC LIMIT ${size.sales};
    ${numbers(size.orders)} INSERT INTO autoparts_work_orders (order_number, customer_name, status, total, created_at, updated_at)
      SELECT 'OS-' || n, 'Cliente ' || n, iif(n % 9, 'delivered', 'checkin'), 100, ${stamp}, ${stamp} FROM numbers;
    ${numbers(3)} INSERT INTO suppliers (name, created_at, updated_at) SELECT 'Peças ' || n, ${stamp}, ${stamp} FROM numbers;
    ${numbers(size.offers)} INSERT INTO supplier_products (supplier_id, product_id, unit_cost, created_at, updated_at)
      SELECT (SELECT MAX(id) FROM suppliers) - n % 3, ${first} + n, 3, ${stamp}, ${stamp} FROM numbers;
    COMMIT`)
  // Two years of work lie in the file itself, not in its log.
  db.pragma('wal_checkpoint(TRUNCATE)')
}

/** The next part is measured in the shop that it knows. */
function empty(db: Db): void {
  // Clears whole tables and not just the rows from fill, so the shop must not have rows of its own
  // in them.
  for (const table of [
    'supplier_products',
    'autoparts_sale_context',
    'autoparts_work_orders',
    'autoparts_customer_vehicles',
    'autoparts_vehicles',
  ])
    db.exec(`DELETE FROM ${table}`)
}
