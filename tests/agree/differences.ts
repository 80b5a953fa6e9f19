import { existsSync, readFileSync } from 'node:fs'
import { roundCurrency } from '../../common/money'
import type { SalesPage } from '../../main/sales-history/list/types'
import { sha256 } from '../photo-shop'
import { sumOf, whole } from './books'
import type { Day, Till } from './day'
import { millilitres } from './goods'

/** Where the books, the computers and the cloud don't say the same. */
export async function differences(day: Day): Promise<string[]> {
  return [
    ...stock(day),
    ...drawers(day),
    ...debts(day),
    ...bills(day),
    ...office(day),
    ...orders(day),
    ...labels(day),
    ...catalog(day),
    ...(day.sharesSales ? [...salesInCloud(day), ...(await hostList(day))] : []),
    ...(await photos(day)),
  ]
}

const said = (figures: unknown) => JSON.stringify(figures)
const same = (figures: readonly unknown[]) => new Set(figures.map(said)).size === 1

type Row = Record<string, unknown>
const rowsOf = ({ db }: Till, sql: string) => db.prepare<[], Row>(sql).all()

function* stock(day: Day): Generator<string> {
  const onShelves = (rows: readonly Row[]) =>
    new Map(
      rows.map(({ sku, stock, stock_in_use }) => {
        const holds = millilitres[String(sku)]
        return [sku, whole(holds ? Number(stock) * holds - Number(stock_in_use) : Number(stock))]
      }),
    )
  const everywhere = [
    ...day.tills.map(till =>
      onShelves(
        rowsOf(
          till,
          'SELECT sku, stock, stock_in_use FROM products UNION ALL SELECT sku, stock, 0 FROM product_variants',
        ),
      ),
    ),
    onShelves(inCloud(day).flatMap(product => [product, ...((product.variants as Row[]) ?? [])])),
  ]
  for (const [place, { gone }] of day.books.shelves) {
    if (gone) continue
    const found = everywhere.map(shelves => shelves.get(place))
    const wanted = day.books.mayHold(place)
    if (!same(found) || !wanted.includes(found[0]!)) yield `${place}: ${said(found)} in place of ${wanted}`
  }
}

const inCloud = ({ company }: Day) => [...company.account.catalog.values()].map(({ product }) => product)

type Sold = Day['books']['sales']

function* salesIn(where: string, found: readonly Row[], wanted: Sold): Generator<string> {
  if (found.length !== wanted.length) yield `${where} has ${found.length} sales in place of ${wanted.length}`
  for (const { uuid, total, state } of wanted) {
    const sale = found.find(one => one.uuid === uuid)
    if (sale?.total !== total || (sale.status === 'cancelled') !== (state === 'cancelled'))
      yield `${where}: ${said(sale)} in place of ${said({ uuid, total, state })}`
  }
}

function* salesInCloud({ books, company }: Day): Generator<string> {
  const sent = [...company.account.sales.values()].map(({ uuid, record }) => {
    // What came back later stands beside what was sold.
    const { status, total } = { ...record, ...(record.originalSale447 as object) } as Row
    return { uuid, status, total }
  })
  yield* salesIn('The cloud', sent, books.sales)
}

function* drawers({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const sessions = till.db.prepare<[], number>('SELECT id FROM cash_sessions').pluck().all()
    const drawer = sumOf(sessions.map(id => till.modules.cashSessionSummary(id)!.drawerExpected))
    if (drawer !== books.drawers[at]) yield `Drawer ${at + 1}: ${drawer} in place of ${books.drawers[at]}`
  }
}

/** The Host's list is shown at once and asks the cloud behind it, every half a minute at most. */
async function hostList(day: Day): Promise<string[]> {
  let faults: string[] = []
  for (let look = 0; look < 20; look++) {
    faults = [...salesOfCompany(day, await day.host.invoke('sales:recent', { period: 'all', pageSize: 500 }))]
    if (!faults.length) break
    await new Promise(next => setTimeout(next, 10))
    day.pass(1)
  }
  return faults
}

function* salesOfCompany({ books, company, tills }: Day, { rows, cashBreakdown }: SalesPage): Generator<string> {
  const wanted = books.sales.filter(({ state }) => state !== 'cancelled')
  const listed = rows.map(({ sync_uuid: uuid, status, total }) => ({ uuid, status, total }))
  yield* salesIn("The Host's list", listed, wanted)
  for (const at of tills.keys()) {
    const sessions = cashBreakdown.filter(row => (row as Row).device_id === company.account.devices[at]!.id)
    const register = sumOf(sessions.map(({ sold }) => sold))
    const received = sumOf(wanted.filter(sale => sale.at === at && sale.state !== 'phone').map(receivedFor))
    if (register !== received) yield `Register ${at + 1}: ${register} in place of ${received}`
  }
}

/** A sale on credit brings nothing itself: its money comes with receipts. */
const receivedFor = ({ total, onCredit }: Sold[number]) => (onCredit ? 0 : total)

function* debts({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const owed = new Map(
      rowsOf(
        till,
        `SELECT c.phone, c.credit_balance AS balance,
           (SELECT COALESCE(sum(a.amount - a.paid_amount), 0) FROM accounts a WHERE a.customer_id = c.id
              AND a.type = 'receivable' AND a.deleted_at = '' AND a.status IN ('open', 'overdue')) AS ledger
         FROM customers c`,
      ).map(({ phone, ledger, balance }) => [phone, [roundCurrency(ledger), roundCurrency(balance)]]),
    )
    for (const customer of books.customers) {
      const { mark } = customer
      if (!books.knownAt(at, customer)) continue
      const wanted = sumOf(
        books.debts.filter(debt => debt.mark === mark && books.knownAt(at, debt)).map(({ open }) => open),
      )
      if (owed.get(mark)?.[0] !== wanted) yield `${at + 1}: ${mark} owes ${said(owed.get(mark))} in place of ${wanted}`
    }
  }
}

/** What a computer keeps for itself of a product or a size. */
const ownColumns =
  /^(id|product_id|supplier_id|cloud_.*|created_at|updated_at|recipe_items_json|storefront_combo_items_json|image_path)$/

/** Whatever else is written on the goods, every till has it from the Host. */
function* catalog({ tills }: Day): Generator<string> {
  for (const table of ['products', 'product_variants']) {
    const [host, ...others] = tills.map(till => rowsOf(till, `SELECT * FROM ${table} WHERE active = 1 ORDER BY sku`))
    for (const [at, rows] of others.entries())
      for (const [index, row] of host!.entries())
        for (const [column, value] of Object.entries(row))
          if (!ownColumns.test(column) && rows[index]?.[column] !== value)
            yield `Computer ${at + 2}: ${column} of ${row.sku} is ${rows[index]?.[column]} in place of ${value}`
  }
}

/** What the shop has to pay; a till knows it from the Host. */
function* bills({ books, tills }: Day): Generator<string> {
  for (const [at, till] of tills.entries()) {
    const open = "SELECT sum(amount - paid_amount) AS open FROM accounts WHERE type = 'payable' AND deleted_at = ''"
    const found = roundCurrency(rowsOf(till, open)[0]!.open)
    const wanted = sumOf(books.bills.filter(bill => books.knownAt(at, bill)).map(({ amount }) => amount))
    if (found !== wanted) yield `Computer ${at + 1}: the bills are ${found} in place of ${wanted}`
  }
}

/** Every register has done what it was asked for. */
function* office({ books, company, tills }: Day): Generator<string> {
  for (const { commandType, status, outcome } of company.account.commands)
    if (status !== 'applied') yield `${commandType} is ${status}: ${said(outcome)}`
  for (const { at, session } of books.closings) {
    const found = tills[at]!.db.prepare<[number], Row>(
      'SELECT status, reviewed_by FROM cash_sessions WHERE id = ?',
    ).get(session)
    if (found?.status !== 'closed' || found.reviewed_by !== 'Dona Rita')
      yield `Register ${at + 1}: session ${session} is ${said(found)}`
  }
}

function* orders({ books, tills }: Day): Generator<string> {
  for (const { at, mark, quantity } of books.orders) {
    const find = tills[at]!.db.prepare<[string], number>(
      'SELECT quantity FROM restaurant_table_items WHERE remote_order_id = ?',
    )
    const found = find.pluck().all(mark)
    if (said(found) !== said([quantity])) yield `The order ${mark} is ${said(found)} in place of ${quantity}`
  }
}

/** They follow on their own when all else is there and nobody is served. */
async function photos({ books, tills }: Day): Promise<string[]> {
  const faults: string[] = []
  for (const [at, till] of tills.entries()) {
    for (let tries = 0; tries < 20 && (await till.modules.repairSharedCatalogImages()).remaining; tries++)
      await new Promise(next => setTimeout(next, 50))
    const files = new Map(rowsOf(till, 'SELECT sku, image_path FROM products').map(row => [row.sku, row.image_path]))
    for (const [code, wanted] of books.photos) {
      const file = String(files.get(code) ?? '')
      const found = existsSync(file) ? sha256(readFileSync(file)) : 'nothing'
      if (books.labels.has(code) && found !== wanted)
        faults.push(`Computer ${at + 1}: the photo of ${code} is ${found}`)
    }
  }
  return faults
}

function* labels(day: Day): Generator<string> {
  const everywhere = [...day.tills.map(till => rowsOf(till, 'SELECT * FROM products')), inCloud(day)]
  for (const [code, label] of day.books.labels)
    for (const [at, products] of everywhere.entries()) {
      const found = products.find(({ sku }) => sku === code) ?? {}
      for (const [field, wanted] of Object.entries(label))
        if (found[field] !== wanted) yield `${at + 1}: ${field} of ${code} is ${found[field]} in place of ${wanted}`
    }
}
