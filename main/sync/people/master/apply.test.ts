/*
 * Opens a shop database in the terminal role for each test, takes over hand-made copies of the
 * Host's data and reads the outcome back with plain SQL. A test sends a whole copy first, since a
 * delta is refused until one is here, and then deltas or further copies. Revisions have to rise
 * from step to step for anything to be applied, for what is not newer than the stored one is
 * skipped.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../../tests/shop'
import { pinHashOf } from '../../../access/operators/pin-hash'
import { getSetting } from '../../../frame/settings'
import { applyHostMasterDelta, applyHostMasterSnapshot, applyHostSupplierProducts } from './apply'
import { hostMasterContract } from './contract'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ settings: { device_role: 'terminal', host_device_name: 'Balcão' } })
})
afterEach(() => shop.close())

const at = '2026-03-01T12:00:00.000Z'
/**
 * `fields` comes last, so that a test can override the defaults. The Host's id travels twice, as a
 * number and as text; removals name the text.
 */
const row = (id: number, fields: object) => ({
  id,
  sourceMasterId: String(id),
  active: 1,
  created_at: at,
  updated_at: at,
  ...fields,
})
const rita = row(1, { name: 'Dona Rita', username: 'rita', role: 'owner', pin_hash: pinHashOf('1234') })
/**
 * Without `force`, so the revision must be higher than the stored one. The contract stands in the
 * snapshot, where `contractOf` looks when the master itself has none.
 */
const copy = (revision: number, lists: object) =>
  applyHostMasterSnapshot({
    revision,
    ready: true,
    snapshot: { syncContract: hostMasterContract, productCount: 3, operators: [rita], ...lists },
  })
/**
 * `raw()` gives each row as an array, so expected values follow the order of the selected columns.
 */
const rows = (sql: string) => shop.db.prepare(sql).raw().all()

test('two records that exchange their unique names keep their places', async () => {
  const [bebidas, padaria] = [row(8, { name: 'Bebidas' }), row(9, { name: 'Padaria', parent_id: 8 })]
  // The child goes ahead of its parent, so its `parent_id` points to a record that comes later in
  // the list.
  await copy(1, { categories: [padaria, bebidas] })
  const before = rows('SELECT id FROM categories WHERE active = 1 ORDER BY name')
  await applyHostMasterDelta(
    { categories: [row(8, { name: 'Padaria' }), row(9, { name: 'Bebidas', parent_id: 8 })] },
    2,
  )
  // The names have changed places and the ids have not: the old ascending order must equal the new
  // descending one.
  expect(rows('SELECT id FROM categories WHERE active = 1 ORDER BY name DESC')).toEqual(before)
  expect(
    rows('SELECT c.name, parent.name FROM categories c JOIN categories parent ON parent.id = c.parent_id'),
  ).toEqual([['Bebidas', 'Padaria']])

  const people = [row(2, { name: 'Bia', username: 'bia' }), row(3, { name: 'Ana', username: 'ana' })]
  await applyHostMasterDelta({ operators: people }, 3)
  // Taken one by one, Bia would get `ana` while Ana still has it.
  const swapped = [row(2, { name: 'Bia', username: 'ana' }), row(3, { name: 'Ana', username: 'bia' })]
  await applyHostMasterDelta({ operators: swapped }, 4)
  expect(rows("SELECT name, username FROM users WHERE name IN ('Ana', 'Bia') ORDER BY id")).toEqual([
    ['Bia', 'ana'],
    ['Ana', 'bia'],
  ])
})

test('a customer’s balance is the Host’s and what vouchers of this till stand for', async () => {
  const ana = row(5, { name: 'Ana', phone: '1199', store_credit_balance: 10 })
  await copy(1, { customers: [ana] })
  const balance = () => rows('SELECT store_credit_balance FROM customers')
  expect(balance()).toEqual([[10]])
  // A voucher of 700 cents made here adds 7 to the Host's 10, hence 17. Foreign keys are off
  // because no return stands behind `return_id` 1.
  shop.db.exec(`PRAGMA foreign_keys = OFF;
    INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, status,
      origin_device, origin_register, created_at)
    SELECT 'V1', 1, id, 700, 700, 'active', '', '', '' FROM customers;
    UPDATE customers SET store_credit_balance = 17`)
  await copy(2, { customers: [{ ...ana, store_credit_balance: 12 }] })
  // The Host's new 12 and the 7 of the voucher; the 17 that stood here is not added to.
  expect(balance()).toEqual([[19]])
})

test('a debt that is gone at the Host is owed here no more, also where the program ended in between', async () => {
  const customers = [row(5, { name: 'Ana' })]
  const debt = (id: number, amount: number) =>
    row(id, { type: 'receivable', description: `Parcela ${id}`, amount, customer_id: 5, due_date: '2026-04-01' })
  const owed = () => rows('SELECT credit_balance FROM customers')
  await copy(1, { customers, accounts: [debt(1, 10), debt(2, 20), debt(3, 40)] })
  expect(owed()).toEqual([[70]])
  await applyHostMasterDelta({ accounts: [debt(1, 11)], removed: { accounts: ['2'] } }, 2)
  // 11 + 40: debt 1 has a new amount, debt 2 is named as removed, and debt 3, which the delta
  // doesn't mention, stays.
  expect(owed()).toEqual([[51]])
  // A whole copy is exact, so debt 3 goes merely by not being listed.
  await copy(3, { customers, accounts: [debt(1, 11)] })
  expect(owed()).toEqual([[11]])
  // The entry was here already, and what follows from it was not.
  shop.db.exec('UPDATE customers SET credit_balance = 0')
  await applyHostMasterDelta({ accounts: [debt(1, 11)] }, 4)
  expect(owed()).toEqual([[11]])
  // A purged record is still listed, but must count as gone.
  await copy(5, { customers, accounts: [{ id: 1, sourceMasterId: '1', purged: true }] })
  expect(owed()).toEqual([[0]])
})

test('who was deleted for good at the Host is gone here; what cannot be held keeps nobody else away', async () => {
  await copy(1, { customers: [row(5, { name: 'Ana' }), row(6, { name: 'Bia' })] })
  await copy(2, {
    customers: [{ id: 5, sourceMasterId: '5', purged: true, name: 'Registro excluído' }, row(6, { name: 'Bia' })],
    accounts: [
      row(1, { type: 'nonsense', description: 'Luz', amount: 5, due_date: at }),
      row(2, { type: 'payable', description: 'Água', amount: '7.5', due_date: at, note: { a: 1 }, paid_amount: 'x' }),
    ],
    paymentMethods: [],
  })
  expect(rows('SELECT name FROM customers')).toEqual([['Bia']])
  // An unknown type drops the whole record. In the other one, the amount is read from text, while
  // an unreadable `paid_amount` becomes 0 and a note that is no text becomes empty.
  expect(rows('SELECT description, amount, paid_amount, note FROM accounts')).toEqual([['Água', 7.5, 0, '']])
  // An empty list of payment methods is treated as a missing one, or the till would be left with
  // none to sell by.
  expect(rows('SELECT COUNT(*) > 2 FROM payment_methods WHERE active = 1')).toEqual([[1]])
})

test('a supplier’s product is linked when it has arrived, without another word from the Host', async () => {
  const key = 'a'.repeat(64)
  const link = row(7, { sourceSupplierId: '4', supplierName: 'Atacado', catalogKey: key, unit_cost: 3 })
  const pending = { supplierProducts: 0, supplierProductsPending: 1 }
  // The supplier is here and the product is not, so the link waits instead of being dropped.
  expect(await copy(1, { suppliers: [row(4, { name: 'Atacado' })], supplierProducts: [link] })).toMatchObject(pending)
  shop.db.exec(`INSERT INTO products (name, cloud_sync_key, created_at, updated_at) VALUES ('Arroz', '${key}', '', '')`)
  expect(await applyHostSupplierProducts()).toEqual({ applied: 1, pending: 0, total: 1 })
  const links = () => rows('SELECT unit_cost, active FROM supplier_products')
  expect(links()).toEqual([[3, 1]])
  // The row and its cost stay; only `active` falls to 0.
  await applyHostMasterDelta({ removed: { supplierProducts: ['7'] } }, 2)
  expect(links()).toEqual([[3, 0]])
})

test('changes before the first copy, older ones and another form of the data change nothing', async () => {
  // Revision 3 is newer than none, so this gets past the skip and fails for want of a first copy.
  await expect(applyHostMasterDelta({ customers: [row(5, { name: 'Ana' })] }, 3)).rejects.toThrow('A cópia principal')
  await copy(4, {})
  expect(await applyHostMasterDelta({ customers: [row(5, { name: 'Ana' })] }, 4)).toMatchObject({ skipped: true })
  // Revision 9 is newer than 4, so the contract is what stops it, before anything is written.
  const other = { revision: 9, ready: true, snapshot: { syncContract: 'host-master-v9', operators: [rita] } }
  await expect(applyHostMasterSnapshot(other)).rejects.toThrow('formatos de sincronização incompatíveis')
  expect(rows('SELECT name FROM customers')).toEqual([])
  expect(getSetting('host_master_revision')).toBe('4')
})
