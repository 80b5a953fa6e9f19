/*
 * Follows money through a table's bill: parts paid ahead, the final sale, corrections,
 * cancellations and guests who leave. A fresh shop with an open drawer and a bill of 100 on table
 * 7 is set up for each test. The helpers send requests as the till would, and the results are read
 * back from the answers, the tables and the drawer summaries. Changing shifts in between shows
 * which cashier's drawer a movement counts in.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../common/selling/sale'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { cash, stockProduct } from '../../sale/sale-fixtures'
import { marcosPin, openSnackBar, serve } from '../fixtures'
import { markOldPartials } from '../schema'
import type { PartialPayment } from './receive'

let shop: Shop
let money: number
let pix: number
beforeEach(async () => {
  shop = await openSnackBar()
  shop.db.exec(
    "INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (7, '7', 'Mesa 7', '', '')",
  )
  await shop.invoke('cash:open', { openingAmount: 0 })
  // One Prato at 60 and four Suco at 10 make the bill of 100 that the amounts below are taken
  // from.
  serve(shop, 7, { Prato: [1, 60], Suco: [4, 10] })
  const method = shop.db.prepare('SELECT id FROM payment_methods WHERE kind = ? AND active = 1').pluck()
  money = method.get('cash') as number
  pix = method.get('pix') as number
})
afterEach(() => shop.close())

const rows = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * Without other wishes, a guest pays 30 in cash at table 7.
 */
const pay = (asked: Partial<PartialPayment>) =>
  shop.invoke('delivery:table:partial-pay', { tableId: 7, amount: 30, methodId: money, ...asked })
const correct = (partialId: number, asked: object) =>
  shop.invoke('delivery:table:partial-admin', {
    ...{ tableId: 7, partialId, mode: 'edit', reason: 'Valor errado', adminPin: ritaPin, ...asked },
  })
/**
 * The amount is what is paid at the end, without the parts paid ahead. Payments given in more
 * replace the cash.
 */
const charge = async (amount: number, more: object = {}) =>
  (await shop.invoke('sales:create', {
    ...{ tableId: 7, items: [], payments: [cash(amount)], printAfterSale: false, ...more },
  })) as SaleResult
/** What lies in each cashier's drawer: cash, and PIX. */
const drawers = () =>
  rows('SELECT id FROM cash_sessions ORDER BY id').map(row => {
    // The pix here is the summary's and hides the method id of the same name.
    const { expected, pix } = cashSessionSummary((row as [number])[0])!
    return [expected, pix.gross]
  })

/** Juliana goes home, and Marcos takes the till with a drawer of his own. */
async function changeShifts(): Promise<void> {
  // Closing goes straight through SQL, without counting the cash, and must come before the new
  // drawer is opened. Drawers are listed by id, so Juliana's stays first and Marcos' second.
  shop.db.exec("UPDATE cash_sessions SET status = 'closed', closed_at = opened_at")
  shop.login(marcosPin)
  await shop.invoke('cash:open', { openingAmount: 0 })
}

test('what a guest pays ahead lies in the drawer that received it, and the final sale counts it in no other', async () => {
  // The guest hands over 50 for a part of 30. The bill falls to 70, and the drawer keeps 30, not
  // 50.
  expect(await pay({ receivedAmount: 50, payerName: 'Ana' })).toMatchObject({
    duplicate: false,
    summary: { remaining: 70 },
  })
  await pay({ amount: 20, methodId: pix, externalPaymentId: 'P1' })
  expect(drawers()).toEqual([[30, 20]])
  await changeShifts()
  // 30 and 20 were paid ahead, so 50 in cash complete the 100. The sale's total covers the parts,
  // but Marcos' drawer gains just his 50.
  const sale = await charge(50)
  expect(sale).toMatchObject({ total: 100, table_partial_paid_total: 50 })
  expect(drawers()).toEqual([
    [30, 20],
    [50, 0],
  ])

  // Whoever puts the method right changes Marcos' part alone.
  shop.db.exec(`UPDATE users SET permissions_json = '["*"]' WHERE username = 'marcos'`)
  const card = shop.db.prepare("SELECT id FROM payment_methods WHERE kind = 'debit_card'").pluck().get() as number
  const change = { saleId: sale.id, reason: 'Pagou no cartão', pin: ritaPin }
  await shop.invoke('sales:change-payment-method', { ...change, methodId: card })
  expect(drawers()).toEqual([
    [30, 20],
    [0, 0],
  ])
  // The 50 moved from Marcos' cash to his debit sum, while Juliana's drawer kept its 30 and 20.
  expect(cashSessionSummary(2)!.debit.gross).toBe(50)
  // Less than the guests have paid already.
  const cheaper = [{ productId: stockProduct({ price: 40 }), quantity: 1, unitPrice: 0 }]
  await expect(shop.invoke('sales:update-items', { ...change, items: cheaper })).rejects.toThrow('pagos antes, na mesa')

  const [parts] = [rows("SELECT id FROM sales WHERE sale_type = 'table_partial'") as [number][]]
  const cancel = (saleId: number) => shop.invoke('sales:cancel', { saleId, reason: 'Foi um engano', pin: ritaPin })
  // A part that a final sale has taken in cannot be cancelled alone, or that sale would lack its
  // money. The refusal names the sale to cancel instead.
  await expect(cancel(parts[0]![0])).rejects.toThrow(`parcial de Mesa 7, que faz parte da venda ${sale.number}`)
  await cancel(sale.id)
  // Juliana's was counted with the 30 that Marcos gives back.
  expect(drawers()).toEqual([
    [30, 0],
    [-30, 0],
  ])
  // Cancelling the final sale takes the parts along, both their own sales and their rows at the
  // table.
  expect(rows('SELECT DISTINCT status FROM sales')).toEqual([['cancelled']])
  expect(rows('SELECT DISTINCT status FROM table_partial_payments')).toEqual([['cancelled']])
})

test('what guests get back is named, from the drawer that is open then', async () => {
  // This part was confirmed by a provider, so its amount cannot be edited; it can still be
  // cancelled as a whole.
  const card = await pay({ amount: 10, methodId: pix, provider: 'mercado_pago', externalPaymentId: '97531' })
  await pay({ amount: 20, methodId: pix, externalPaymentId: 'P2' })
  await pay({})
  await changeShifts()
  await expect(correct(card.id, { amount: 15 })).rejects.toThrow('foram confirmados fora do caixa')
  expect(await correct(card.id, { mode: 'cancel' })).toMatchObject({
    received: [{ name: 'PIX', amount: 10 }],
    cash: { amount: 0 },
  })
  // What is left is 20 by PIX and 30 in cash. The cash comes out of the drawer that is open now,
  // hence Marcos' -30, although Juliana took it in.
  expect(
    await shop.invoke('delivery:table:delete', { id: 7, reason: 'Foram embora', adminPin: ritaPin }),
  ).toMatchObject({ received: [{ name: 'PIX', amount: 20 }], cash: { amount: 30, inDrawer: true } })
  expect(drawers()).toEqual([
    [30, 0],
    [-30, 0],
  ])
})

test('a card goes back at the terminal before its part is cancelled', async () => {
  // 3000 cents are the 30 that the helper pays, and the reference T1 ties the terminal's record to
  // the part.
  shop.db.exec(`INSERT INTO tef_transactions (request_uuid, payment_type, amount_cents, status, provider_reference, created_at, updated_at)
    VALUES ('a', 'debit', 3000, 'approved', 'T1', '', '')`)
  const { id } = await pay({ provider: 'tef', externalPaymentId: 'T1', methodId: pix })
  // No terminal answers here.
  const refusal = 'porque o TEF precisa ser estornado primeiro'
  await expect(correct(id, { mode: 'cancel' })).rejects.toThrow(refusal)
  const clear = () => shop.invoke('delivery:table:delete', { id: 7, reason: 'Foram embora', adminPin: ritaPin })
  await expect(clear()).rejects.toThrow(refusal)
  // Both refusals came before the first write: the part is still active.
  expect(rows('SELECT status FROM table_partial_payments')).toEqual([['active']])
  // Takes the place of a refund at the terminal. After it the part can go, and received is empty
  // because the card's money is already back.
  shop.db.exec("UPDATE tef_transactions SET status = 'cancelled'")
  expect(await clear()).toMatchObject({ received: [] })
})

test('also where the rest is owed, what was paid ahead stays in its drawer', async () => {
  await pay({})
  await changeShifts()
  // 30 of the 100 were paid ahead, so 70 go on credit and Marcos' drawer gets nothing.
  const { id: saleId } = await charge(0, {
    payments: [{ methodCode: 'credit_store', amount: 70 }],
    ...{ saveCustomer: true, customerName: 'Ana' },
    creditTerms: { adminPin: ritaPin, installments: 1, dueDays: 30, interestPercent: 0 },
  })
  expect(drawers()).toEqual([
    [30, 0],
    [0, 0],
  ])
  expect(cashSessionSummary(2)!.fiadoReceived.total).toBe(0)

  // Cancelled, it lies there until somebody gives it back: once.
  await shop.invoke('sales:cancel', { saleId, reason: 'Foi um engano', pin: ritaPin })
  // The 30 become a debt of the shop to the guest instead of leaving a drawer at once.
  expect(rows("SELECT amount, status FROM accounts WHERE type = 'payable'")).toEqual([[30, 'open']])
  expect(drawers()).toEqual([
    [30, 0],
    [0, 0],
  ])
})

test('another total changes what was paid at the end; what was paid ahead, by card too, stays with the bill', async () => {
  shop.db.exec(`INSERT INTO tef_transactions (request_uuid, payment_type, amount_cents, status, provider_reference, created_at, updated_at)
    VALUES ('a', 'debit', 3000, 'approved', 'T1', '', '')`)
  await pay({ provider: 'tef', externalPaymentId: 'T1' })
  await changeShifts()
  const { id: saleId } = await charge(70)
  // The card of the part is now tied to the final sale.
  expect(rows('SELECT sale_id FROM tef_transactions')).toEqual([[saleId]])
  const goods = rows('SELECT product_id, unit_price FROM sale_items ORDER BY id') as [number, number][]
  // At 20 a piece, one piece costs 20, less than the 30 paid ahead, and is refused. Two cost 40,
  // so the last payment shrinks from 70 to 10 and the part stays as it was.
  const change = (quantity: number) =>
    shop.invoke('sales:update-items', {
      ...{ saleId, pin: ritaPin, reason: 'Erro na comanda' },
      items: [{ productId: goods[0]![0], quantity, unitPrice: 20 }],
    })
  await expect(change(1)).rejects.toThrow('R$\u00a030,00 pagos antes, na mesa')
  await change(2)
  expect(drawers()).toEqual([
    [30, 0],
    [10, 0],
  ])
})

test('drawers that were closed before a part counted where it was received keep their count', async () => {
  await pay({})
  await changeShifts()
  await charge(70)
  // Without this mark the final sale's payments look like those stored before parts were linked.
  // After markOldPartials the whole 100 counts in the drawer of the final sale and nothing in the
  // first.
  shop.db.exec('UPDATE sale_payments SET table_partial_id = NULL')
  markOldPartials(shop.db)
  expect(drawers()).toEqual([
    [0, 0],
    [100, 0],
  ])
})

test('the oldest dishes are paid first', async () => {
  // Of the 75, the Prato takes 60. The remaining 15 pay one and a half Suco at 10, which leaves
  // 2.5 of the four.
  const { summary } = await pay({ amount: 75 })
  expect(summary).toMatchObject({ subtotal: 100, paid: 75, paid_item_count: 1, partial_item_count: 1 })
  expect(summary.items).toMatchObject([
    { name: 'Prato', payment_status: 'paid', remaining_amount: 0, paid_quantity: 1 },
    { name: 'Suco', payment_status: 'partial', paid_amount: 15, paid_quantity: 1.5, remaining_quantity: 2.5 },
  ])
  // With the Prato gone the bill is 40. What counts as paid is capped there, so 75 paid ahead do
  // not make the remainder negative.
  shop.db.exec("DELETE FROM restaurant_table_items WHERE item_name = 'Prato'")
  const less = await shop.invoke('delivery:table:detail', { id: 7 })
  expect(less).toMatchObject({ subtotal: 40, paid: 40, remaining: 0, table: { partial_paid: 40, total: 0 } })
})

test('a payment counts once, wherever it is named', async () => {
  // The second request with the same external id answers with the first part, and the paid sum
  // stays 30, not 60.
  const [first, again] = [await pay({ externalPaymentId: 'A' }), await pay({ externalPaymentId: 'A' })]
  expect(again).toMatchObject({ id: first.id, duplicate: true, summary: { paid: 30 } })
  shop.db.exec(
    "INSERT INTO restaurant_tables (id, code, name, created_at, updated_at) VALUES (8, '8', 'Mesa 8', '', '')",
  )
  serve(shop, 8, { Café: [1, 40] })
  await expect(pay({ tableId: 8, externalPaymentId: 'A' })).rejects.toThrow('já está vinculado a outra comanda')
  await correct(first.id, { mode: 'cancel' })
  // A cancelled part keeps its external id, so the same payment cannot come in again.
  await expect(pay({ externalPaymentId: 'A' })).rejects.toThrow('parcial que foi cancelado')
  // The part is cancelled, so the final sale has to bring the full 100. Its payment id then blocks
  // a part at another table as well.
  const { id } = await charge(0, { payments: [{ methodId: pix, amount: 100, externalPaymentId: 'B' }] })
  expect(id).toBeGreaterThan(0)
  await expect(pay({ tableId: 8, externalPaymentId: 'B' })).rejects.toThrow('já pagou a venda')
})

// The wishes are functions because this list is built before the setup has run, when the shop and
// the method ids are still unset.
test.each<[string, () => Partial<PartialPayment>, string]>([
  ['nothing', () => ({ amount: -5 }), 'Informe o valor parcial.'],
  ['more than is owed', () => ({ amount: 100.03 }), 'não pode ser maior que o restante da mesa (R$\u00a0100,00)'],
  ['a fortune', () => ({ amount: 1e12 }), 'Confira os valores'],
  ['by PIX that nobody confirmed', () => ({ methodId: pix }), 'Confirme o recebimento'],
  ['by a payment under way', () => ({ paymentStatus: 'pending' }), 'ainda não foi confirmado'],
  ['by no method', () => ({ methodId: 999 }), 'Forma de pagamento inválida ou desativada.'],
  [
    'later',
    () => ({
      methodId: shop.db.prepare("SELECT id FROM payment_methods WHERE kind = 'credit'").pluck().get() as number,
    }),
    'só podem ser usados ao fechar',
  ],
  ['at a table that is gone', () => ({ tableId: 99 }), 'Mesa não encontrada.'],
])('paying %s is refused, and nothing is stored', async (_, asked, message) => {
  await expect(pay(asked())).rejects.toThrow(message)
  // A part is stored in two places, as a sale and as a row at the table, so both must be empty.
  expect(rows('SELECT * FROM sales')).toEqual([])
  expect(rows('SELECT * FROM table_partial_payments')).toEqual([])
})

test('a part that was written down wrongly is put right by the owner, drawer included', async () => {
  const { id } = await pay({ amount: 100 })
  await expect(correct(id, { amount: 90, adminPin: julianaPin })).rejects.toThrow(
    'não possui autorização administrativa',
  )
  // The limit for a correction is what is still owed plus the part itself: 0 + 100 here, so 100.50
  // is too much.
  await expect(correct(id, { amount: 100.5 })).rejects.toThrow('saldo disponível (R$\u00a0100,00)')
  expect(await correct(id, { amount: 40, payerName: 'Bia' })).toMatchObject({
    ...{ mode: 'edit', authorizedBy: { name: 'Dona Rita' } },
    summary: { remaining: 60, rows: [{ payer_name: 'Bia', method_kind: 'cash', payment_provider: 'manual' }] },
  })
  expect(drawers()).toEqual([[40, 0]])
  // The mode is accepted in capitals too.
  await correct(id, { mode: 'CANCEL' })
  expect(drawers()).toEqual([[0, 0]])
  await expect(correct(id, { amount: 10 })).rejects.toThrow('Este parcial não está mais ativo')
})

test('guests who leave: with money on the table only the owner wipes the bill, and the next ones start at zero', async () => {
  await pay({ amount: 10 })
  await pay({ amount: 5 })
  // Even a small part blocks giving up the tab, and the part's own sale cannot be cancelled from
  // the sales list either.
  await expect(shop.invoke('delivery:table:cancel', { id: 7 })).rejects.toThrow('Use Limpar conta, com autorização.')
  const part = rows("SELECT id FROM sales WHERE sale_type = 'table_partial'")[0] as [number]
  const cancelled = shop.invoke('sales:cancel', { saleId: part[0], reason: 'Foram embora', pin: ritaPin })
  await expect(cancelled).rejects.toThrow('Mesa 7')
  const wipe = (asked: object) => shop.invoke('delivery:table:delete', { id: 7, reason: 'Fugiram', ...asked })
  await expect(wipe({ adminPin: '0000' })).rejects.toThrow('inválido')
  // The five portions stand on two rows, and 10 + 5 were paid ahead.
  expect(await wipe({ adminPin: ritaPin })).toMatchObject({ openItemCount: 2, cancelledPayments: 15 })
  expect(drawers()).toEqual([[0, 0]])
  expect(await shop.invoke('delivery:table:detail', { id: 7 })).toMatchObject({
    ...{ items: [], rows: [], remaining: 0, table: { status: 'available', content_revision: 1 } },
  })

  serve(shop, 7, { Bife: [1, 30] })
  // No reason is sent, so the note ends with the till's default one.
  expect(await shop.invoke('delivery:table:cancel', { id: 7, operatorName: 'Juliana' })).toMatchObject({
    ...{
      status: 'available',
      notes: expect.stringMatching(/^Comanda cancelada por Juliana em 31\/07\/2026, .* no frente de caixa$/),
    },
  })
})

test('a table that was charged may have new guests before the till asks; one that was not is refused', async () => {
  const settled = () => shop.invoke('delivery:table:settled', { id: 7, operatorName: 'Juliana' })
  // Nothing has been charged yet, so the two open dishes are enough for a refusal.
  await expect(settled()).rejects.toThrow('ainda existem 2 item(ns) aberto(s) e R$\u00a00,00 em pagamentos parciais')
  await charge(100)
  // The next guests' entries must carry a later stamp than the sale, since equal ones would count
  // as part of the charged bill.
  shop.clock.advance(1000)
  await shop.invoke('delivery:table:status', { id: 7, status: 'occupied', customerName: 'Caio' })
  expect(await settled()).toMatchObject({ status: 'occupied', customer_name: 'Caio' })
  // Served after the charge, the Bife is not held against the bill that was settled.
  serve(shop, 7, { Bife: [1, 30] })
  expect(await settled()).toMatchObject({ status: 'occupied' })
  // One hour and a millisecond later the charge lies outside the 15 minutes, so the Bife counts as
  // unpaid. It has also just dropped out of the last hour's additions, while the history still
  // shows the sale with its two dishes.
  shop.clock.advance(3_600_001)
  await expect(settled()).rejects.toThrow('ainda existem 1 item(ns)')
  const { additions, sales } = await shop.invoke('delivery:table:history', { id: 7, hours: 1 })
  expect([additions.map(({ name }) => name), sales[0]!.items.length, sales[0]!.payments[0]!.amount]).toEqual([
    [],
    2,
    100,
  ])
})
