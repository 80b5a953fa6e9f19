/*
 * Tests how a change in a sale's total is spread over the installments of its debt. owe writes a
 * debt straight into the tables, resize applies the change within a transaction, and amounts reads
 * back what each installment says. One table holds the changes that go through, the other those
 * that are refused.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { resizeCredit } from './resize'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ at: '2026-07-31T12:00:00.000Z' })
})
afterEach(() => shop.close())

type Part = [amount: number, paid: number]

/** Ana owes these, the first since June. */
function owe(parts: Part[], more = '') {
  shop.db.exec(`INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
    INSERT INTO sales (id, number, subtotal, total, payment_method, sale_type, created_at)
      VALUES (1, '1', 1, 1, '', 'credit_origin', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at) VALUES (1, 1, 1, '', '', '')`)
  // The first part is due on 2026-06-15 and the second on 2026-08-15. With the clock at 31 July
  // the first is late, which is why the results say "overdue" although it was stored as open.
  for (const [index, [amount, paid]] of parts.entries())
    shop.db.exec(`INSERT INTO credit_installments
        (credit_sale_id, installment_number, due_date, principal_amount, amount, paid_amount, status, created_at, updated_at)
      VALUES (1, ${index + 1}, '2026-0${6 + index * 2}-15', ${amount}, ${amount}, ${paid}, '${amount > paid ? 'open' : 'paid'}', '', '')`)
  // Runs last, so that a case can alter the installments just written.
  shop.db.exec(more)
}

const resize = (change: number) => shop.db.transaction(resizeCredit)({ id: 1, customer_id: 1 }, change)
const amounts = () =>
  shop.db.prepare('SELECT amount, status FROM credit_installments ORDER BY installment_number').raw().all()

// What is still owed is shared out evenly after the change. With 4 paid on the first of two tens,
// 16 are open; taking off 10 leaves 6, or 3 each, so the amounts become 4 + 3 = 7 and 3. An odd
// cent goes to the front: 20.05 splits into 10.03 and 10.02.
test.each<[string, Part[], number, [number, string][]]>([
  [
    'the first ones take the cents',
    [
      [10, 0],
      [10, 0],
    ],
    0.05,
    [
      [10.03, 'overdue'],
      [10.02, 'open'],
    ],
  ],
  [
    'unequal ones are levelled out',
    [
      [5, 0],
      [15, 0],
    ],
    0.01,
    [
      [10.01, 'overdue'],
      [10, 'open'],
    ],
  ],
  [
    'what was paid stays on its installment',
    [
      [10, 4],
      [10, 0],
    ],
    -10,
    [
      [7, 'overdue'],
      [3, 'open'],
    ],
  ],
  [
    'where all is paid, the last one opens again',
    [
      [10, 10],
      [10, 10],
    ],
    5,
    [
      [10, 'paid'],
      [15, 'open'],
    ],
  ],
  [
    'nothing is left',
    [
      [10, 10],
      [10, 4],
    ],
    -6,
    [
      [10, 'paid'],
      [4, 'paid'],
    ],
  ],
])('%s', (_, parts, change, expected) => {
  owe(parts)
  resize(change)
  expect(amounts()).toEqual(expected)
})

// With 4 of 20 paid, 16 are open, so -16.01 goes one cent too far.
test.each([
  ['more than is owed goes', '', -16.01, 'O novo total é menor que o valor já recebido.'],
  [
    'its slip can be paid',
    "UPDATE credit_installments SET booklet_payment_id = 'B', booklet_payment_status = 'pending'",
    1,
    'Cancele a cobrança emitida no provedor',
  ],
  [
    'it was cancelled',
    "UPDATE credit_installments SET status = 'cancelled'",
    1,
    'Reative o carnê antes de alterar o total da venda.',
  ],
])('a debt stays as it is when %s', (_, more, change, refusal) => {
  owe(
    [
      [10, 4],
      [10, 0],
    ],
    more,
  )
  // Read after the extra SQL, so the comparison covers the state that the refused change met.
  const before = amounts()
  expect(() => resize(change)).toThrow(refusal)
  expect(amounts()).toEqual(before)
})
