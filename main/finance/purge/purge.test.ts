import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { financePurgeImpact, purge, purgeLedgerEntries } from './purge'
import { tombstones } from './tombstones'

let shop: Shop

/** Three installments of one debt (1 to 3), a bill that is paid in part (4) and one that nobody has paid (5). */
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-05-20T15:00:00Z' })
  const at = "'2026-03-01', '2026-03-01'"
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

const ids = (table: string) => shop.db.prepare(`SELECT id FROM ${table} ORDER BY id`).pluck().all()

test('entries go for good; only money that was paid is remembered', () => {
  expect(purgeLedgerEntries([2, 4, 5])).toMatchObject({ count: 3, impact: { installments: 1, booklets: 0 } })
  expect(purgeLedgerEntries([4]).count).toBe(0)
  expect([ids('accounts'), ids('credit_installments'), ids('credit_sales')]).toEqual([[1, 3], [1, 3], [1]])
  expect(ids('finance_report_accounts')).toEqual([1, 3, 4])
  expect(shop.db.prepare('SELECT sum(amount) FROM finance_report_account_payments').pluck().get()).toBe(8)
  expect(tombstones('accounts').map(({ id }) => id)).toEqual([2, 4, 5])
  expect(tombstones('accounts')[0]).toMatchObject({ sourceMasterId: '2', purged: true, status: 'cancelled' })
  expect(tombstones('customers')).toEqual([])
})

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
  expect(ids('accounts')).toHaveLength(5)
  // A terminal repeats what the Host has done.
  expect(purge({ accountIds: [2] }, { replica: true }).count).toBe(1)
})

test('a record of the ledger is removed with its payments kept; an installment is not', async () => {
  const impact = await shop.invoke('finance:delete-impact', { ids: ['3', 3, -1, 'x'] })
  expect(impact).toMatchObject({ accounts: 1, installments: 1, activeCharges: 0 })
  await expect(shop.invoke('db:remove', { table: 'accounts', id: 3 })).rejects.toThrow('em uso por outros registros')
  await shop.invoke('db:remove', { table: 'accounts', id: 4 })
  expect(ids('accounts')).toEqual([1, 2, 3, 5])
  expect((await shop.invoke('finance:dashboard')).summary.paid_payables).toBe(8)
})
