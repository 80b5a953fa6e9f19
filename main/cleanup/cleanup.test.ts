/*
 * Runs the clean-ups through the shop's own channels against a database in which one customer, two
 * sales and two products are referred to from many tables. Each test starts from a newly filled
 * shop, calls `clean` with a valid PIN and phrase unless it replaces them, and then counts rows,
 * looks for dangling references or searches for what should be gone. The later tests turn to
 * refusals, where the point is that nothing was deleted.
 */
import { readdirSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type CleanupAction, cleanupPhrases } from '../../common/company/cleanup'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { pinHashOf } from '../access/operators/pin-hash'
import { createLocalBackup } from '../backup/local-backup'
import { PdvDatabase } from '../database/connection'
import { setSetting } from '../frame/settings'
import type { CleanupRequest } from './execute'

/**
 * Opened anew before each test and closed after it, so that what one test deletes isn't missing in
 * the next.
 */
let shop: Shop

/** A shop in which everything refers to something else, as after a year of work. */
beforeEach(async () => {
  // The clock stands at 15:00 UTC, which the last test expects to read as 12:00 in the shop.
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
  // Two values in one text, for created_at and updated_at: where a statement ends in this, it
  // fills two columns.
  const at = "'2026-03-01T10:00:00.000Z', '2026-03-01T10:00:00.000Z'"
  // The customer's name and plate are also put where no column for them exists: in notes, titles,
  // JSON payloads, the audit log and a setting. The search through all tables further down can
  // only find a leftover in a table that has such a row, so a new table that may hold customer
  // data needs one here. The payload 'illegible' is no JSON, and a clean-up has to get past it.
  shop.db.exec(`
    INSERT INTO categories (id, name, created_at, updated_at) VALUES (1, 'Bebidas', ${at});
    INSERT INTO categories (id, name, parent_id, created_at, updated_at) VALUES (2, 'Água', 1, ${at});
    INSERT INTO suppliers (id, name, created_at, updated_at) VALUES (1, 'Atacado', ${at});
    INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (1, 'Ana', '11987654321', ${at});
    INSERT INTO products (id, name, sku, barcode, stock, supplier_id, created_at, updated_at)
      VALUES (1, 'Água 20 L', 'A1', '789', 5, 1, ${at}), (2, 'Galão', 'G1', NULL, 3, NULL, ${at});
    INSERT INTO product_variants (id, product_id, name, sku, created_at, updated_at) VALUES (1, 1, 'Com gás', 'V1', ${at});
    INSERT INTO purchases (id, supplier_id, entry_date, created_at, updated_at) VALUES (1, 1, '2026-02-01', ${at});
    INSERT INTO purchase_items (purchase_id, product_id, description) VALUES (1, 1, 'Água');
    INSERT INTO product_batches (id, product_id, supplier_id, created_at, updated_at) VALUES (1, 1, 1, ${at});
    INSERT INTO accounts (id, type, description, customer_id, person, amount, due_date, created_at, updated_at) VALUES
      (1, 'receivable', 'Fiado', 1, 'Ana', 20, '2026-04-01', ${at}),
      (2, 'payable', 'Luz', NULL, 'Companhia de luz', 9, '2026-04-01', ${at});
    INSERT INTO cash_sessions (id, operator_name, opened_at, status) VALUES (1, 'Juliana', '', 'closed');
    INSERT INTO cash_movements (cash_session_id, type, amount, purpose_code, counterparty_name, created_at)
      VALUES (1, 'withdrawal', 5, 'customer_refund', 'Ana', '');
    INSERT INTO product_returns (id, local_uuid, sync_uuid, return_number, created_at, updated_at) VALUES (1, 'r', 'r', 'r', ${at});
    INSERT INTO sale_return_lines447 VALUES (1, 1, 1, 500, 0);
    INSERT INTO fashion_exchanges (request_id, payload_hash, return_id, sale_id, receipt_json, created_at)
      VALUES ('t', '', 1, 2, '{"sale":{"customer":"Ana"}}', '');
    INSERT INTO product_return_outbox (event_uuid, action, payload_json, created_at, updated_at) VALUES
      ('1', 'return.record', '{"customerName":"Ana","customerMetadata":{"phone":"11987654321"}}', ${at}),
      ('2', 'return.record', 'illegible', ${at});
    INSERT INTO returns_waiting (type, sync_uuid, row_json) VALUES ('return', 'w', '{"customerName":"Ana","customer_name":"Ana"}');
    INSERT INTO customer_pets (id, customer_id, name, created_at, updated_at) VALUES (1, 1, 'Rex de Ana', ${at});
    INSERT INTO petshop_notifications (event_code, entity_type, entity_id, customer_id, title, message, dedupe_key, available_at,
      sync_uuid, created_at, updated_at) VALUES ('', '', '', 1, '', 'Oi, "Ana"', 'k', '', 'n', ${at});
    INSERT INTO autoparts_vehicles (id, make, model, created_at, updated_at) VALUES (1, 'Fiat', 'Uno', ${at});
    INSERT INTO autoparts_customer_vehicles (id, customer_id, catalog_vehicle_id, plate, notes, created_at, updated_at)
      VALUES (1, 1, 1, 'RST4E27', 'Carro da "Ana"', ${at});
    INSERT INTO autoparts_work_orders (id, order_number, customer_id, customer_vehicle_id, customer_name, plate, created_at,
      updated_at) VALUES (1, 'OS', 1, 1, 'Ana', 'RST4E27', ${at});
    INSERT INTO autoparts_warranties (id, protocol, product_id, customer_id, customer_vehicle_id, opened_at, created_at, updated_at)
      VALUES (1, 'G', 1, 1, 1, '', ${at});
    INSERT INTO reminders (title, due_at, credit_sale_id, customer_id, source, created_at, updated_at)
      VALUES ('Cobrar dívida • Ana', '', 1, 1, 'credit_debt', ${at});
    INSERT INTO audit_logs (action, details, created_at) VALUES
      ('consumption.created', '{"subjectType":"customer","subjectName":"Ana"}', ''),
      ('cash.withdrawal', '{"counterpartyType":"customer","counterpartyName":"Cliente • Ana"}', '');
    INSERT INTO settings (key, value) VALUES ('fast_remote_order_messages_7', '{"rows":["Aqui é a Ana"]}');
    INSERT INTO petshop_service_plans (id, name, sync_uuid, created_at, updated_at) VALUES (1, 'Banhos', 'p', ${at});
    INSERT INTO petshop_plan_contracts (id, contract_number, plan_id, customer_id, starts_on, expires_on, credits_total, notes,
      sync_uuid, created_at, updated_at) VALUES (1, 'C', 1, 1, '2026-03-01', '2026-05-20', 4, 'Ana', 'c', ${at});`)
  // The two sales differ only in their day and their account. Both were created at 02:30 UTC on 2
  // March, but the first has 1 March as its business date and counts there. The second has none
  // and counts on 2 March, the day in created_at. Only the first has an installment with an
  // account, so deleting it should take one account along.
  for (const [id, day] of [
    [1, '2026-03-01'],
    [2, ''],
  ])
    shop.db.exec(`
      INSERT INTO sales (id, number, customer_id, customer_name, subtotal, total, payment_method, business_date, created_at)
        VALUES (${id}, '${id}', 1, 'Ana', 20, 20, 'credit', '${day}', '2026-03-02T02:30:00.000Z');
      INSERT INTO sale_items (id, sale_id, product_id, description, quantity, unit_price, cost, total)
        VALUES (${id}, ${id}, 1, 'Água 20 L', 1, 20, 9, 20);
      INSERT INTO autoparts_sale_context (sale_id, vehicle_id, plate, created_at, updated_at) VALUES (${id}, 1, 'RST4E27', ${at});
      INSERT INTO sale_item_batches (sale_item_id, batch_id, quantity, created_at) VALUES (${id}, 1, 1, '');
      INSERT INTO sale_payments (sale_id, method_code, method_name, amount, payer_name, created_at)
        VALUES (${id}, 'credit', 'Fiado', 20, 'Ana', '');
      INSERT INTO fiscal_documents (id, sale_id, document_type, created_at, updated_at) VALUES (${id}, ${id}, 'nfce', ${at});
      INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at)
        VALUES (${id}, ${id}, 1, '2026-04-01', ${at});
      INSERT INTO credit_installments (id, credit_sale_id, installment_number, due_date, account_id, created_at, updated_at)
        VALUES (${id}, ${id}, 1, '2026-04-01', ${id === 1 ? 1 : 'NULL'}, ${at});
      INSERT INTO credit_payments (id, credit_sale_id, installment_id, customer_id, receipt_number, payment_date, created_at)
        VALUES (${id}, ${id}, ${id}, 1, '${id}', '', '');
      INSERT INTO credit_status_reversals (payment_id, created_at, reason) VALUES (${id}, '', '');
      INSERT INTO credit_sale_cancellations (credit_sale_id, reason, created_at) VALUES (${id}, '', '');
      INSERT INTO customer_returnables (id, local_uuid, sync_uuid, customer_id, sale_id, sale_item_id, source_product_id, return_product_id, quantity_expected, customer_phone, created_at, updated_at) VALUES (${id}, 'l${id}', 's${id}', 1, ${id}, ${id}, 1, 2, 1, '11987654321', ${at});`)
})
afterEach(() => shop.close())

/**
 * The request is spread last, so that a test can replace the PIN or the phrase and leave the rest
 * valid: a refusal then has one cause.
 */
const clean = (action: CleanupAction, request: Partial<CleanupRequest> = {}) =>
  shop.invoke('data:cleanup-execute', { action, pin: ritaPin, confirmation: cleanupPhrases[action], ...request })
/**
 * The name goes into the SQL text because SQLite can't bind a table name as a parameter.
 */
const rows = (table: string) => shop.db.prepare(`SELECT count(*) FROM ${table}`).pluck().get()
/**
 * Keeps the names beside the numbers, so that a failing comparison says which table is wrong.
 */
const counts = (...tables: string[]) => Object.fromEntries(tables.map(table => [table, rows(table)]))
/**
 * SQLite lists each row whose reference has no parent row. A reference that was set to NULL isn't
 * listed, so an empty result allows both ways: deleting the row or clearing its reference.
 */
const dangling = () => shop.db.pragma('foreign_key_check')

test('the sales of a period go with all that hangs on them, the rest stays', async () => {
  // The totals span all sales, while salesInPeriod counts only the asked day: two sales from 1 to
  // 2 March, one of them on the 1st.
  const asked = await shop.invoke('data:cleanup-preview', { startDate: '2026-03-01', endDate: '2026-03-01' })
  expect(asked).toMatchObject({ sales: 2, salesInPeriod: 1, firstSaleDate: '2026-03-01', lastSaleDate: '2026-03-02' })
  const done = await clean('sales_period', { startDate: '2026-03-01', endDate: '2026-03-01' })
  expect(done).toMatchObject({
    count: 1,
    detail: '1 venda(s) removida(s) do período informado.',
    preview: { sales: 1 },
  })
  const ofCredit = ['credit_installments', 'credit_payments', 'credit_status_reversals', 'credit_sale_cancellations']
  const left = ['sales', 'autoparts_sale_context', 'sale_items', 'sale_payments', 'fiscal_documents', ...ofCredit]
  // Each of these tables began with two rows, one for each sale. A set with the single value 1
  // means that every one of them lost exactly one.
  expect(new Set(left.map(rows))).toEqual(new Set([1]))
  // The account that stays is the payable one, which has no customer. The containers lent to the
  // customer outlive the sale, so both rows stay, and the check below makes sure that neither
  // still points to the deleted one.
  expect(counts('accounts', 'customer_returnables', 'products')).toEqual({
    accounts: 1,
    customer_returnables: 2,
    products: 2,
  })
  expect(dangling()).toEqual([])
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'data:cleanup-completed', payload: { count: 1 } })
})

test('chosen groups go in one order, and each cleanup leaves a restore point of its own', async () => {
  const first = await clean('selected_data', { scopes: ['suppliers', 'products', 'customers'] })
  // Two products, one customer and one supplier make 4.
  expect(first).toMatchObject({ count: 4, removed: { products: 2, customers: 1, suppliers: 1 } })
  // The row stays, since the items of both sales refer to it, and keeps its name for them. Its
  // codes are emptied and it is inactive.
  expect(shop.db.prepare('SELECT name, barcode, sku, stock, active FROM products WHERE id = 1').get()).toEqual({
    name: 'Água 20 L',
    barcode: null,
    sku: '',
    stock: 0,
    active: 0,
  })
  expect(shop.db.prepare('SELECT name, phone FROM customers').get()).toEqual({ name: 'Cliente removido #1', phone: '' })
  // DISTINCT brings both sales down to one row only if both were cleared alike.
  expect(shop.db.prepare('SELECT DISTINCT customer_id, customer_name FROM sales').all()).toEqual([
    { customer_id: null, customer_name: '' },
  ])
  // Asked for separately, because the search below looks for the name and the plate, not for the
  // phone number.
  expect(shop.db.prepare('SELECT DISTINCT customer_phone FROM customer_returnables').pluck().all()).toEqual([''])
  // The names come from the database itself, so a table that is added later is searched without a
  // change here.
  const tables = shop.db.prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all()
  // The word boundaries keep a longer word that merely contains the name from counting. They also
  // match beside the backslashes and quotes that JSON.stringify puts around a name within stored
  // JSON.
  const knows = (table: string) =>
    /\bAna\b|RST4E27/.test(JSON.stringify(shop.db.prepare(`SELECT * FROM ${table}`).all()))
  expect(tables.filter(knows)).toEqual([])
  expect(shop.db.prepare('SELECT person FROM accounts').pluck().all()).toEqual(['Cliente removido', 'Companhia de luz'])
  expect(dangling()).toEqual([])

  const second = await clean('all_products')
  // Products that are already emptied and inactive don't count a second time, though their rows
  // are still there.
  expect(second).toMatchObject({ count: 0 })
  expect(second.backupPath).not.toBe(first.backupPath)
  const copy = new PdvDatabase(first.backupPath, { readonly: true })
  // The supplier is in the copy and no longer in the shop, so the restore point was made before
  // anything was deleted.
  expect(copy.prepare('SELECT count(*) FROM suppliers').pluck().get()).toBe(1)
  copy.close()
})

test('neither later clean-ups nor copies before updates delete a restore point', async () => {
  const { backupPath } = await clean('all_customers')
  for (let time = 0; time < 3; time++) await clean('all_customers')
  for (let time = 0; time < 4; time++) await createLocalBackup('pre_update', false)
  const kept = readdirSync(dirname(backupPath))
  expect(kept).toContain(basename(backupPath))
  // Four were made and three are left, so copies of this kind do get thinned out, and the restore
  // point above outlasted that.
  expect(kept.filter(name => name.includes('pre_update'))).toHaveLength(3)
})

test('an emptied shop keeps its company, people and settings', async () => {
  const kept = counts('settings', 'users', 'payment_methods')
  // Case and outer blanks don't matter in the phrase. A doubled blank inside it does: see the
  // refusals below.
  const done = await clean('all_data', { confirmation: ' apagar tudo ' })
  expect(done.count).toBe(8)
  expect(counts('settings', 'users', 'payment_methods')).toMatchObject({
    users: kept.users,
    payment_methods: kept.payment_methods,
  })
  const emptied = ['sales', 'products', 'customers', 'suppliers', 'categories', 'accounts', 'customer_returnables']
  emptied.push(
    'autoparts_vehicles',
    'autoparts_work_orders',
    'autoparts_warranties',
    'autoparts_sale_context',
    'customer_pets',
    'petshop_service_plans',
    'petshop_plan_contracts',
    'petshop_notifications',
    'product_returns',
    'product_return_outbox',
    'returns_waiting',
    'sale_return_lines447',
    'fashion_exchanges',
  )
  expect(new Set(emptied.map(rows))).toEqual(new Set([0]))
  expect(dangling()).toEqual([])
  // The entry about the clean-up is there after the shop was emptied, and names the user who did
  // it.
  expect(shop.db.prepare("SELECT user_id FROM audit_logs WHERE action = 'data.cleanup.all_data'").get()).toEqual({
    user_id: 1,
  })
})

// A text given to toThrow need only be part of the message. The casts let through values that the
// types exclude. 'drop' has no phrase, so its confirmation is undefined, and the expected message
// shows that the action is checked before the phrase.
test.each<[string, CleanupAction, Partial<CleanupRequest>, string]>([
  ['an unknown action', 'drop' as CleanupAction, {}, 'Ação de limpeza inválida.'],
  ['another phrase', 'all_data', { confirmation: 'APAGAR  TUDO' }, 'Digite exatamente APAGAR TUDO'],
  ['a stranger’s PIN', 'all_data', { pin: '9999' }, 'PIN inválido.'],
  ['a manager’s PIN', 'all_data', { pin: '4321' }, 'Use o PIN do proprietário ou de um administrador.'],
  ['no period', 'sales_period', {}, 'Informe o período inicial e final das vendas.'],
  [
    'a period that runs backwards',
    'sales_period',
    { startDate: '2026-03-02', endDate: '2026-03-01' },
    'A data inicial',
  ],
  ['nothing to clean', 'selected_data', { scopes: ['x' as 'sales'] }, 'Marque pelo menos um grupo'],
])('refuses %s and deletes nothing', async (_, action, request, message) => {
  // This manager has the settings permission, so that the refusal of 4321 comes from the role and
  // not from a missing permission. 9999 belongs to nobody and gets the other message.
  shop.db
    .prepare(
      "INSERT INTO users (name, username, pin_hash, role, permissions_json, created_at, updated_at) VALUES ('Léo', 'leo', ?, 'manager', '[\"settings\"]', '', '')",
    )
    .run(pinHashOf('4321'))
  await expect(clean(action, request)).rejects.toThrow(message)
  expect(counts('sales', 'products')).toEqual({ sales: 2, products: 2 })
})

test('a till leaves the people that the Host keeps', async () => {
  setSetting('device_role', 'terminal')
  const byHost = 'são gerenciados pelo computador Host'
  await expect(clean('all_customers')).rejects.toThrow(`Os clientes ${byHost}`)
  // Choosing a group is refused just as the action for all customers is, so the groups are no way
  // round the Host.
  await expect(clean('selected_data', { scopes: ['suppliers'] })).rejects.toThrow(`Os fornecedores ${byHost}`)
  expect(counts('customers', 'suppliers')).toEqual({ customers: 1, suppliers: 1 })
})

test('an open cash session of the operator stops it, and a cashier may not even look', async () => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  // The comma is optional because the formatting of date and time differs between versions of the
  // runtime's locale data.
  await expect(clean('all_data')).rejects.toThrow(/^Ainda existe uma sessão aberta em .+, desde 10\/03\/2026,? 12:00/)
  shop.login(julianaPin)
  await expect(shop.invoke('data:cleanup-preview')).rejects.toThrow('Somente proprietário ou administrador')
  expect(rows('sales')).toBe(2)
})
