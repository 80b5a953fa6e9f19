import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { openTill } from '../../sale/sale-fixtures'
import { cancel, reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { debtBooks, owes } from '../credit-fixtures'
import type { CreditStatusChange } from './set'

let shop: Shop
let read: ReturnType<typeof reader>
let saleId: number

/** On 31 July Ana took goods for 100, paid 20 in cash and owes 80 in two installments, due on 30 August and 29 September. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
  ;({ id: saleId } = await sellOnCredit(shop))
  shop.db.exec(`INSERT INTO service_quotes (quote_number, public_token, customer_name, status, sale_id, created_at, updated_at)
    VALUES ('Q', 'Q', 'Ana', 'pending_payment', ${saleId}, '', '')`)
})
afterEach(() => shop.close())

const set = (status: CreditStatusChange['status'], change: Partial<CreditStatusChange> = {}) =>
  shop.invoke('credit:set-status', { creditSaleId: 1, status, pin: ritaPin, reason: 'Dívida errada', ...change })
const receive = (request: object = {}) =>
  shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro', ...request })
const books = () => debtBooks(shop, saleId)
const quote = () => read.value('SELECT status FROM service_quotes')
const sumOf = (table: string) => read.value(`SELECT ROUND(SUM(amount), 2) FROM ${table}`)
const paid = { paymentMethod: 'Dinheiro', requestId: 'baixa-0000001' }

test('a receipt typed into the wrong debt: a wrong PIN changes nothing, the owner’s takes it back, and it stays so', async () => {
  await receive()
  const before = books()
  expect(before).toEqual(owes(40, 60, 'credit_receivable pending'))
  await expect(set('open', { installmentId: 1, pin: '9999' })).rejects.toThrow('PIN inválido')
  await expect(set('open', { installmentId: 1, pin: julianaPin })).rejects.toThrow(
    '“Excluir contas e autorizar estornos”',
  )
  expect(books()).toEqual(before)

  await set('open', { installmentId: 1 })
  expect(books()).toEqual(owes(80, 20, 'credit_receivable pending'))
  expect([sumOf('credit_payments'), sumOf('account_payments')]).toEqual([0, 0])
  // The next start looks for money that was never booked.
  upgrade(shop.db)
  expect(books()).toEqual(owes(80, 20, 'credit_receivable pending'))

  shop.clock.advance(60_000)
  await receive({ paymentMethod: 'Pix' })
  await set('open', { installmentId: 1 })
  expect(read.value('SELECT COUNT(*) FROM credit_status_reversals')).toBe(2)
  expect([sumOf('credit_payments'), books().debt]).toEqual([0, 80])
})

test('what is said to be paid is in the drawer once, and sale and quote say so', async () => {
  await receive({ installmentId: 2, amount: 10, interestPercent: 0, rescheduleInstallments: 1 })
  expect(await set('paid', paid)).toEqual({ ok: true, saleId, status: 'paid' })
  expect([books(), quote()]).toEqual([owes(0, 100, 'credit_receivable approved'), 'paid'])
  expect(read.all('SELECT amount, balance_total_after AS left FROM credit_payments')).toEqual([
    { amount: 10, left: 70 },
    { amount: 40, left: 30 },
    { amount: 30, left: 0 },
  ])
  const sent = shop.pushes.length
  expect(await set('paid', paid)).toEqual({ ok: true, unchanged: true })
  expect([books().drawer, shop.pushes.slice(sent)]).toEqual([100, [{ channel: 'commerce:changed', payload: {} }]])

  // Opened again since, the old request pays nothing, and says so.
  await set('open')
  shop.clock.advance(1000)
  expect([books(), quote()]).toEqual([owes(80, 20, 'credit_receivable pending'), 'pending_payment'])
  await expect(set('paid', { ...paid, installmentId: 1 })).rejects.toThrow('já foi registrada com outros dados')
  expect(books().drawer).toBe(20)
})

test('a debt that was let go keeps what was paid, and can be opened again', async () => {
  await receive()
  await set('cancelled')
  expect([books(), quote()]).toEqual([owes(0, 60, 'credit_receivable cancelled'), 'cancelled'])
  expect(read.all('SELECT status, paid_amount AS paid FROM credit_installments')).toEqual([
    { status: 'cancelled', paid: 40 },
    { status: 'cancelled', paid: 0 },
  ])
  await expect(set('paid', paid)).rejects.toThrow('Reative as parcelas canceladas antes de receber.')
  await set('open', { installmentId: 2 })
  expect([books(), quote()]).toEqual([owes(40, 60, 'credit_receivable pending'), 'pending_payment'])
})

test('a deleted charge leaves the money that came in, and the debt goes with the last one', async () => {
  await receive()
  await set('delete', { installmentId: 2 })
  expect([books(), quote()]).toEqual([owes(0, 60, 'credit_receivable approved'), 'paid'])
  await set('delete')
  expect([books(), quote()]).toEqual([owes(0, 60, 'credit_receivable approved'), 'paid'])
  expect(
    read.one('SELECT (SELECT COUNT(*) FROM credit_sales) AS debts, (SELECT COUNT(*) FROM accounts) AS entries'),
  ).toEqual({ debts: 0, entries: 0 })
  expect(read.value('SELECT SUM(amount) FROM finance_report_credit_payments')).toBe(40)
  expect(read.value("SELECT COUNT(*) FROM reminders WHERE COALESCE(completed_at, '') = ''")).toBe(0)
})

test.each([
  ['of an installment', { installmentId: 1 }],
  ['of the whole debt', {}],
])('what was paid %s that was deleted is to be given back with the sale, without what became credit', async (_, of) => {
  await receive({ amount: 50, paymentMethod: 'Pix' })
  await set('delete', of)
  await cancel(shop, saleId)
  expect(read.all("SELECT amount FROM accounts WHERE type = 'payable'")).toEqual([{ amount: 60 }])
})

test('a debt that was dropped for cash says nothing more about its sale', async () => {
  const method = { methodId: read.value("SELECT id FROM payment_methods WHERE code = 'cash'"), reason: 'Pagou na hora' }
  await shop.invoke('sales:change-payment-method', { saleId, pin: ritaPin, ...method })
  for (const status of ['cancelled', 'delete'] as const) {
    await set(status)
    expect([books(), quote()]).toEqual([owes(0, 100, 'completed approved'), 'paid'])
  }
})

const charged = (status: string) =>
  `UPDATE credit_installments SET booklet_payment_id = 'B1', booklet_payment_status = '${status}' WHERE id = 2`
const standing = 'Esta parcela tem uma cobrança no provedor.'
test.each<[string, string, Partial<CreditStatusChange>, string]>([
  ['no such status', '', { status: 'lost' as 'open' }, 'Status inválido.'],
  ['another debt', '', { creditSaleId: 9 }, 'Carnê ou fiado não encontrado.'],
  ['another debt’s installment', '', { installmentId: 9 }, 'Parcela não encontrada.'],
  ['an installment that is none', '', { installmentId: 'x' as never }, 'Parcela não encontrada.'],
  ['no reason', '', { reason: ' a ' }, 'Informe o motivo da alteração.'],
  ['no method', '', { status: 'paid' }, 'Escolha a forma de recebimento.'],
  ['no request id', '', { status: 'paid', paymentMethod: 'Pix' }, 'Identificação da baixa inválida.'],
  ['a slip that can be paid', charged('pending'), { status: 'delete' }, standing],
  ['a slip that was paid', charged('approved'), { status: 'cancelled' }, standing],
  [
    'a receipt that became credit',
    `UPDATE credit_installments SET paid_amount = 40, status = 'paid' WHERE id = 2; INSERT INTO credit_payments
       (credit_sale_id, installment_id, customer_id, receipt_number, amount, store_credit_generated, payment_date, created_at)
       VALUES (1, 2, 1, 'R', 40, 5, '', '')`,
    {},
    'Este recebimento gerou crédito para o cliente.',
  ],
  [
    'a sale that was paid at once after all',
    "UPDATE sales SET status = 'completed', sale_type = 'sale'",
    {},
    'Esta venda foi corrigida para pagamento à vista.',
  ],
])('%s: nothing changes', async (_, prepare, change, refusal) => {
  shop.db.exec(prepare)
  const rows = () => ['credit_installments', 'accounts', 'sales'].map(table => read.all(`SELECT * FROM ${table}`))
  const before = rows()
  await expect(set('open', change)).rejects.toThrow(refusal)
  expect(rows()).toEqual(before)
})

test('a slip that was paid keeps nobody from paying the rest; an old request doesn’t pay a debt that was opened again', async () => {
  shop.db.exec(charged('approved'))
  await set('paid', paid)
  expect(books().debt).toBe(0)
  shop.db.exec(charged('refunded'))
  await set('open')
  shop.clock.advance(1000)
  await expect(set('paid', paid)).rejects.toThrow('Abra o pagamento novamente.')
  expect(books()).toEqual(owes(80, 20, 'credit_receivable pending'))
})

test('what a receipt made the customer’s credit goes back with it, as long as nobody has spent it', async () => {
  await receive({ amount: 50, paymentMethod: 'Pix' })
  const favour = () => read.value('SELECT store_credit_balance FROM customers')
  expect(favour()).toBe(10)
  await set('open', { installmentId: 1 })
  expect([favour(), books()]).toEqual([0, owes(80, 20, 'credit_receivable pending')])

  shop.clock.advance(1000)
  await receive({ amount: 50, paymentMethod: 'Pix' })
  shop.db.exec('UPDATE customers SET store_credit_balance = 4')
  await expect(set('open', { installmentId: 1 })).rejects.toThrow('Ele já usou esse crédito')
  expect(favour()).toBe(4)
})
