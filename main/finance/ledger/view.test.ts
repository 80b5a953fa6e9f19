/*
 * Reads the ledger's view directly to show where its columns come from: for a sale on credit from
 * the installment and the sale, for a bill from the account and its supplier.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { statement } from '../../database/statements'

let shop: Shop
afterEach(() => shop.close())

test('an installment speaks for its entry, and every bill has a name', async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T15:00:00Z' })
  shop.db.exec(`INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '');
    INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Laticínios Vale', '', '')`)
  const debt = { customerId: 1, amount: 80, installments: 2, firstDueDate: '2026-08-31' }
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
  // Only the installment is changed, not its account, yet the view must show the 15 paid and the
  // new date.
  shop.db.exec(`UPDATE credit_installments SET paid_amount = 15, due_date = '2026-09-01' WHERE id = 1;
    INSERT INTO accounts (type, description, supplier_id, person, amount, due_date, note, created_at, updated_at) VALUES
      ('payable', 'Leite', 1, 'Vale', 30, '2026-08-01', 'Importado', '', ''),
      ('payable', 'Luz', NULL, '', 90, '2026-08-02', '', '', '')`)
  const ledger = () =>
    statement(
      shop.db,
      'SELECT party_name, ledger_amount, ledger_paid, ledger_status, ledger_due, origin FROM finance_debt_ledger',
    )
      .raw()
      .all()
  // The supplier's name wins over the person written on the bill, and a bill with neither gets a
  // fixed text.
  const bills = [
    ['Laticínios Vale', 30, 0, 'open', '2026-08-01', 'Importação financeira'],
    ['Sem pessoa vinculada', 90, 0, 'open', '2026-08-02', 'Conta financeira'],
  ]
  expect(ledger()).toEqual([
    ['Ana', 40, 15, 'open', '2026-09-01', 'Fiado'],
    ['Ana', 40, 0, 'open', expect.any(String), 'Fiado'],
    ...bills,
  ])
  shop.db.exec("UPDATE credit_sales SET status = 'cancelled'")
  // Column 3 is the status. Cancelling the sale alone turns both its entries, while the bills stay
  // open.
  expect(ledger().map(row => (row as unknown[])[3])).toEqual(['cancelled', 'cancelled', 'open', 'open'])
})
