/*
 * Checks on a real shop database that deleting a customer is refused while a voucher still has a
 * balance, and that afterwards the money records stay without the customer.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'

let shop: Shop
afterEach(() => shop.close())

test('a customer who once got money back can be deleted; one with credit to spend stays', async () => {
  shop = await openShop({ login: ritaPin })
  const { db } = shop
  // One row in each of the four tables that name the customer. The 3000 cents are the R$ 30,00 in
  // the refusal below.
  db.exec(`
    INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
    INSERT INTO sale_return_financials447 (return_id, sale_id, customer_id, amount_cents, disposition, created_at) VALUES (1, 1, 1, 3000, 'credit', '');
    INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, origin_device, origin_register, created_at) VALUES ('CR-1', 1, 1, 3000, 3000, '', '', '');
    INSERT INTO customer_credit_authorizations447 VALUES ('a', 1, 1, 1, NULL, 3000, 0, NULL, 'code');
    INSERT INTO customer_balance_authorizations530 VALUES ('b', 1, 1, 1, 500, 0, 4, NULL)`)
  const remove = () => shop.invoke('db:remove', { table: 'customers', id: 1, pin: ritaPin, reason: 'A pedido dela' })
  // The \s also accepts a non-breaking space after the currency sign.
  await expect(remove()).rejects.toThrow(/^Ana ainda tem R\$\s30,00 de crédito de devolução para usar\./)

  db.exec("UPDATE customer_credit_vouchers447 SET balance_cents = 0, status = 'redeemed'")
  expect(await remove()).toMatchObject({ count: 1 })
  // Amounts are kept and the customer becomes 0, while authorizations are deleted outright.
  expect(db.prepare('SELECT customer_id, amount_cents FROM sale_return_financials447').raw().get()).toEqual([0, 3000])
  expect(db.prepare('SELECT customer_id, issued_cents FROM customer_credit_vouchers447').raw().get()).toEqual([0, 3000])
  expect(db.prepare('SELECT count(*) FROM customer_balance_authorizations530').pluck().get()).toBe(0)
})
