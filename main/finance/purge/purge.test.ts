/*
 * Exercises the purge of ledger entries and customers on a shop's database and on files on disk.
 * Each test starts from the same small set of debts and bills, in a shop that is opened before it
 * and closed after it. Some calls go straight to the purge functions, others through the channels.
 * Customers are purged inside a transaction, since purge opens none itself, and removed files are
 * waited for because they are deleted only after the purge has returned.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { financePurgeImpact, purge, purgeLedgerEntries } from './purge'
import { tombstones } from './tombstones'

let shop: Shop

/** Three installments of one debt (1 to 3), a bill that is paid in part (4) and one that nobody has paid (5). */
beforeEach(async () => {
  // The clock stands on the last valid day of the pet plan used further down, so its credits still
  // count until that test moves the clock.
  shop = await openShop({ login: ritaPin, at: '2026-05-20T15:00:00Z' })
  const at = "'2026-03-01', '2026-03-01'"
  // The accounts name no customer, so a purge of customer 1 reaches entries 1 to 3 only through
  // their installments. Only entry 4 has a paid amount, 8 of 20, with a payment row to match.
  shop.db.exec(`
    INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', ${at});
    INSERT INTO sales (id, number, customer_id, subtotal, total, payment_method, status, created_at)
      VALUES (1, '1', 1, 60, 60, 'credit_store', 'credit_receivable', '2026-03-01');
    INSERT INTO accounts (id, type, description, amount, paid_amount, due_date, created_at, updated_at)
      SELECT value, iif(value < 4, 'receivable', 'payable'), '', 20, iif(value = 4, 8, 0), '2026-06-01', ${at}
      FROM json_each('[1,2,3,4,5]');
    INSERT INTO account_payments (account_id, amount, payment_date, created_at) VALUES (4, 8, '2026-05-02', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at)
      VALUES (1, 1, 1, '2026-06-01', ${at});
    INSERT INTO credit_installments (id, credit_sale_id, installment_number, due_date, account_id, created_at, updated_at)
      SELECT value, 1, value, '2026-06-01', value, ${at} FROM json_each('[1,2,3]')`)
})
afterEach(() => shop.close())

/**
 * Works for views too, which is how the reports are read below.
 */
const ids = (table: string) => shop.db.prepare(`SELECT id FROM ${table} ORDER BY id`).pluck().all()

test('entries go for good; only money that was paid is remembered', () => {
  // Entry 2 takes its installment along, while 4 and 5 have none. No booklet is counted, as only
  // those of named customers are, and the debt survives on its installments 1 and 3.
  expect(purgeLedgerEntries([2, 4, 5])).toMatchObject({ count: 3, impact: { installments: 1, booklets: 0 } })
  // A repeated purge finds no row any more and counts nothing, without an error.
  expect(purgeLedgerEntries([4]).count).toBe(0)
  expect([ids('accounts'), ids('credit_installments'), ids('credit_sales')]).toEqual([[1, 3], [1, 3], [1]])
  // Entries 1 and 3 are still in the ledger and 4 comes from the history. Entries 2 and 5 had
  // received nothing, so no copy was kept.
  expect(ids('finance_report_accounts')).toEqual([1, 3, 4])
  expect(shop.db.prepare('SELECT sum(amount) FROM finance_report_account_payments').pluck().get()).toBe(8)
  // Tombstones are left for all three, whether money was paid or not.
  expect(tombstones('accounts').map(({ id }) => id)).toEqual([2, 4, 5])
  expect(tombstones('accounts')[0]).toMatchObject({ sourceMasterId: '2', purged: true, status: 'cancelled' })
  expect(tombstones('customers')).toEqual([])
})

// A charge needs an id to be live, an empty status counts as live, and upper or lower case makes
// no difference. An id entered by hand does not stop anything, even while pending.
test.each([
  ['8812', 'pending', true],
  ['8812', '', true],
  ['8812', 'Paid', false],
  ['8812', 'REFUNDED', false],
  ['MANUAL-1', 'pending', false],
])('a charge %s that is "%s" stops a deletion: %s', (id, status, stops) => {
  shop.db
    .prepare('UPDATE credit_installments SET booklet_payment_id = ?, booklet_payment_status = ? WHERE id = 2')
    .run(id, status)
  expect(financePurgeImpact({ accountIds: [2] }).activeCharges).toBe(stops ? 1 : 0)
  if (stops) expect(() => purgeLedgerEntries([2])).toThrow('ainda ativo no provedor')
  // Holds in every case: a refused purge has deleted nothing, and where nothing stops it only the
  // impact has been asked so far.
  expect(ids('accounts')).toHaveLength(5)
  // A terminal repeats what the Host has done.
  expect(purge({ accountIds: [2] }, { replica: true }).count).toBe(1)
})

test('a record of the ledger is removed with its payments kept; an installment is not', async () => {
  // The text 3 and the number 3 are one id, and -1 and x are dropped, which leaves entry 3 with
  // its installment.
  const impact = await shop.invoke('finance:delete-impact', { ids: ['3', 3, -1, 'x'] })
  expect(impact).toMatchObject({ accounts: 1, installments: 1, activeCharges: 0 })
  // Entry 3 still has an installment that refers to it; entry 4 has none and may go.
  await expect(shop.invoke('db:remove', { table: 'accounts', id: 3 })).rejects.toThrow('em uso por outros registros')
  await shop.invoke('db:remove', { table: 'accounts', id: 4 })
  expect(ids('accounts')).toEqual([1, 2, 3, 5])
  // The 8 paid on entry 4 still count, although its row is gone from the ledger.
  expect((await shop.invoke('finance:dashboard')).summary.paid_payables).toBe(8)
})

test('animals go with their people, what was sold stays, and nobody loses credits that were paid', async () => {
  const at = "'2026-03-01', '2026-03-01'"
  const folder = tenantAssetDirectory('petshop-documents')
  mkdirSync(folder, { recursive: true })
  // The first file lies in the company's own folder and the second outside it. Both are named by
  // documents of the customer, but only the first may be deleted.
  const [kept, foreign] = [join(folder, 'exame.pdf'), join(shop.desktop.folder('documents'), 'exame.pdf')]
  for (const path of [kept, foreign]) writeFileSync(path, '%PDF-')
  // The plan has 4 credits with 3 used, so 1 is left. The notification names only the animal, not
  // the customer, and is therefore found only by way of the pet.
  shop.db.exec(`
    INSERT INTO sale_items (id, sale_id, description, quantity, unit_price, cost, total) VALUES (1, 1, 'Banho', 1, 60, 0, 60);
    INSERT INTO customer_pets (id, customer_id, name, photo_path, created_at, updated_at) VALUES (1, 1, 'Rex', '', ${at});
    INSERT INTO petshop_service_plans (id, name, sync_uuid, created_at, updated_at) VALUES (1, 'Banhos', 'p', ${at});
    INSERT INTO petshop_plan_contracts (id, contract_number, plan_id, customer_id, starts_on, expires_on, credits_total,
      credits_used, sync_uuid, created_at, updated_at) VALUES (1, 'C', 1, 1, '2026-03-01', '2026-05-20', 4, 3, 'c', ${at});
    INSERT INTO petshop_appointments (id, appointment_number, customer_id, pet_id, starts_at, sale_id, sync_uuid, created_at, updated_at)
      VALUES (1, 'A', 1, 1, '2026-05-21T10:00', 1, 'a', ${at});
    INSERT INTO petshop_credit_ledger (contract_id, pet_id, appointment_id, sale_id, movement_type, credits, balance_after,
      sync_uuid, created_at, updated_at) VALUES (1, 1, 1, 1, 'consume', -3, 1, 'l', ${at});
    INSERT INTO petshop_sale_item_links (sale_id, sale_item_id, customer_id, pet_id, appointment_id, plan_contract_id,
      service_snapshot, sync_uuid, created_at, updated_at) VALUES (1, 1, 1, 1, 1, 1, 'Banho', 'v', ${at});
    INSERT INTO petshop_documents (customer_id, appointment_id, title, file_name, file_path, file_extension, sha256, sync_uuid,
      created_at, updated_at) VALUES (1, 1, 'Exame', '', '${kept}', 'pdf', '', 'd', ${at}), (1, 1, 'x', '', '${foreign}', 'pdf', '', 'e', ${at});
    INSERT INTO petshop_notifications (event_code, entity_type, entity_id, pet_id, title, message, dedupe_key, available_at,
      sync_uuid, created_at, updated_at) VALUES ('', '', '', 1, '', 'Oi, Ana', 'k', '', 'n', ${at})`)
  // The transaction matters for the attempt that fails: purge deletes the debts before it checks
  // for pet credits, and the throw has to bring them back.
  const remove = () => shop.db.transaction(() => purge({ customerIds: [1] }))()
  const asked = () => shop.invoke('entities:delete-impact', { table: 'customers', ids: [1] })
  await expect(asked()).rejects.toThrow('Ana ainda tem créditos')
  expect(remove).toThrow('Ana ainda tem créditos de plano Pet para usar: 1, válidos até 20/05/2026.')
  // One day after the plan's last day the remaining credit no longer stops the deletion.
  shop.clock.set('2026-05-21T15:00:00Z')
  expect((await asked()).linked).toMatchObject({ pets: 1 })
  remove()
  expect(
    shop.db.prepare('SELECT customer_id, pet_id, service_snapshot FROM petshop_sale_item_links').raw().all(),
  ).toEqual([[null, null, 'Banho']])
  // Table names come from the schema, so a pet table added later is checked as well.
  const tables = shop.db.prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all()
  const left = tables.filter(name => /^(petshop_|customer_pets)/.test(name) && ids(name).length)
  // The sold service and the plan on offer stay. The notification rules are not inserted by this
  // test and belong to no customer.
  expect(left.sort()).toEqual(['petshop_notification_rules', 'petshop_sale_item_links', 'petshop_service_plans'])
  await vi.waitFor(() => expect(existsSync(kept)).toBe(false))
  // Checked once the other file is gone, when the deletion has demonstrably run.
  expect(existsSync(foreign)).toBe(true)
})

test('whose car was in the workshop can be deleted; what was done there stays, the photo of the plate does not', async () => {
  const at = "'2026-03-01', '2026-03-01'"
  const folder = tenantAssetDirectory('product-images')
  mkdirSync(folder, { recursive: true })
  const photo = join(folder, 'carro.jpg')
  writeFileSync(photo, 'x')
  // The work order and the warranty both point to the car, so purge has to clear those references
  // before the car's row can go.
  shop.db.exec(`
    INSERT INTO autoparts_customer_vehicles (id, customer_id, plate, photo_path, created_at, updated_at)
      VALUES (1, 1, 'RST4E27', '${photo}', ${at});
    INSERT INTO autoparts_work_orders (id, order_number, customer_id, customer_vehicle_id, created_at, updated_at)
      VALUES (1, 'OS', 1, 1, ${at});
    INSERT INTO autoparts_warranties (id, protocol, customer_id, customer_vehicle_id, opened_at, created_at, updated_at)
      VALUES (1, 'G', 1, 1, '', ${at})`)
  shop.db.transaction(() => purge({ customerIds: [1] }))()
  expect(['autoparts_customer_vehicles', 'autoparts_work_orders', 'autoparts_warranties'].map(ids)).toEqual([
    [],
    [1],
    [1],
  ])
  // The photo is deleted after the transaction, once no row names its path any more.
  await vi.waitFor(() => expect(existsSync(photo)).toBe(false))
})
