/*
 * Builds the data that the benches run on. For each company `fill` makes one product, customer,
 * cash session and sale through the program, then `multiply` copies the newest row of each table,
 * with SQL expressions for what differs. The order counts: sales point at sessions, customers and
 * products by computed ids, and lines, payments and notes are then derived from the sales.
 * Everything goes through `state.db`, which signing on and reopening replace.
 */
import { openCash } from '../../main/cash/open'
import { saveCategory } from '../../main/catalog/categories'
import { saveProduct } from '../../main/catalog/product/save'
import { initDb } from '../../main/database/open'
import { products } from '../../main/database/schema/catalog'
import { customers } from '../../main/database/schema/customers'
import { fiscalDocuments, fiscalRetryQueue, saleItems, salePayments, sales } from '../../main/database/schema/sales'
import { auditLogs } from '../../main/database/schema/shop'
import { cashSessions, stockAdjustments } from '../../main/database/schema/stock'
import { insertRow } from '../../main/database/write-row'
import { now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import { registerAccount } from '../../main/login/account/login'
import { insertRecord } from '../../main/records/write'
import { createSale } from '../../main/sale/create'
import { synchronizeEverything } from '../../main/sync/cycle/everything'
import { openCompanyFolder, signOn } from '../example-shop/company'
import { giveDebts } from './debts'
import { barcodeOf, nameOf, size } from './goods'
import { multiply } from './multiply'
import { weighGoods } from './weighed-goods'

/* Fills two companies with what a busy shop has after two years. One record of each kind is made by the program itself;
   the database then makes the others from it, every trigger included. */

async function fill(): Promise<void> {
  const { db } = state
  const text = { deterministic: true }
  // Lets the SQL of `multiply` call the same functions that name and number the first product
  // here.
  db.function('good_name', text, n => nameOf(Number(n)))
  db.function('good_barcode', text, n => barcodeOf(Number(n)))
  // Categories come first, because the copied products name them from `Setor 1` to `Setor 40`.
  for (let n = 1; n <= size.categories; n++) saveCategory({ data: { name: `Setor ${n}` } })
  saveProduct({ data: { name: nameOf(0), barcode: barcodeOf(0), category: 'Setor 1', price: 5, cost: 3, stock: 100 } })
  insertRecord({ table: 'customers', data: { name: 'Cliente 0', phone: '11900000000' } })
  openCash({ openingAmount: 100 })
  const payments = [{ methodCode: 'cash', amount: 5 }]
  await createSale({ items: [{ id: 1, quantity: 1 }], payments, printAfterSale: false })
  // Copies keep what their model holds in each column that is not overridden, so closing this one
  // session closes the 730 made from it.
  db.exec("UPDATE cash_sessions SET status = 'closed', review_status = 'reviewed', closed_at = opened_at")
  db.exec("UPDATE sales SET synced_at = created_at, sync_uuid = '', request_id = ''")

  // A shop that gets a power cut now is simply filled again.
  db.pragma('synchronous = OFF')
  // A negative size counts in KiB, so this is a cache of about 500 MB.
  db.pragma('cache_size = -500000')
  multiply(products, size.products, {
    name: 'good_name(n)',
    barcode: 'good_barcode(n)',
    category: `'Setor ' || (1 + n % ${size.categories})`,
    price: '2 + n % 90',
    favorite: 'n % 500 = 0',
  })
  weighGoods(db)
  multiply(customers, size.customers, { name: "'Cliente ' || n", phone: "'119' || (10000000 + n)", whatsapp: "''" })

  const days = 730
  // Spreads the sales evenly over two years, ending now. Sale 200,000 lies 0 minutes back, and
  // sale 100,000 lies 100,000 * 1,051,200 / 200,000 = 525,600 minutes back, which is 365 days.
  const moment = (format: string, n: string) =>
    `strftime('${format}', 'now', '-' || ((${size.sales} - ${n}) * ${days * 1440} / ${size.sales}) || ' minutes')`
  const stamp = (n: string) => moment('%Y-%m-%dT%H:%M:%fZ', n)
  const dayStart = `strftime('%Y-%m-%dT11:00:00.000Z', 'now', '-' || (${days + 1} - n) || ' days')`
  multiply(cashSessions, days, { opened_at: dayStart, closed_at: dayStart })
  // One to five lines in a sale. The sums and the lines themselves both use this, so they must go
  // on sharing it: `n` 7 gives 3 lines, and at the model's price of 5 a total of 15.
  const linesOf = (n: string) => `(1 + ${n} % 5)`
  const sums = { total: `5 * ${linesOf('n')}`, subtotal: `5 * ${linesOf('n')}`, gross_total: `5 * ${linesOf('n')}` }
  // The program's own sale has id 1, so copy `n` gets id n + 1. Sessions work alike: the 730
  // copies have ids 2 to 731, and `cash_session_id` runs from 2 for the first sale to 731 for the
  // last.
  multiply(sales, size.sales, {
    ...sums,
    number: "'V' || n",
    customer_id: `iif(n % 4, NULL, 1 + n % ${size.customers})`,
    cash_session_id: `2 + n * ${days - 1} / ${size.sales}`,
    sync_uuid: 'lower(hex(randomblob(16)))',
    created_at: stamp('n'),
    updated_at: stamp('n'),
    synced_at: stamp('n'),
    business_date: moment('%Y-%m-%d', 'n'),
    business_time: moment('%H:%M:%S', 'n'),
    fiscal_requested: 'n % 2',
    requested_document_type: "iif(n % 2, 'nfce', 'non_fiscal')",
    requested_fiscal_environment: "iif(n % 2, 'production', '')",
  })
  // A few goods are sold all the time, most of them now and then.
  const chance = '((s.id * 7919 + line.n * 104729) % 10007) / 10007.0'
  // `s.id - 1` turns an id back into the `n` that its total was worked out from. Sale 1 is left
  // out, since the program gave it its line already.
  const line = `sales s JOIN (SELECT n FROM numbers) line ON line.n <= ${linesOf('(s.id - 1)')} AND s.id > 1`
  // `chance` is at least 0 and below 1, so the id stays within 1 to 50,000. Its cube leans towards
  // low ids: a chance of 0.5 gives 1 + 6250, so about half of all lines share the first eighth of
  // the goods.
  const product = `1 + CAST(${size.products} * ${chance} * ${chance} * ${chance} AS INTEGER)`
  // Five is the most lines a sale can have; with a smaller count the longer sales would lack lines
  // that their totals include.
  multiply(saleItems, 5, { sale_id: 's.id', product_id: product }, line)
  const moved = { product_id: product, created_at: 's.created_at', synced_at: 's.created_at' }
  multiply(stockAdjustments, 5, moved, line)
  const sale = 'sales s'
  const paid = { sale_id: 's.id', amount: 's.total', received_amount: 's.total', net_amount: 's.total' }
  // With a count of 1 `numbers` is a single row, so the join gives one payment for each sale.
  multiply(salePayments, 1, { ...paid, created_at: 's.created_at' }, `${sale} JOIN numbers ON s.id > 1`)
  multiply(auditLogs, 1, { created_at: 's.created_at' }, `${sale} JOIN numbers ON s.id > 1`)
  giveNotes()
  await giveDebts()
  db.close()
  // The next opening finds nothing new to look at.
  initDb()
  // `db` is closed by now, so this must go through the connection that `initDb` opened. It moves
  // the write-ahead log into the database file and cuts the log to nothing.
  state.db.pragma('wal_checkpoint(TRUNCATE)')
}

/** Every second sale asked for its note; the latest of them still wait. */
function giveNotes(): void {
  const stamp = now()
  const note = {
    sale_id: 1,
    document_type: 'nfce',
    environment: 'production',
    status: 'authorized',
    model: '65',
    provider_response: '{"ok":true,"status":"autorizada","cStat":"100"}',
    created_at: stamp,
    updated_at: stamp,
  }
  // Sale 1 gets a document and a queue entry only to serve as models. Its id is odd, so the copies
  // for even ids do not give it a second one.
  const last_document_id = insertRow(state.db, fiscalDocuments, note)
  const { document_type } = note
  const entry = { sale_id: 1, document_type, status: 'issued', last_document_id, created_at: stamp, updated_at: stamp }
  insertRow(state.db, fiscalRetryQueue, entry)

  // Even ids are the sales whose `n` was odd, the ones that have `fiscal_requested` set.
  const asked = 'sales s JOIN numbers ON s.id % 2 = 0'
  // Only even ids count here, hence twice the number of notes: those above 196,001 are 196,002 to
  // 200,000, exactly 2000.
  const waits = (yes: string, no: string) => `iif(s.id > ${size.sales - 2 * size.waitingNotes + 1}, ${yes}, ${no})`
  const times = { created_at: 's.created_at', updated_at: 's.created_at' }
  multiply(
    fiscalDocuments,
    1,
    { ...times, sale_id: 's.id', status: waits("'error'", "'authorized'"), access_key: "printf('%044d', s.id)" },
    asked,
  )
  // Looks up the document copied just above, so the documents must be there before the queue is
  // filled.
  const document = '(SELECT id FROM fiscal_documents WHERE sale_id = s.id)'
  const reason = `'Venda registrada, aguardando correção fiscal: SEFAZ fora do ar | {"error":"SEFAZ fora do ar"}'`
  multiply(
    fiscalRetryQueue,
    1,
    {
      ...times,
      sale_id: 's.id',
      last_document_id: document,
      status: waits("'pending'", "'issued'"),
      last_error: waits(reason, "''"),
    },
    asked,
  )
}

try {
  openCompanyFolder()
  await state.desktop.ready()
  await signOn()
  await fill()
  await signOn(() =>
    registerAccount({
      companyName: 'Segunda Loja',
      name: 'Rita Moraes',
      document: '11444777000161',
      email: 'segunda@exemplo.test',
      whatsapp: '11987654322',
      password: 'loja1234',
      confirmPassword: 'loja1234',
      businessModule: 'retail',
      acceptTerms: true,
      acceptWhatsappBilling: true,
    }),
  )
  // Works on the second company, because `fill` takes `state.db` anew each time it is called.
  await fill()
  // A shop of two years has its goods and people in the cloud.
  await synchronizeEverything()
  state.db.close()
  state.desktop.exit(0)
} catch (error) {
  console.error('The large shop could not be made:', error)
  process.exit(1)
}
