/*
 * Writes purchases with their invoices, items and product links straight into the database, then
 * asks the program for them over its own channels and times the answers. The rows go in first, so
 * that lists, filters and the entry of a new invoice work against full tables. The entry comes
 * last and takes back what it entered.
 */
import type { Db } from '../../main/database/connection'
import { ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'

/** Three thousand invoices of 200 suppliers with their files, thirty lines each: some years of a busy shop. */
function giveInvoices(db: Db): void {
  const count = 3000
  const times = 'created_at, updated_at'
  // Dates run from 1000 days ago to yesterday and then start over, so each has three invoices: `n`
  // 0, 1000 and 2000 fall on the same day.
  const day = "date('now', (n % 1000 - 1000) || ' days')"
  const moment = `${day} || 'T12:00:00.000Z'`
  const numbers = (most: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM numbers WHERE n + 1 < ${most})`
  const suppliers = '(SELECT max(id) FROM suppliers)'
  // Id of the first purchase inserted below. They take consecutive ids, so if the last is 3500 the
  // first is 501, and invoice `n` belongs to purchase 501 + n.
  const purchases = `((SELECT max(id) FROM purchases) - ${count - 1})`
  const key = "printf('35%042d', n)"
  // Each step reads ids that the one before has given, so their order matters. The amounts agree:
  // an item of 6 at 5 makes 30, and thirty of them the 900 of a purchase. `n / 30` drops the
  // remainder, which puts items 0 to 29 on the first purchase and 30 to 59 on the second.
  db.exec(`BEGIN;
    INSERT INTO suppliers (name, ${times}) SELECT 'Distribuidora ' || name, created_at, created_at FROM customers LIMIT 200;
    ${numbers(count)} INSERT INTO purchases (supplier_id, invoice_number, access_key, entry_date, subtotal, total, ${times})
      SELECT ${suppliers} - n % 200, n + 1, ${key}, ${day}, 900, 900, ${moment}, ${moment} FROM numbers;
    ${numbers(count)} INSERT INTO purchase_invoices (supplier_id, purchase_id, access_key, import_code, imported_at, number,
        issue_date, issuer_document, issuer_name, total, xml_content, ${times})
      SELECT ${suppliers} - n % 200, ${purchases} + n, ${key}, 'NF-' || n, ${moment}, n + 1, ${day}, '98765432000198',
        'Distribuidora de Bebidas Ltda', 900, printf('%.*c', 60000, 'x'), ${moment}, ${moment} FROM numbers;
    ${numbers(30 * count)} INSERT INTO purchase_items (purchase_id, product_id, description, quantity, unit_cost, total,
        stock_applied_quantity)
      SELECT ${purchases} + n / 30, 1 + n * 7 % 10000, 'Item ' || n, 6, 5, 30, 6 FROM numbers;
    INSERT INTO purchase_invoice_product_links (purchase_invoice_id, purchase_id, product_id, linked_at)
      SELECT DISTINCT i.id, i.purchase_id, l.product_id, i.imported_at
      FROM purchase_invoices i JOIN purchase_items l ON l.purchase_id = i.purchase_id;
    COMMIT`)
}

export async function measureInvoices(line: Line, db: Db): Promise<void> {
  heading('3,000 incoming invoices with their files')
  giveInvoices(db)
  await measureInvoiceList(line, db)
  await measureInvoiceEntry(line)
}

/** Finding one again, however it is looked for. */
async function measureInvoiceList(line: Line, db: Db): Promise<void> {
  const supplierId = db.prepare('SELECT max(id) FROM suppliers').pluck().get()
  const queries = {
    'fiscal:purchase:list, a page': {},
    'The same of a search': { search: 'bebidas' },
    'The same of one supplier and a year': { supplierId, importedFrom: '2025-01-01', importedTo: '2025-12-31' },
  }
  for (const [name, query] of Object.entries(queries)) {
    const ms = await time(30, run =>
      line.invoke('fiscal:purchase:list', { ...query, page: 1 + (run % 5), pageSize: 20 }),
    )
    note({ name, ms, limit: { ms: 50 } })
  }
  const options = await time(30, () => line.invoke('fiscal:purchase:filter-options', { search: 'bebidas' }))
  note({ name: 'fiscal:purchase:filter-options', ms: options, limit: { ms: 50 } })
}

/** The till waits for it. Half of the goods are new, and new again once the invoice is taken back. */
async function measureInvoiceEntry(line: Line): Promise<void> {
  const preview = await line.invoke('fiscal:purchase:fetch-by-key', { accessKey: `${'2'.repeat(40)}0300` })
  if (preview.canceled) return
  const times: number[] = []
  for (let run = 0; run < 7; run++) {
    const begun = performance.now()
    const entered = await line.invoke('fiscal:purchase:import', { filePath: preview.filePath })
    // The clock stops here, so that taking the invoice back is not counted.
    times.push(performance.now() - begun)
    if ('localId' in entered)
      await line.invoke('fiscal:purchase:remove', { id: entered.localId, pin: ownerPin, reason: 'Medição' })
  }
  note({ name: 'fiscal:purchase:import, 300 lines', ms: median(times), limit: { ms: 1000 } })
}
