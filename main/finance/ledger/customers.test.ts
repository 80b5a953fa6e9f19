/*
 * Tests how receivables without a customer are linked by the name they bear, on the first listing
 * and through finance:link-customers. Each test opens a shop with one supplier and four customers:
 * one with a doubled blank in the name, two whose names differ in case alone, and an archived one.
 * owedBy adds a receivable of 10, and linked reads the customer ids back in the order of the
 * entries.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop

beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  shop.db.exec(`INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Laticínios Vale', '', '');
    INSERT INTO customers (name, deleted_at, created_at, updated_at) VALUES
      ('José  Conceição', NULL, '', ''), ('Ana', NULL, '', ''), ('ANA', NULL, '', ''), ('Bia', '2026-01-01', '', '')`)
})
afterEach(() => shop.close())

const owedBy = (person: string, supplierId = 'NULL') =>
  shop.db.exec(`INSERT INTO accounts (type, description, person, supplier_id, amount, due_date, created_at, updated_at)
    VALUES ('receivable', 'Caderno', '${person}', ${supplierId}, 10, '2026-08-01', '', '')`)
const linked = () =>
  reader(shop)
    .all('SELECT customer_id AS id FROM accounts ORDER BY accounts.id')
    .map(({ id }) => id)

test('the first look at the ledger finds whose the debts are', async () => {
  for (const person of [' jose conceicao', 'Ana', 'Bia', 'Consumidor FINAL', 'Novo  Freguês', 'novo freguês'])
    owedBy(person)
  owedBy('Laticínios Vale', '1')
  const { totals } = await shop.invoke('finance:list', {})
  // In turn: found despite case and accents, two namesakes, an archived customer, a name for
  // nobody, one new customer made once and then found again, and a supplier's entry.
  expect(linked()).toEqual([1, null, null, null, 5, 5, null])
  // The supplier's entry has no customer either, but does not count as unlinked.
  expect(totals.unlinked).toBe(3)
  expect(reader(shop).all('SELECT name, credit_balance AS owes FROM customers WHERE credit_balance > 0')).toEqual([
    { name: 'José  Conceição', owes: 10 },
    { name: 'Novo Freguês', owes: 20 },
  ])
  // The three that are left are tried again and still name nobody that can be linked.
  expect(await shop.invoke('finance:link-customers')).toEqual({ linked: 0 })
})

test('a terminal links to the Host’s customers and makes none', async () => {
  setSettings({ device_role: 'terminal' })
  owedBy('Novo Freguês')
  owedBy('José Conceição')
  expect(await shop.invoke('finance:link-customers')).toEqual({ linked: 1 })
  expect(linked()).toEqual([null, 1])
})
