/*
 * Upgrades one shop twice after its two credit sales were cancelled while their debts stayed open.
 * The first opening closes one debt and leaves the other, whose bank charge is still pending; once
 * that charge has expired, the second opening finishes the job.
 */
import { expect, test } from 'vitest'
import { ritaPin } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { openTill } from '../../sale/sale-fixtures'
import { reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'

test('debts of sales that were cancelled long ago are closed; one whose slip can be paid waits for another opening', async () => {
  const shop = await openTill({ login: ritaPin })
  const { all, value } = reader(shop)
  await sellOnCredit(shop)
  await sellOnCredit(shop, { saveCustomer: false, customerId: 1 })
  // The receipts of what was paid down are sales, too.
  const old = "sale_type = 'credit_origin'"
  // Picking rows by sale type keeps the subquery valid after the first UPDATE has changed the
  // status. The charge goes on installment 1, so the first debt is the one held back.
  shop.db.exec(`UPDATE sales SET status = 'cancelled', cancellation_reason = 'Desistiu' WHERE ${old};
    UPDATE sale_payments SET status = 'cancelled' WHERE sale_id IN (SELECT id FROM sales WHERE ${old});
    UPDATE credit_installments SET booklet_payment_id = 'B1', booklet_payment_status = 'pending' WHERE id = 1;
    DELETE FROM settings WHERE key = 'cancelled_sale_credit_repair_version'`)
  const open = () => {
    const told: string[] = []
    upgrade(shop.db, text => told.push(text))
    const debts = all('SELECT status FROM credit_sales').map(({ status }) => status)
    const mark = value("SELECT value FROM settings WHERE key = 'cancelled_sale_credit_repair_version'")
    return { told, debts, owed: value('SELECT credit_balance FROM customers'), mark }
  }
  // The blocked debt comes first in the loop, yet the second is closed: the refusal is thrown
  // after the loop.
  expect(open()).toEqual({
    told: [expect.stringContaining('Há cobrança bancária ativa neste fiado.')],
    debts: ['open', 'cancelled'],
    owed: 80,
    mark: undefined,
  })
  shop.db.exec("UPDATE credit_installments SET booklet_payment_status = 'expired'")
  expect(open()).toEqual({ told: [], debts: ['cancelled', 'cancelled'], owed: 0, mark: '1' })
  expect(value("SELECT COUNT(*) FROM accounts WHERE type = 'payable'")).toBe(0)
  await shop.close()
})
