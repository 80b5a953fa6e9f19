/*
 * Times the requests of a working day: logging in, switching companies, finding products, selling,
 * and importing a spreadsheet. Where possible a figure stands beside a floor, which is the least
 * that the same work could cost: an empty request, a direct query, or the same rows written by
 * bare SQL. The products are picked by a fixed rule from the run's number, so every benchmark asks
 * for the same ones. Searches and sales use the database directly beside the program, for their
 * floors and to look up prices. `tenLines` also serves other benchmarks that need a sale.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { SalePayload } from '../../common/selling/sale'
import { foldSearchText } from '../../common/text'
import type { Db } from '../../main/database/connection'
import { durably } from '../../main/database/durable'
import { ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, median, note, time } from './figures'
import { barcodeOf, nameOf, size } from './goods'

/**
 * Spreads the runs over the catalog, so that neighbours in time aren't neighbours on the disk. The
 * result lies between 0 and `most` - 1: with 50,000, run 0 gives 13, run 1 gives 7,932, and run 7
 * gives 55,446 and so 5,446.
 */
const chosen = (run: number, most = size.products) => (run * 7919 + 13) % most

/** What a request costs that does nothing; whatever does something pays this as well. */
async function emptyRequest(line: Line): Promise<number> {
  return time(500, () => line.invoke('cash:quick-status'))
}

export async function measureAccess(line: Line): Promise<void> {
  heading('People and companies')
  const empty = await emptyRequest(line)
  const ms = await time(20, () => line.invoke('operator:login', { pin: ownerPin }))
  note({ name: 'PIN login', ms, floor: empty, limit: { ms: 50 } })

  const { accounts } = await line.invoke('auth:saved-accounts')
  // Goes to and fro between the first two saved accounts, so that each call finds the other
  // company open: run 4 takes the second, run 5 the first. With fewer than two accounts this
  // fails.
  const switched = await time(8, run =>
    line.invoke('auth:switch-saved', { tenantId: accounts[(run + 1) % 2]!.tenantId }),
  )
  note({ name: 'Switching between two large companies', ms: switched, limit: { ms: 1000 } })
  // Back to the first company, whichever the last run ended on, and with an operator logged in
  // again.
  await line.invoke('auth:switch-saved', { tenantId: accounts[0]!.tenantId })
  await line.invoke('operator:login', { pin: ownerPin })
}

/** Finds words in a text index that was made for nothing else. */
function bestSearch(db: Db) {
  // The index lives in the temp schema of this connection, so the program's own database file
  // doesn't get it. Names are folded on the way in, and the searched words below too; folded
  // differently, they wouldn't meet. A trigram index finds no word of fewer than three characters.
  db.exec("CREATE VIRTUAL TABLE temp.found USING fts5 (text, tokenize = 'trigram')")
  db.exec('INSERT INTO temp.found (rowid, text) SELECT id, pdv_fold(name) FROM products')
  const count = db.prepare('SELECT count(*) FROM found WHERE text MATCH ?')
  const rows = db.prepare(
    `SELECT p.* FROM found f JOIN products p ON p.id = f.rowid WHERE found MATCH ? AND p.active = 1
     ORDER BY p.natural_sort_key, p.id LIMIT 20`,
  )
  return (search: string) => {
    // Each word becomes a quoted phrase, and FTS5 wants all of them: `cafe torrado` turns into
    // `"cafe" "torrado"`. The quotes keep a word such as `or` or a hyphen from being read as
    // syntax.
    const words = foldSearchText(search)
      .split(' ')
      .map(word => `"${word}"`)
      .join(' ')
    // The number is thrown away, but counting belongs to the floor, as it does when browsing
    // without words.
    count.get(words)
    return rows.all(words)
  }
}

export async function measureSearches(line: Line, db: Db): Promise<void> {
  heading('Finding products; the floor is an empty request and the best possible query')
  const empty = await emptyRequest(line)
  const byBarcode = db.prepare('SELECT * FROM products WHERE barcode = ?')
  const byPlace = db.prepare(
    "SELECT * FROM products WHERE active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY natural_sort_key, id LIMIT 20 OFFSET ?",
  )
  const count = db.prepare("SELECT count(*) FROM products WHERE active = 1 AND COALESCE(deleted_at, '') = ''")
  const search = bestSearch(db)
  // Two of a name's three words, as people type them.
  const words = (run: number) => nameOf(chosen(run)).toLowerCase().split(' ').slice(0, 2).join(' ')
  // Pages 1 to 25, then again from the first: run 26 takes page 2.
  const page = (run: number) => 1 + (run % 25)

  // The direct lookup takes the products of 500 runs later, so it doesn't profit from rows that
  // the program has just read: run 3 is set against run 503.
  note({
    name: 'pos:product-find, a barcode',
    ms: await time(200, run => line.invoke('pos:product-find', { query: barcodeOf(chosen(run)) })),
    floor: empty + (await time(200, run => byBarcode.get(barcodeOf(chosen(run + 500))))),
    limit: { ms: 2 },
  })
  // Both floors contain the empty request, since the program's answers have to travel as well.
  // Each is used twice, for the till's grid and for the general list.
  const browsed = empty + (await time(50, run => [count.get(), byPlace.all(20 * page(run))]))
  const found = empty + (await time(50, run => search(words(run))))
  note({
    name: 'pos:products-page, a page of the grid',
    ms: await time(25, run => line.invoke('pos:products-page', { page: 40 + run, pageSize: 15, sort: 'best_sellers' })),
    floor: browsed,
    limit: { ms: 10 },
  })
  note({
    name: 'pos:products-page, a word search',
    ms: await time(50, run => line.invoke('pos:products-page', { search: words(run), pageSize: 15 })),
    floor: found,
    limit: { ms: 10 },
  })
  const list = (request: object) => line.invoke('db:page', { table: 'products', pageSize: 20, ...request })
  note({
    name: 'db:page, products',
    ms: await time(50, run => list({ page: page(run) })),
    floor: browsed,
    limit: { ratio: 3 },
  })
  note({
    name: 'db:page, products by two words',
    ms: await time(50, run => list({ search: words(run) })),
    floor: found,
    limit: { ratio: 3 },
  })
}

export function tenLines(db: Db, run: number): SalePayload {
  const price = db.prepare<[number], number>('SELECT price FROM products WHERE id = ?').pluck()
  // Each run takes ten numbers of its own, run 2 those from 20 to 29, so two runs of one benchmark
  // don't sell the same series. Ids begin at 2, and every one must exist: a missing price would
  // make the amount NaN.
  const ids = Array.from({ length: 10 }, (_, at) => 2 + chosen(run * 10 + at))
  // The time in `requestId` keeps a run's number usable again in a later benchmark. The payment is
  // the exact sum of the list prices, as every quantity is 1.
  return {
    requestId: `bench-${Date.now()}-${run}`,
    items: ids.map(id => ({ id, quantity: 1 })),
    printAfterSale: false,
    payments: [{ methodCode: 'cash', amount: ids.reduce((sum, id) => sum + price.get(id)!, 0) }],
  }
}

type Row = Record<string, unknown>

/** Writes the rows of a stored sale once more, by nothing but SQL, and on the disk like that one. */
function bareSales(db: Db): (sale: Row) => void {
  const rowsOf = (table: string, condition: string) =>
    db.prepare<[unknown], Row>(`SELECT * FROM ${table} WHERE ${condition}`)
  const insertInto = (table: string) => {
    const columns = Object.keys(db.prepare<[], Row>(`SELECT * FROM ${table} LIMIT 1`).get()!).filter(
      name => name !== 'id',
    )
    return db.prepare(`INSERT INTO ${table} (${columns}) VALUES (${columns.map(column => `@${column}`)})`)
  }
  const items = rowsOf('sale_items', 'sale_id = ?')
  const payments = rowsOf('sale_payments', 'sale_id = ?')
  // The latest movement and log entry serve as patterns for every copy, so something must have
  // been sold or logged before.
  const movement = db.prepare('SELECT * FROM stock_adjustments ORDER BY id DESC LIMIT 1').get() as Row
  const audit = db.prepare('SELECT * FROM audit_logs ORDER BY id DESC LIMIT 1').get() as Row
  const [intoSales, intoItems, intoPayments, intoMovements, intoAudit] = [
    'sales',
    'sale_items',
    'sale_payments',
    'stock_adjustments',
    'audit_logs',
  ].map(insertInto)
  // Rounding to nine places removes the dust of binary fractions: 0.3 - 0.1 is stored as 0.2 and
  // not as 0.19999999999999998.
  const take = db.prepare('UPDATE products SET stock = ROUND(stock - ?, 9), updated_at = ? WHERE id = ?')
  return sale => {
    const lines = items.all(sale.id)
    const paid = payments.all(sale.id)
    // The copy can't share the number and the ids of its original. They derive from the sale's id,
    // so the same sale can be copied just once.
    const unique = `bare-${sale.id}`
    durably(db, () => {
      const values = { ...sale, number: unique, request_id: unique, sync_uuid: unique }
      // The new row's id has to be known before the items and payments, in which it replaces the
      // original's `sale_id`.
      const sale_id = Number(intoSales!.run(values).lastInsertRowid)
      for (const item of lines) {
        intoItems!.run({ ...item, sale_id })
        take.run(item.quantity, unique, item.product_id)
        intoMovements!.run({ ...movement, product_id: item.product_id })
      }
      for (const payment of paid) intoPayments!.run({ ...payment, sale_id })
      intoAudit!.run(audit)
    })
  }
}

export async function measureSales(line: Line, db: Db): Promise<void> {
  heading('Selling; the floor is the same rows by bare SQL')
  const bare = bareSales(db)
  const times: number[] = []
  const floors: number[] = []
  // In turns, because most of the time goes to the disk, which is never equally busy for long.
  for (let round = 0; round < 8; round++) {
    // Prepared before the clock starts, so that looking up prices isn't counted. Round 1 begins at
    // number 22, so no two rounds share a basket.
    const sales = Array.from({ length: 22 }, (_, run) => tenLines(db, round * 22 + run))
    times.push(await time(20, run => line.invoke('sales:create', sales[run]!)))
    // The newest sales are the ones just made, so the floor writes rows of the same size.
    const stored = db.prepare<[], Row>('SELECT * FROM sales ORDER BY id DESC LIMIT 22').all()
    floors.push(await time(20, run => bare(stored[run]!)))
  }
  // The median of eight rounds keeps a single round with a busy disk from deciding the figure.
  note({ name: 'sales:create, ten lines', ms: median(times), floor: median(floors), limit: { ratio: 3 } })
}

export async function measureBackground(other: Bystander, seconds: number): Promise<void> {
  heading('What goes on in the background')
  const ms = await other.longestWait(pause(seconds * 1000))
  note({ name: `Longest wait of a request in ${seconds} quiet seconds`, ms, limit: { ms: 50 } })
}

/** Half of the rows change a product, half are new. */
export async function measureImport(line: Line, other: Bystander, folder: string): Promise<void> {
  heading('A spreadsheet of 20,000 products')
  // Odd rows carry the name and barcode of a product in the catalog, even ones a new name and a
  // barcode from 100,000 up. Row 1 costs 4,50 and row 2 costs 4,90; the comma in the price is why
  // semicolons part the fields.
  const rows = Array.from({ length: 20_000 }, (_, at) =>
    at % 2
      ? `${nameOf(at)};${barcodeOf(at)};${3 + (at % 50)},50;Setor 2`
      : `Novidade N${at};${barcodeOf(100_000 + at)};${2 + (at % 50)},90;Setor 3`,
  )
  const filePath = join(folder, 'produtos.csv')
  writeFileSync(filePath, `Nome do produto;Código de barras;Preço de venda;Categoria\n${rows.join('\n')}\n`)

  const checkedAt = performance.now()
  const check = line.invoke('products:import-inspect', { filePath })
  // The other client starts while the check runs; its result is awaited only after the check has
  // been timed, so its last request doesn't count there.
  const besideCheck = other.longestWait(check)
  await check
  note({ name: 'Checking it', ms: performance.now() - checkedAt, limit: { ms: 3000 } })
  note({ name: 'Longest wait of a request beside the check', ms: await besideCheck, limit: { ms: 50 } })

  const begun = performance.now()
  const running = line.invoke('products:import-commit', {
    filePath,
    selection: { mode: 'all' },
    options: { lookupMissingImages: false },
  })
  const waited = other.longestWait(running)
  // The result is needed first, for the numbers in the name, and the time is read right after it.
  const result = await running
  note({
    name: `Import (${result.created} new, ${result.updated} changed)`,
    ms: performance.now() - begun,
    limit: { ms: 30_000 },
  })
  note({ name: 'Longest wait of a request meanwhile', ms: await waited, limit: { ms: 50 } })
}
