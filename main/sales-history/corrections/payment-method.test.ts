import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { receiveCreditPayment } from '../../credit/receive/receive'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { books, drawer, methodId, onCredit, sell, storedSale } from './correction-fixtures'
import { changeSalePaymentMethodLocal } from './payment-method'

let shop: Shop
let stove = 0
beforeEach(async () => {
  shop = await openTill()
  stove = stockProduct({ name: 'Fogão', price: 100, cost: 60, extra_costs_json: '[{"type":"fixed","value":5}]' })
})
afterEach(() => shop.close())

const change = (saleId: number, code: string, more: object = {}) =>
  shop.invoke('sales:change-payment-method', {
    saleId,
    methodId: methodId(shop, code),
    pin: ritaPin,
    reason: 'Foi em dinheiro',
    ...more,
  })
const payments = (saleId: number) =>
  shop.db
    .prepare('SELECT method_code, amount, received_amount, change_amount, status FROM sale_payments WHERE sale_id = ?')
    .all(saleId)

test('what a provider has confirmed stays: its amount, and the way it came in', async () => {
  const pix = { methodCode: 'pix_manual', provider: 'mercado_pago', externalPaymentId: '13579' }
  const goods = [{ id: stove, quantity: 1 }]
  const edit = (saleId: number, unitPrice: number) =>
    shop.invoke('sales:update-items', {
      ...{ saleId, pin: ritaPin, reason: 'Outro preço' },
      items: [{ productId: stove, quantity: 1, unitPrice }],
    })
  const whole = await sell(shop, goods, { payments: [{ ...pix, amount: 100 }] })
  await expect(change(whole.id, 'cash')).rejects.toThrow('confirmados fora do caixa. Cancele a venda e refaça.')
  await expect(edit(whole.id, 200)).rejects.toThrow('o novo total não combina com isso. Cancele a venda')
  expect(payments(whole.id)).toMatchObject([{ method_code: 'pix_manual', amount: 100 }])

  const part = await sell(shop, goods, { payments: [{ ...pix, externalPaymentId: '2', amount: 60 }, cash(40)] })
  await edit(part.id, 150)
  expect(payments(part.id)).toMatchObject([{ amount: 60 }, { method_code: 'cash', amount: 90 }])
  await change(part.id, 'debit_manual')
  expect(payments(part.id)).toMatchObject([{ amount: 60 }, { method_code: 'debit_manual', amount: 90 }])

  // The operator's word for it is no provider's.
  const byHand = await sell(shop, goods, { payments: [{ ...pix, externalPaymentId: 'mp-manual-3', amount: 100 }] })
  await change(byHand.id, 'cash')
})

test('one payment of the whole total takes the place of all, with the change that was given', async () => {
  const card = { methodCode: 'debit_manual', amount: 40 }
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], {
    payments: [cash(30), card, { methodCode: 'credit_manual', amount: 30 }],
  })
  const before = storedSale(shop, sale.id)
  shop.db.exec("UPDATE sales SET synced_at = 'x'")

  const shown = await change(sale.id, 'cash', { receivedAmount: 120 })
  expect(payments(sale.id)).toEqual([
    { method_code: 'cash', amount: 100, received_amount: 120, change_amount: 20, status: 'approved' },
  ])
  // A cashier gets no profit with the answer.
  expect([shown.canViewProfit, 'net_profit' in shown.sale]).toEqual([false, false])
  expect(drawer()).toBe(100)

  await change(sale.id, 'debit_manual', { receivedAmount: 120 })
  expect(payments(sale.id)).toMatchObject([{ method_code: 'debit_manual', received_amount: 100, change_amount: 0 }])
  expect(storedSale(shop, sale.id)).toMatchObject({
    payment_method: 'debit_manual',
    net_profit: before.net_profit,
    synced_at: null,
  })
  expect(drawer()).toBe(0)
  expect(
    JSON.parse(shop.db.prepare('SELECT details FROM audit_logs ORDER BY id DESC').pluck().get() as string),
  ).toMatchObject({
    oldMethod: 'cash',
    newMethod: 'debit_manual',
    reason: 'Foi em dinheiro',
    authorizedBy: 'Dona Rita',
    requestedBy: 'Juliana',
  })
})

test('a debt that was paid at once after all leaves the customer, the ledger and the quote; the drawer counts once', async () => {
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], onCredit(80, [cash(20)]))
  shop.db.exec(`INSERT INTO service_quotes (quote_number, customer_name, public_token, status, sale_id, total, created_at, updated_at)
    VALUES ('ORC-1', 'Ana', 't', 'pending_payment', ${sale.id}, 100, '', '')`)
  expect(books(shop)).toMatchObject({ drawer: 20, owed: [{ credit_balance: 80 }], receivable: [{ open: 80 }] })

  const shown = await change(sale.id, 'cash')
  expect(shown.credit).toBeNull()
  expect(books(shop)).toMatchObject({ drawer: 100, owed: [{ credit_balance: 0 }], receivable: [{ open: null }] })
  expect(storedSale(shop, sale.id)).toMatchObject({
    status: 'completed',
    payment_status: 'approved',
    sale_type: 'sale',
    sale_origin: 'pos',
  })
  expect(shop.db.prepare('SELECT status FROM credit_sales').pluck().get()).toBe('cancelled')
  expect(shop.db.prepare('SELECT status FROM service_quotes').pluck().get()).toBe('paid')
})

test.each(['cancelled', 'delete'] as const)(
  'the same where the debt was "%s" before, unless it was paid of',
  async status => {
    const sale = await sell(shop, [{ id: stove, quantity: 1 }], onCredit(80, [cash(20)]))
    shop.db.exec(`INSERT INTO service_quotes (quote_number, customer_name, public_token, status, sale_id, total, created_at, updated_at)
    VALUES ('ORC-1', 'Ana', 't', 'pending_payment', ${sale.id}, 100, '', '')`)
    await shop.invoke('credit:set-status', { creditSaleId: 1, pin: ritaPin, reason: 'Pagou na hora', status })
    // As it is kept of a deleted installment.
    shop.db.exec(`SAVEPOINT paid; INSERT OR IGNORE INTO finance_history_credit_sales (id, sale_id) VALUES (1, ${sale.id});
    INSERT INTO finance_history_credit_payments (id, credit_sale_id, amount) VALUES (1, 1, 5)`)
    await expect(change(sale.id, 'cash')).rejects.toThrow('Esta dívida já possui recebimentos.')
    shop.db.exec('ROLLBACK TO paid; RELEASE paid')

    await change(sale.id, 'cash')
    expect(drawer()).toBe(100)
    expect(shop.db.prepare('SELECT status FROM service_quotes').pluck().get()).toBe('paid')
  },
)

test('another kind of credit is the same debt: what was paid down stays paid', async () => {
  shop.db.exec(
    `INSERT INTO payment_methods (code, name, kind, created_at, updated_at) VALUES ('convenio', 'Convênio', 'credit', '', '')`,
  )
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], onCredit(80, [cash(20)]))
  const before = books(shop)
  await change(sale.id, 'convenio')
  expect(payments(sale.id)).toMatchObject([
    { method_code: 'cash', amount: 20, status: 'approved' },
    { method_code: 'convenio', amount: 80, received_amount: 0, status: 'pending' },
  ])
  expect(books(shop)).toEqual(before)
  expect(storedSale(shop, sale.id)).toMatchObject({ status: 'credit_receivable', payment_method: 'mixed' })
})

test('a receipt of a debt says everywhere how it was paid', async () => {
  const { id } = await sell(shop, [{ id: stove, quantity: 1 }], onCredit(100))
  const { paymentId } = await receiveCreditPayment({
    installmentId: 1,
    pin: ritaPin,
    paymentMethod: 'Dinheiro',
  })
  const receipt = shop.db.prepare('SELECT id FROM sales WHERE parent_sale_id = ?').pluck().get(id) as number
  await change(receipt, 'debit_manual')
  expect(payments(receipt)).toMatchObject([{ method_code: 'debit_manual', amount: 50 }])
  expect(shop.db.prepare('SELECT payment_method FROM credit_payments WHERE id = ?').pluck().get(paymentId)).toBe(
    'Maquininha • Débito',
  )
})

test.each<[string, string, object, RegExp]>([
  ['a PIN without the right', '', { pin: julianaPin }, /não possui a permissão “Mudar pagamento da venda”/],
  ['a cancelled sale', "UPDATE sales SET status = 'cancelled'", {}, /não pode ser alterada/],
  ['one that is half taken back', "UPDATE sales SET status = 'refund_pending'", {}, /não pode ser alterada/],
  ['a sale that is gone', '', { saleId: 99 }, /^Venda não encontrada/],
  [
    'a method that is switched off',
    "UPDATE payment_methods SET active = 0 WHERE code = 'cash'",
    {},
    /não encontrada neste caixa/,
  ],
  [
    'a sale paid with the customer’s credit',
    "UPDATE sale_payments SET method_code = 'customer_credit'",
    {},
    /^O crédito do cliente/,
  ],
  [
    'a debt that was paid of',
    `INSERT INTO credit_payments (credit_sale_id, installment_id, customer_id, amount, payment_date, payment_method, receipt_number, created_at)
       VALUES (1, 1, 1, 5, '', 'Pix', 'r', '')`,
    {},
    /^Esta dívida já possui recebimentos/,
  ],
  [
    'a bank slip that can still be paid',
    "UPDATE credit_installments SET booklet_payment_id = 'b1', booklet_payment_status = 'pending'",
    {},
    /^Há cobrança bancária ativa neste fiado/,
  ],
  ['a novel for a reason', '', { reason: 'x'.repeat(1_000_000) }, /^O motivo pode ter até 1000 caracteres/],
])('%s is refused, and nothing moves', async (_, prepare, request, refusal) => {
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], onCredit(100))
  shop.db.exec(prepare)
  const before = [books(shop), storedSale(shop, sale.id), payments(sale.id)]
  await expect(change(sale.id, 'cash', request)).rejects.toThrow(refusal)
  expect([books(shop), storedSale(shop, sale.id), payments(sale.id)]).toEqual(before)
})

test('an ordinary sale has no terms to become a debt', async () => {
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], { payments: [cash(100)] })
  await expect(change(sale.id, 'credit_store')).rejects.toThrow('Para transformar uma venda comum em fiado')
})

test('the Host’s command names sale and method as every computer knows them', async () => {
  const sale = await sell(shop, [{ id: stove, quantity: 1 }], { payments: [cash(100)] })
  changeSalePaymentMethodLocal({
    saleUuid: storedSale(shop, sale.id).sync_uuid,
    methodCode: 'unknown-here',
    methodName: ' dinheiro ',
    approvedBy: { name: 'Host' },
    requestedBy: 'Host',
    source: 'host_remote_command',
  })
  expect(payments(sale.id)).toMatchObject([{ method_code: 'cash', amount: 100 }])
  expect(() => changeSalePaymentMethodLocal({ saleUuid: '', methodCode: 'cash' })).toThrow('Venda não encontrada')
})
