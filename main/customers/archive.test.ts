/*
 * Checks the final deletion of customers against a shop with two identical debts, so that the
 * second customer shows what must stay untouched. The deletion goes through the general removal
 * channel, and the tests then compare row counts, report views, traces of deletion and pushes.
 * Refused requests must leave every counted table as it was.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'

let shop: Shop
/**
 * The tables that a deletion changes or must spare. Counting them before and after shows at once
 * whether a refused request left traces.
 */
const counted = ['customers', 'accounts', 'credit_sales', 'credit_installments', 'credit_payments', 'sales']
const counts = () =>
  Object.fromEntries(counted.map(table => [table, shop.db.prepare(`SELECT count(*) FROM ${table}`).pluck().get()]))

/** Ana (1) and Bia (2) each owe two installments of a sale and have paid the first. */
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  // Fills created_at and updated_at together in the statements below.
  const at = "'2026-03-01', '2026-03-01'"
  for (const id of [1, 2]) {
    // Ids follow the customer: 10 is paid and 11 open for Ana, 20 and 21 for Bia. Account and
    // installment share an id.
    const [paid, open] = [id * 10, id * 10 + 1]
    // The store credit row points at both the customer and the payment, so the foreign key check
    // would show it if it were left behind.
    shop.db.exec(`
      INSERT INTO customers (id, name, created_at, updated_at) VALUES (${id}, 'Cliente ${id}', ${at});
      INSERT INTO sales (id, number, customer_id, customer_name, subtotal, total, payment_method, created_at)
        VALUES (${id}, '${id}', ${id}, 'Cliente ${id}', 40, 40, 'credit', '2026-03-01');
      INSERT INTO accounts (id, type, description, amount, paid_amount, due_date, customer_id, created_at, updated_at)
        VALUES (${paid}, 'receivable', '1/2', 20, 20, '2026-04-01', ${id}, ${at}),
          (${open}, 'receivable', '2/2', 20, 0, '2026-05-01', ${id}, ${at});
      INSERT INTO credit_sales (id, sale_id, customer_id, first_due_date, created_at, updated_at)
        VALUES (${id}, ${id}, ${id}, '2026-04-01', ${at});
      INSERT INTO credit_installments (id, credit_sale_id, installment_number, due_date, account_id, created_at, updated_at)
        VALUES (${paid}, ${id}, 1, '2026-04-01', ${paid}, ${at}), (${open}, ${id}, 2, '2026-05-01', ${open}, ${at});
      INSERT INTO credit_payments (id, credit_sale_id, installment_id, customer_id, receipt_number, amount, payment_date, created_at)
        VALUES (${id}, ${id}, ${paid}, ${id}, 'R${id}', 20, '2026-04-01', '2026-04-01');
      INSERT INTO customer_store_credit_movements (customer_id, credit_payment_id, amount, created_at)
        VALUES (${id}, ${id}, 5, '');`)
  }
})
afterEach(() => shop.close())

/**
 * A valid request by default; a test overrides just the field it is about.
 */
const remove = (request: object = {}) =>
  shop.invoke('db:remove', { table: 'customers', id: 1, pin: ritaPin, reason: 'A pedido da cliente', ...request })

test('a customer goes with every debt; the sale and the money that was paid stay', async () => {
  // The preview and the deletion itself must report the same impact.
  const impact = { customers: 1, accounts: 2, installments: 2, booklets: 1, activeCharges: 0 }
  expect((await shop.invoke('entities:delete-impact', { table: 'customers', id: 1 })).linked).toMatchObject(impact)
  expect(await remove()).toMatchObject({ ok: true, count: 1, impact })
  // Half of everything is gone except the sales, which are both kept.
  expect(counts()).toEqual({
    customers: 1,
    accounts: 2,
    credit_sales: 1,
    credit_installments: 2,
    credit_payments: 1,
    sales: 2,
  })
  const { db } = shop
  expect(db.pragma('foreign_key_check')).toEqual([])
  // Ana's sale keeps its total and only loses the link to her.
  expect(db.prepare('SELECT customer_id, total FROM sales ORDER BY id').all()).toEqual([
    { customer_id: null, total: 40 },
    { customer_id: 2, total: 40 },
  ])
  // The open installment is gone for good.
  expect(db.prepare('SELECT id FROM finance_report_accounts ORDER BY id').pluck().all()).toEqual([10, 20, 21])
  // Both payments of 20 are still counted, although one of the two rows is gone from
  // credit_payments.
  expect(db.prepare('SELECT sum(amount) FROM finance_report_credit_payments').pluck().get()).toBe(40)
  // Both accounts leave a tombstone beside the customer's, the paid one included.
  const gone = db.prepare('SELECT entity, source_id FROM entity_purge_tombstones ORDER BY entity, source_id').raw()
  expect(gone.all()).toEqual([
    ['accounts', 10],
    ['accounts', 11],
    ['customers', 1],
  ])
  expect(db.prepare("SELECT user_id FROM audit_logs WHERE action = 'customers.purged'").pluck().get()).toBe(1)
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'sync:data-updated', payload: { customerIds: [1] } })
})

test('a customer’s sale and quote end as they do when the debt alone is deleted', async () => {
  // Puts both sales into the state of a pending debt, each with a payment and a quote. The filled
  // synced_at makes its reset to null visible.
  shop.db.exec(`UPDATE credit_installments SET amount = 20; UPDATE sales SET sale_type = 'credit_origin', status = 'credit_receivable', payment_status = 'pending', synced_at = 'x';
    INSERT INTO sale_payments (sale_id, method_code, method_name, amount, status, created_at)
      SELECT id, 'credit_store', 'Fiado', 40, 'pending', '' FROM sales;
    INSERT INTO service_quotes (quote_number, public_token, customer_name, sale_id, status, created_at, updated_at)
      SELECT id, id, '', id, 'pending_payment', '', '' FROM sales`)
  const ended = () =>
    shop.db
      .prepare(
        `SELECT s.payment_status, p.status AS payment, q.status AS quote, s.synced_at FROM sales s
         JOIN sale_payments p ON p.sale_id = s.id JOIN service_quotes q ON q.sale_id = s.id ORDER BY s.id`,
      )
      .all()
  // Customer 1 is deleted whole, while for customer 2 only the debt is. Both ways must leave sale,
  // payment and quote alike.
  await remove()
  await shop.invoke('credit:set-status', { creditSaleId: 2, status: 'delete', reason: 'A pedido', pin: ritaPin })
  const over = { payment_status: 'cancelled', payment: 'cancelled', quote: 'cancelled', synced_at: null }
  expect(ended()).toEqual([over, over])
})

/**
 * Puts a charge with the given status on installment 11, Ana's open one.
 */
const charge = (status: string) =>
  `UPDATE credit_installments SET booklet_payment_id = 'x', booklet_payment_status = '${status}' WHERE id = 11`

// Each row holds the name, SQL to run beforehand, changes to the request and the expected message.
// The reason 'ok' fails for having two characters where three are needed, and a charge without a
// status counts as still payable.
test.each<[string, string, object, string]>([
  ['without a PIN', '', { pin: '' }, 'PIN inválido.'],
  ['without a reason', '', { reason: 'ok' }, 'Informe o motivo da exclusão.'],
  ['while a charge may still be paid', charge(''), {}, 'Há boleto ou Pix ainda ativo no provedor.'],
  [
    'while a container is out',
    `INSERT INTO products (id, name, created_at, updated_at) VALUES (1, 'Galão', '', '');
     INSERT INTO customer_returnables (local_uuid, sync_uuid, customer_id, source_product_id, return_product_id, created_at, updated_at)
       VALUES ('a', 'a', 1, 1, 1, '', '')`,
    {},
    'Este cliente possui vínculos em Devoluções, “Vasilhames”.',
  ],
])('nobody is deleted %s', async (_, prepare, request, message) => {
  shop.db.exec(prepare)
  const before = counts()
  await expect(remove(request)).rejects.toThrow(message)
  expect(counts()).toEqual(before)
  // A refusal must not have moved an account into the history either.
  expect(shop.db.prepare('SELECT count(*) FROM finance_history_accounts').pluck().get()).toBe(0)
})

test('a charge that ended does not hold a customer back', async () => {
  // Written in capitals, the status must still be recognised as ended.
  shop.db.exec(charge('REFUNDED'))
  expect(await remove()).toMatchObject({ count: 1 })
})
