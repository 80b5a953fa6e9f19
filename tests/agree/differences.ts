import { roundCurrency } from '../../common/money'
import { sumOf, whole } from './books'
import type { Day, Till } from './day'
import { millilitres } from './goods'

/** Where the books, the computers and the cloud don't say the same. */
export async function differences(day: Day): Promise<string[]> {
  return [...stock(day), ...(await sales(day)), ...debts(day), ...labels(day)]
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
        rowsOf(till, 'SELECT sku, stock, stock_in_use FROM products UNION ALL SELECT sku, stock, 0 FROM product_variants'),
      ),
    ),
    onShelves(inCloud(day).flatMap(product => [product, ...((product.variants as Row[]) ?? [])])),
  ]
  for (const place of day.books.shelves.keys()) {
    const found = everywhere.map(shelves => shelves.get(place))
    const wanted = day.books.mayHold(place)
    if (!same(found) || !wanted.includes(found[0]!)) yield `${place}: ${said(found)} in place of ${wanted}`
  }
}

const inCloud = ({ company }: Day) => [...company.account.catalog.values()].map(({ product }) => product)

async function sales(day: Day): Promise<string[]> {
  const { books, company } = day
  const faults: string[] = []
  const compare = (where: string, found: readonly Row[], wanted: typeof books.sales) => {
    if (found.length !== wanted.length) faults.push(`${where} has ${found.length} sales in place of ${wanted.length}`)
    for (const { uuid, total, state } of wanted) {
      const sale = found.find(one => one.uuid === uuid)
      if (sale?.total !== total || (sale.status === 'cancelled') !== (state === 'cancelled'))
        faults.push(`${where}: ${said(sale)} in place of ${said({ uuid, total, state })}`)
    }
  }
  const sent = [...company.account.sales.values()].map(({ uuid, record }) => ({ uuid, ...record }) as Row)
  compare(
    'The cloud',
    sent.map(({ uuid, status, total, originalSale447 }) => ({ uuid, status, total, ...(originalSale447 as Row) })),
    books.sales,
  )

  // The list asks the cloud and shows the answer when it is there.
  const query = { period: 'all', pageSize: 500 }
  const host = day.till(0)
  let list = await host.invoke('sales:recent', query)
  for (let tries = 0; tries < 50 && !list.cloudManaged; tries++) {
    await new Promise(next => setTimeout(next, 20))
    list = await host.invoke('sales:recent', query)
  }
  compare(
    "The Host's list",
    list.rows.map(({ sync_uuid: uuid, status, total }) => ({ uuid, status, total })),
    books.sales.filter(({ state }) => state !== 'cancelled'),
  )
  for (const [at, { modules }] of day.tills.entries()) {
    const drawer = modules.cashSessionSummary(1)!.drawerExpected
    if (drawer !== books.drawers[at]) faults.push(`Drawer ${at + 1}: ${drawer} in place of ${books.drawers[at]}`)
    const deviceId = company.account.devices[at]!.id
    const register = list.cashBreakdown.find(row => (row as Row).device_id === deviceId)?.sold ?? 0
    const wanted = sumOf(books.sales.filter(sale => sale.at === at && sale.state !== 'cancelled').map(receivedFor))
    if (register !== wanted) faults.push(`Register ${at + 1}: ${register} in place of ${wanted}`)
  }
  return faults
}

/** A sale on credit brings nothing itself: its money comes with receipts. */
const receivedFor = ({ total, cash, state }: Day['books']['sales'][number]) =>
  state === 'receipt' || cash === total ? total : 0

function* debts(day: Day): Generator<string> {
  for (const [at, till] of day.tills.entries()) {
    const owed = new Map(
      rowsOf(
        till,
        `SELECT c.phone, c.credit_balance AS balance,
           (SELECT COALESCE(sum(a.amount - a.paid_amount), 0) FROM accounts a WHERE a.customer_id = c.id
              AND a.type = 'receivable' AND a.deleted_at = '' AND a.status IN ('open', 'overdue')) AS ledger
         FROM customers c`,
      ).map(({ phone, ledger, balance }) => [phone, [roundCurrency(ledger), roundCurrency(balance)]]),
    )
    for (const { mark, at: known } of day.books.customers) {
      if (known > 0 && known !== at) continue
      const wanted = sumOf(
        day.books.debts.filter(debt => debt.mark === mark && (!debt.at || debt.at === at)).map(({ open }) => open),
      )
      if (owed.get(mark)?.[0] !== wanted) yield `${at + 1}: ${mark} owes ${said(owed.get(mark))} in place of ${wanted}`
    }
  }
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
