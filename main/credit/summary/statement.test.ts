import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openDebts } from '../customer-debt/debt-fixtures'
import { customerStatement, phone } from './statement'

let shop: Shop
afterEach(() => shop.close())

test('customers see what they took, paid and owe, to the cent', async () => {
  shop = await openDebts()
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Pix' })
  shop.db.exec(`UPDATE credit_sales SET status = 'cancelled' WHERE id = 2;
    INSERT INTO credit_payments (credit_sale_id, installment_id, customer_id, receipt_number, amount, payment_date, created_at)
      VALUES (1, 1, 1, 'REV-1', -40, '2026-07-31', '')`)
  const ana = { id: 1, whatsapp: '', phone: '(11) 98765-4321', active: 1, deleted_at: '' }
  const { rows, ...who } = customerStatement(ana)
  expect(who).toEqual({ customerKey: '1', phone: '5511987654321', active: true })
  expect(rows.map(({ status, balanceCents, nextDue }) => [status, balanceCents, nextDue])).toEqual([
    ['cancelled', 0, ''],
    ['open', 4000, '2026-09-29'],
  ])
  expect(rows[1]).toMatchObject({
    totalCents: 8000,
    paidCents: 4000,
    items: [{ name: 'Fogão', quantity: 2, totalCents: 10000 }],
    installments: [
      { number: 1, paidCents: 4000, status: 'paid' },
      { number: 2, paidCents: 0, status: 'open' },
    ],
    payments: [{ date: '2026-07-31', amountCents: 4000, method: 'Pix' }],
  })
  expect(phone('+55 (11) 8765-4321')).toBe('551187654321')
})
