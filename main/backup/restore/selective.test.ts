/*
 * Each test gets a fresh till and plays one scene: records are made, a real backup file is
 * written, the live books are changed or emptied, and `applySelectiveBackupRestore` brings chosen
 * groups back from that file. The copy has to be taken before the damage, since it is the only
 * source of what returns. Results are judged straight from the live database, either by single
 * queries or by comparing snapshots of nearly all tables. The same open till and one stocked
 * product are shared by the helpers, which therefore work only inside a test.
 */
import { existsSync, readdirSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { withLinkIndexes } from '../../cleanup/rows'
import { cleanupCustomers, cleanupEverything, cleanupSalesBetween, cleanupSuppliers } from '../../cleanup/scopes'
import { PdvDatabase } from '../../database/connection'
import { restoreStagingFolder } from '../../database/files/staged-restore'
import { setSetting } from '../../frame/settings'
import { takeBack, withCredit } from '../../returns/money/money-fixtures'
import { saleReturnDetail } from '../../returns/money/sale-detail'
import { cash, leaveAsOlder, openTill, stockProduct } from '../../sale/sale-fixtures'
import { notePaidTwice } from '../../sale/store/paid-twice'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { beforeRestore, createLocalBackup } from '../local-backup'
import { restoreGroups } from './records'
import { applySelectiveBackupRestore } from './selective'

let shop: Shop
let bread: number
// The price of 10 is what `sell` reckons with when it pays, and revision 7 is the copy's value in
// the products test, where the live row has moved on to 9 before the restore.
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  setSetting('tenant_id', 'loja')
  bread = stockProduct({ name: 'Pão', price: 10, barcode: '789', cloud_sync_key: 'k1', cloud_revision: 7 })
})
afterEach(() => shop.close())

/**
 * Made by the same call with which `restoreFrom` secures a way back, so the tests read a file such
 * as the program itself writes.
 */
const copy = async () => (await createLocalBackup(beforeRestore, false)).filePath
/**
 * Goes straight to the selective step: the PIN, the check for damage, the backup beforehand and
 * the new start in `restoreFrom` are not exercised here. Of the user only the number is handed
 * over.
 */
const bringBack = (file: string, ...groups: string[]) => applySelectiveBackupRestore(file, groups, { id: 1 }, 'local:x')
/**
 * `raw()` gives each row as an array of values, so expectations depend on the order of the columns
 * in the query.
 */
const rows = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * Pays the exact sum in cash, 30 for three breads. `more` is spread last and can replace the
 * payments, as the sale paid with a voucher does.
 */
const sell = (quantity = 1, more: object = {}) =>
  shop.invoke('sales:create', { items: [{ id: bread, quantity }], payments: [cash(10 * quantity)], ...more } as never)

/**
 * Matched at the start of the name only, so `settings` also covers longer names that begin with
 * it. What changes in these tables goes unseen by each comparison made with `books`.
 */
const ownWork = /^(sqlite_|audit_logs|settings|pos_search_changes|stock_alerts|local_query|search_|catalog_search)/
/** Every row of every table, without when it was written. */
function books(): Record<string, string[]> {
  // The list is read from the database at each call, so a new table joins the comparisons without
  // being named here.
  const tables = rows("SELECT name FROM sqlite_master WHERE type = 'table'").flat() as string[]
  // Rows become sorted text, which makes the order of reading irrelevant but keeps duplicates
  // countable. The two blanked columns are set on rows of tables without them too, which does no
  // harm because both sides of a comparison get the same.
  return Object.fromEntries(
    tables
      .filter(name => !ownWork.test(name))
      .map(name => [
        name,
        shop.db
          .prepare<[], object>(`SELECT * FROM ${name}`)
          .all()
          .map(row => JSON.stringify({ ...row, updated_at: '', receipt_auto_print_json: '' }))
          .sort(),
      ]),
  )
}

// The sales are entangled on purpose: an instalment payment, a return and a voucher spent on a
// later sale must all find each other again after the restore.
test('a month that was deleted by mistake comes back as it was, and what was sold since stays', async () => {
  const { id: onCredit } = (await sellOnCredit(shop)) as { id: number }
  await shop.invoke('credit:receive', { installmentId: 1, amount: 15, pin: ritaPin, paymentMethod: 'Pix' })
  const { id: sold } = (await sell(3, { customerId: 1 })) as { id: number }
  // Two of the three breads go back, 20 of the 30 paid, and the next sale also comes to 20.
  const [line] = saleReturnDetail(sold).items
  const back = await takeBack(shop, sold, { items: [{ saleItemId: line!.id!, quantity: 2 }] })
  const voucher = await shop.invoke('customer-credit:authorize', {
    customerId: 1,
    maxAmount: 100,
    code: back.code!,
  } as never)
  await sell(2, { payments: [withCredit(voucher as never)], customerId: 1 })
  // A fiscal document and a converted quote both point at the sale, so links from outside the
  // sales tables are tested as well.
  shop.db.exec(`
    INSERT INTO fiscal_documents (sale_id, document_type, status, created_at, updated_at) VALUES (${sold}, 'nfce', 'authorized', 'x', 'x');
    INSERT INTO service_quotes (quote_number, customer_name, public_token, sale_id, converted_at, created_at, updated_at)
      VALUES ('Q1', 'Ana', 't', ${sold}, 'then', 'x', 'x')`)
  const before = books()

  const file = await copy()
  // `transaction` returns a function, hence the second pair of brackets that runs it.
  expect(shop.db.transaction(() => withLinkIndexes(() => cleanupSalesBetween('2026-07-01', '2026-07-31')))()).toBe(5)
  expect(onCredit).toBeGreaterThan(0)
  // The next sale falls in August, outside the month just deleted. `gone` is taken before it and
  // `later` after it, so their difference is what that sale wrote.
  shop.clock.set('2026-08-01T12:00:00Z')
  const gone = books()
  await sell()
  const later = books()
  const result = await bringBack(file, 'sales')
  expect(result).toMatchObject({ groups: ['sales'], rowCount: expect.any(Number) })
  expect(result).not.toHaveProperty('skipped')

  const now = books()
  // Each table should hold its old rows plus the August ones. A fresh row that equals an old one
  // is added only once, otherwise the expected list would be longer than the table.
  for (const [table, were] of Object.entries(before)) {
    const fresh = later[table]!.filter(row => !gone[table]!.includes(row))
    const expected = [...were, ...fresh.filter(row => !were.includes(row))].sort()
    // For these four the simple sum of old and new rows is not expected. Customers and sums have
    // their own checks below; products and the ranking are not compared in this test.
    if (!['products', 'customers', 'pos_ranking', 'sales_sums'].includes(table))
      expect({ [table]: now[table] }).toEqual({ [table]: expected })
  }
  // Looser than equality: the old sums must be there, and further rows, such as those for August,
  // may stand beside them.
  expect(now.sales_sums).toEqual(expect.arrayContaining(before.sales_sums!))
  // Exact equality is possible because the August sale names no customer.
  expect(now.customers).toEqual(before.customers)
  // SQLite answers with one row for each broken link, so an empty list means that every reference
  // finds its row.
  expect(rows('PRAGMA foreign_key_check')).toEqual([])
  // A staging folder that was never made and one that is empty are both fine; a leftover file is
  // not.
  expect(existsSync(restoreStagingFolder()) ? readdirSync(restoreStagingFolder()) : []).toEqual([])
  // Restoring the same copy twice must not double anything: the second time finds its records
  // present and writes none.
  expect(await bringBack(file, 'sales')).toMatchObject({ rowCount: 0 })
})

test.each(['a copy', 'an older copy'])(
  '%s still knows who was paid twice, and whose cash went through another register',
  async which => {
    const [first, late] = (await Promise.all([sell(), sell()])) as SaleResult[] as [SaleResult, SaleResult]
    const document = { part: 'Orçamento', origin: { quoteId: 1 } }
    notePaidTwice(late, 'O orçamento 1 já estava pago.', { documentLost: true, document, heldBy: first.id })
    // A cash withdrawal tied to the first sale. It outlives the deletion of that sale, but loses
    // its link.
    shop.db.exec(`INSERT INTO cash_movements (cash_session_id, type, amount, purpose_code, note, created_at, sale_id)
    VALUES (1, 'withdrawal', 5, 'exchange', 'Correção da venda ${first.number}', 'x', ${first.id})`)
    // `UNION ALL` needs equally many columns on both sides, so the seven values on the right must
    // be adjusted whenever `second_payments` gains or loses a column.
    const money = () =>
      rows('SELECT * FROM second_payments UNION ALL SELECT 0, sale_id, note, 0, 0, 0, 0 FROM cash_movements')
    const before = money()
    const file = await copy()
    if (which === 'an older copy') {
      // The copy itself is altered, not the live database, and it is closed before the restore
      // reads it.
      const older = new PdvDatabase(file)
      leaveAsOlder(older)
      older.close()
    }
    shop.db.transaction(() => withLinkIndexes(() => cleanupSalesBetween('2026-07-01', '2026-07-31')))()
    // The second payment is gone, and the cash movement stays with an empty sale number. The
    // restore has to fill that link in again on a row that still exists.
    expect(money()).toEqual([[0, null, expect.any(String), 0, 0, 0, 0]])
    await bringBack(file, 'sales')
    expect(money()).toEqual(before)
  },
)

// The fixed numbers in the SQL rely on a fresh database: the credit sale is sale 1, the cash sale
// is sale 2, and both belong to customer 1.
test('a bath comes back with its pet, and a tutor with the credits that were paid', async () => {
  await sellOnCredit(shop)
  await sell(1, { customerId: 1 })
  const at = "'2026-07-01', '2026-07-01'"
  // Appointment number, sale, customer and pet, in the order of the columns below.
  const names = "'2', 2, 1, 1"
  shop.db.exec(`
    INSERT INTO customer_pets (id, customer_id, name, sync_uuid, created_at, updated_at) VALUES (1, 1, 'Rex', 'p', ${at});
    INSERT INTO petshop_vaccinations (pet_id, vaccine_name, sync_uuid, created_at, updated_at) VALUES (1, 'Raiva', 'v', ${at});
    INSERT INTO petshop_service_plans (id, name, sync_uuid, created_at, updated_at) VALUES (1, 'Banhos', 's', ${at});
    INSERT INTO petshop_plan_contracts (id, contract_number, plan_id, customer_id, starts_on, expires_on, credits_total,
      credits_used, sync_uuid, created_at, updated_at) VALUES (1, 'C', 1, 1, '2026-07-01', '2026-12-01', 4, 1, 'c', ${at});
    INSERT INTO petshop_appointments (id, appointment_number, sale_id, customer_id, pet_id, starts_at, sync_uuid, created_at,
      updated_at) VALUES (1, ${names}, '2026-07-01T10:00', 'a', ${at});
    INSERT INTO petshop_credit_ledger (contract_id, pet_id, appointment_id, sale_id, movement_type, credits, balance_after,
      sync_uuid, created_at, updated_at) VALUES (1, 1, 1, 2, 'consume', -1, 3, 'l', ${at});
    INSERT INTO petshop_sale_item_links (sale_id, sale_item_id, customer_id, pet_id, appointment_id, plan_contract_id, credits_used,
      sync_uuid, created_at, updated_at) SELECT 2, id, 1, 1, 1, 1, 1, 'k', ${at} FROM sale_items WHERE sale_id = 2;
    INSERT INTO petshop_fiscal_pending (sale_id, customer_id, sync_uuid, created_at, updated_at) VALUES (2, 1, 'f', ${at})`)
  const pets = () => Object.entries(books()).filter(([table]) => /^(petshop_|customer_pets)/.test(table))
  const before = pets()
  const file = await copy()
  shop.db.transaction(() => withLinkIndexes(() => cleanupSalesBetween('2026-07-01', '2026-07-31')))()
  // Proves that the deletion touched these tables; without it the next comparison could pass with
  // nothing restored.
  expect(pets()).not.toEqual(before)
  await bringBack(file, 'sales')
  expect(pets()).toEqual(before)
  // The second half starts from the restored state and uses the same file, this time with the
  // customers wiped and only their group brought back.
  shop.db.transaction(() => withLinkIndexes(cleanupCustomers))()
  await bringBack(file, 'customers')
  expect(pets()).toEqual(before)
})

// The copy shows everything open, while the live books show it paid, converted, returned or
// cleared. The live state has to win in each of the six groups.
test('nothing that was settled since the copy is open again', async () => {
  await sellOnCredit(shop)
  const { id: sold } = (await sell(2)) as { id: number }
  shop.db.exec(`
    INSERT INTO accounts (type, description, amount, due_date, created_at, updated_at) VALUES ('payable', 'Luz', 90, '2026-08-10', 'x', 'x');
    INSERT INTO service_quotes (quote_number, customer_name, public_token, created_at, updated_at) VALUES ('Q1', 'Ana', 't', 'x', 'x');
    INSERT INTO restaurant_tables (id, code, name, status, created_at, updated_at) VALUES (1, 'M1', 'Mesa 1', 'occupied', 'x', 'x');
    INSERT INTO restaurant_table_items (table_id, item_name, total, created_at, updated_at) VALUES (1, 'Suco', 8, 'x', 'x');
    INSERT INTO customer_returnables (local_uuid, sync_uuid, customer_id, source_product_id, return_product_id, quantity_expected, created_at, updated_at)
      VALUES ('r', 'r', 1, 1, 1, 2, 'x', 'x');
    INSERT INTO fiscal_retry_queue (sale_id, created_at, updated_at) VALUES (${sold}, 'x', 'x')`)
  const file = await copy()
  shop.clock.advance(60_000)
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Pix' })
  // None of these statements sets `updated_at`, so a newer date on the row is not what the test
  // offers as a sign of the change. The sale's line is also written anew as number 99 with the
  // same two breads for 20, and the old line must not come back beside it.
  shop.db.exec(`
    UPDATE accounts SET status = 'paid', paid_amount = 90 WHERE description = 'Luz';
    UPDATE service_quotes SET sale_id = ${sold}, converted_at = 'now';
    DELETE FROM restaurant_table_items; UPDATE restaurant_tables SET status = 'available';
    UPDATE customer_returnables SET status = 'returned', quantity_returned = 2;
    DELETE FROM fiscal_retry_queue; DELETE FROM sale_items WHERE sale_id = ${sold};
    INSERT INTO sale_items (id, sale_id, product_id, description, quantity, unit_price, cost, total)
      VALUES (99, ${sold}, 1, 'Pão', 2, 10, 4, 20)`)
  const before = books()
  const all = ['customers', 'sales', 'finance', 'suppliers', 'restaurant', 'fiscal']
  expect(await bringBack(file, ...all)).toMatchObject({ rowCount: 0 })
  expect(books()).toEqual(before)
})

// What the copy knows better, such as name and price, returns; what has moved on since, such as
// the cloud revision and spent credit, stays.
test('products come back as they were, without what belongs to others today', async () => {
  const other = stockProduct({ name: 'Bolo', barcode: '555', sku: 'B' })
  const shirt = stockProduct({ name: 'Camisa' })
  // The stock of the shirt is the sum of its variants, 3 + 4 = 7, and that sum must be right again
  // after the restore.
  shop.db.exec(`INSERT INTO product_variants (product_id, name, stock, price, created_at, updated_at)
    VALUES (${shirt}, 'P', 3, 30, 'x', 'x'), (${shirt}, 'M', 4, 30, 'x', 'x');
    UPDATE products SET stock = 7, price = 30 WHERE id = ${shirt};
    INSERT INTO categories (id, name, created_at, updated_at) VALUES (1, 'Padaria', 'a', 'a');
    INSERT INTO customers (id, name, store_credit_balance, created_at, updated_at) VALUES (1, 'Ana', 50, 'x', 'x')`)
  const file = await copy()
  // Made after the copy, so the restore knows nothing of it and must leave its stock of 100 and
  // its marks alone.
  const tea = stockProduct({ name: 'Chá', barcode: null as never })
  // Bread and cake swap barcodes. Both are emptied first so that no two products hold the same one
  // at any moment, and the restore faces the same knot when it swaps them back.
  shop.db.exec(`
    UPDATE products SET price = 99, cloud_revision = 9, cloud_payload_hash = 'h', cloud_synced_at = 's' WHERE id = ${bread};
    UPDATE products SET barcode = NULL WHERE id IN (${bread}, ${other});
    UPDATE products SET barcode = '789' WHERE id = ${other};
    UPDATE products SET barcode = '555' WHERE id = ${bread};
    UPDATE product_variants SET stock = 0; UPDATE products SET stock = 0 WHERE id = ${shirt};
    UPDATE categories SET name = 'Pães'; INSERT INTO categories (id, name, created_at, updated_at) VALUES (2, 'Padaria', 'b', 'b');
    UPDATE customers SET name = 'Anna', store_credit_balance = 5`)
  await bringBack(file, 'products', 'customers')
  const marks = 'cloud_revision, cloud_payload_hash, cloud_synced_at, cloud_stock_force'
  // The price goes from 99 back to 10, but the revision stays at 9 instead of falling to the
  // copy's 7. The emptied hash and sync time and the stock mark of 1 belong to a product that was
  // changed here.
  expect(rows(`SELECT price, barcode, ${marks} FROM products WHERE id = ${bread}`)).toEqual([[10, '789', 9, '', '', 1]])
  expect(rows(`SELECT barcode FROM products WHERE id = ${other}`)).toEqual([['555']])
  expect(rows(`SELECT stock, cloud_stock_force FROM products WHERE id IN (${shirt}, ${tea})`)).toEqual([
    [7, 1],
    [100, 0],
  ])
  // Category 1 was called Padaria in the copy, but number 2 bears that name today, so number 1
  // keeps its present name.
  expect(rows('SELECT id, name FROM categories ORDER BY id')).toEqual([
    [1, 'Pães'],
    [2, 'Padaria'],
  ])
  // The credit is spent, whatever the copy says.
  expect(rows('SELECT name, store_credit_balance FROM customers')).toEqual([['Ana', 5]])

  // Now the tea owns the barcode 789. The deleted bread becomes active again without a barcode,
  // because taking it back would rob the tea.
  shop.db.exec(`UPDATE products SET barcode = NULL, deleted_at = 'x', active = 0 WHERE id = ${bread};
    UPDATE products SET barcode = '789' WHERE id = ${tea}`)
  await bringBack(file, 'products')
  expect(rows(`SELECT name, barcode, active FROM products WHERE id IN (${bread}, ${tea})`)).toEqual([
    ['Pão', null, 1],
    ['Chá', '789', 1],
  ])
})

// Records are recognised by what they say, not only by their number. Two bills called Luz differ
// in amount and due date, two customers called João in their phone.
test('what the company gave back under other numbers is not brought a second time, and namesakes stay two', async () => {
  const at = "'2026-07-30T10:00:00Z', 'x'"
  // The argument is either empty or `id,`, so the same statement serves for bills with given
  // numbers and without.
  const bills = (numbers: string) =>
    `INSERT INTO accounts (${numbers} type, description, amount, due_date, created_at, updated_at) VALUES`
  shop.db.exec(`INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (1, 'João', '1', ${at}), (2, 'João', '2', ${at});
    ${bills('')} ('payable', 'Luz', 90, '2026-08-10', ${at}), ('payable', 'Luz', 70, '2026-09-10', ${at})`)
  for (const customerId of [1, 2]) await sell(1, { customerId })
  const file = await copy()
  // The bills return with their numbers crossed: the one of 90 was first and is now 22, the one of
  // 70 was second and is now 21. Of the two customers only the first is there, as number 11.
  shop.db.exec(`DELETE FROM sale_items; DELETE FROM sale_payments; DELETE FROM sales; DELETE FROM customers; DELETE FROM accounts;
    INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (11, 'João', '1', ${at});
    ${bills('id,')} (21, 'payable', 'Luz', 70, '2026-09-10', ${at}), (22, 'payable', 'Luz', 90, '2026-08-10', ${at})`)
  expect(await bringBack(file, 'finance')).toMatchObject({ rowCount: expect.any(Number) })
  expect(rows('SELECT id, amount FROM accounts')).toEqual([
    [21, 70],
    [22, 90],
  ])
  await bringBack(file, 'customers', 'sales')
  // The first sale must follow its customer from number 1 to 11. The second João was missing and
  // comes back under his own number 2.
  expect(rows('SELECT c.id, phone FROM sales s JOIN customers c ON c.id = customer_id ORDER BY s.id')).toEqual([
    [11, '1'],
    [2, '2'],
  ])
})

// Seu Raul and Dona Nair exist only as names written on a sale and a service order. Bringing back
// the customers group alone must restore those too, along with the purchases and debts of
// registered customers.
test('customers who were wiped come back with what they bought and owe, and so do people nobody had registered', async () => {
  await sellOnCredit(shop)
  await sell(2, { customerId: 1 })
  await sell(1, { customerName: 'Seu Raul' })
  shop.db.exec(`INSERT INTO technical_service_orders (order_number, customer_name, customer_phone, created_at, updated_at)
    VALUES ('OS-1', 'Dona Nair', '11987654321', 'x', 'x')`)
  const file = await copy()
  const before = books()
  shop.db.transaction(cleanupCustomers)()
  await bringBack(file, 'customers')
  const now = books()
  for (const table of ['customers', 'sales', 'credit_sales', 'accounts', 'technical_service_orders'])
    expect(now[table]).toEqual(before[table])
})

// Only the customers group is asked for, yet the car refers to a row in the vehicle catalogue,
// which has been emptied too. The join finds nothing unless that row comes along.
test('a customer’s car comes back with the model that it is, though no part is known to fit it', async () => {
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', 'x', 'x');
    INSERT INTO autoparts_vehicles (id, make, model, created_at, updated_at) VALUES (7, 'Fiat', 'Uno', 'x', 'x');
    INSERT INTO autoparts_customer_vehicles (customer_id, catalog_vehicle_id, created_at, updated_at) VALUES (1, 7, 'x', 'x')`)
  const file = await copy()
  shop.db.transaction(() => withLinkIndexes(cleanupEverything))()
  await bringBack(file, 'customers')
  const models = 'autoparts_customer_vehicles c JOIN autoparts_vehicles v ON v.id = c.catalog_vehicle_id'
  expect(rows(`SELECT v.model FROM ${models}`)).toEqual([['Uno']])
})

// Compared over all the books, so the supplier number on the bread, which lives in the products
// table, has to return as well.
test('suppliers who were deleted come back with their goods and bills', async () => {
  shop.db.exec(`INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Moinho', 'x', 'x');
    INSERT INTO supplier_products (supplier_id, product_id, created_at, updated_at) VALUES (1, ${bread}, 'x', 'x');
    INSERT INTO purchases (supplier_id, entry_date, created_at, updated_at) VALUES (1, 'x', 'x', 'x');
    INSERT INTO purchase_items (purchase_id, description, quantity) VALUES (1, 'Pão', 5);
    UPDATE products SET supplier_id = 1`)
  const file = await copy()
  const before = books()
  shop.db.transaction(cleanupSuppliers)()
  await bringBack(file, 'suppliers')
  expect(books()).toEqual(before)
})

// The copy is stripped of tables and columns that the live database has, so the restore cannot
// assume that both have the same shape.
test('a copy of an old version gives what it has', async () => {
  await sellOnCredit(shop)
  await sell(2)
  const file = await copy()
  const old = new PdvDatabase(file)
  const parts = old
    .prepare("SELECT type, name FROM sqlite_master WHERE type IN ('view', 'trigger')")
    .raw()
    .all() as string[][]
  // Views and triggers go first, because SQLite refuses to drop a column that one of them still
  // uses.
  for (const [type, name] of parts) old.exec(`DROP ${type} ${name}`)
  // With foreign keys on, dropping a table first deletes its rows, which could fail or spread to
  // the tables that refer to them.
  for (const table of ['customer_credit_redemptions447', 'credit_status_reversals', 'product_returns', 'cash_sessions'])
    old.exec(`PRAGMA foreign_keys = OFF; DROP TABLE ${table}`)
  for (const [table, column] of [
    ['sales', 'origin_register_code'],
    ['customers', 'cashback_balance'],
    ['products', 'extra_costs_json'],
    ['service_quotes', 'converted_at'],
  ])
    old.exec(`ALTER TABLE ${table} DROP COLUMN ${column}`)
  old.close()
  const before = rows('SELECT id, number, total FROM sales')
  shop.db.transaction(() => cleanupSalesBetween('2026-07-01', '2026-07-31'))()
  // Every group but the first key of `restoreGroups`, so the test depends on the order of the keys
  // in that object.
  await bringBack(file, ...Object.keys(restoreGroups).slice(1))
  expect(rows('SELECT id, number, total FROM sales')).toEqual(before)
  // The table of reversals is missing from this copy, but the instalments must come back
  // regardless.
  expect(rows('SELECT count(*) FROM credit_installments')).not.toEqual([[0]])
})

// Sale and lines are left out together: lines brought back alone would hang on a stranger's sale.
// The count of 1 is what `put` turns into the sentence about records that did not return.
test('a record whose number is another one’s today stays away whole, and the answer says so', async () => {
  await sell()
  const file = await copy()
  shop.db.transaction(() => cleanupSalesBetween('2026-07-01', '2026-07-31'))()
  // Clears SQLite's memory of the highest numbers given, so the next sale gets the number of the
  // one just deleted.
  shop.db.exec("DELETE FROM sqlite_sequence WHERE name IN ('sales', 'sale_items')")
  shop.clock.advance(60_000)
  await sell(5)
  const before = books()
  expect(await bringBack(file, 'sales')).toMatchObject({ rowCount: 0, skipped: 1 })
  expect(books()).toEqual(before)
})

// No group, or the full one in whatever company, gives null, which is why `put` deals with a full
// restore before it comes here. Barcodes push other groups aside, and `put` counts on that when it
// looks only at `groups[0]`.
test.each([
  [[], null],
  [['FULL', 'sales'], null],
  [['unknown'], 'Escolha ao menos um grupo'],
  [['fiscal', 'barcodes'], { groups: ['barcodes'] }],
])('the groups %j', async (groups, expected) => {
  // Not awaited yet, so that a refusal can be examined as a rejected promise.
  const asked = bringBack(await copy(), ...groups)
  if (typeof expected === 'string') await expect(asked).rejects.toThrow(expected)
  else if (expected) expect(await asked).toMatchObject(expected)
  else expect(await asked).toBeNull()
})

// The role changes only after the copy is made. Sales belong to the till itself, and the last call
// passes simply by not throwing.
test('a till leaves to the Host what the Host owns', async () => {
  const file = await copy()
  setSetting('device_role', 'terminal')
  for (const group of ['barcodes', 'customers', 'products', 'suppliers'])
    await expect(bringBack(file, group)).rejects.toThrow('gerenciados pelo computador Host')
  await bringBack(file, 'sales')
})

// Number 2 in the copy is juliana, who goes by 7 here, while 2 is now Tiago. The sale must follow
// the username to 7; keeping the number would credit it to the wrong person.
test('sales from another computer stay with whoever made them, by whatever number they go here', async () => {
  await sell()
  shop.db.exec("UPDATE sales SET operator_id = 2, operator_username = 'juliana'")
  const file = await copy()
  shop.db.exec(`DELETE FROM sale_items; DELETE FROM sale_payments; DELETE FROM sales; UPDATE users SET id = 7 WHERE id = 2;
    INSERT INTO users (id, name, username, pin_hash, created_at, updated_at) VALUES (2, 'Tiago', 'tiago', '', '', '')`)
  await bringBack(file, 'sales')
  expect(rows('SELECT operator_id FROM sales')).toEqual([[7]])
})
