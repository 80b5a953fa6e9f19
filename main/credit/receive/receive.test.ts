/*
 * Takes payments for store credit through the shop's own channels and checks that everything which
 * records the money agrees: installments, ledger accounts, customer balance, sales and drawer.
 * Each test gets a new shop with the same small debt, so the expected figures can be worked out
 * from its two installments of 40 and the 20 paid at the start. Partial payments, overpayment,
 * refusals, permissions and bulk receipts are each tried against that debt.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { cancel, reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { debtBooks, owes } from '../credit-fixtures'
import { creditPaymentDetails, creditPaymentReceiptState } from './details'
import type { CreditReceiveRequest } from './request'

let shop: Shop
let read: ReturnType<typeof reader>
let saleId: number

/** On 31 July Ana took goods for 100, paid 20 in cash and owes 80 in two installments, due on 30 August and 29 September. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
  ;({ id: saleId } = await sellOnCredit(shop))
})
afterEach(() => shop.close())

/**
 * Without an amount the whole open balance of installment 1 is paid, which is 40; a test names
 * only what differs.
 */
const receive = (request: Partial<CreditReceiveRequest> = {}) =>
  shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro', ...request })

const books = () => debtBooks(shop, saleId)

test('a debt is paid in parts, and its sale cancelled: drawer, debt, customer and ledger say the same', async () => {
  // The arguments are what is still owed, what the drawer holds, and the sale's status with its
  // payment status.
  expect(books()).toEqual(owes(80, 20, 'credit_receivable pending'))

  const part = await receive({ amount: 30, interestPercent: 0 })
  // Installment 1 ends at the 30 that came in. The missing 10 moves to installment 2, which then
  // asks for 50, and the drawer holds 20 + 30.
  expect(part).toMatchObject({ partial: true, amount: 30, carriedBalance: 10, balanceAfter: 50 })
  expect(books()).toEqual(owes(50, 50, 'credit_receivable pending'))

  const rest = await receive({ installmentId: 2 })
  expect(rest).toMatchObject({ partial: false, amount: 50, balanceAfter: 0, state: { status: 'paid' } })
  expect(books()).toEqual(owes(0, 100, 'credit_receivable approved'))

  // A receipt that is printed again says what it said on its day.
  const receipt = (id: number) => creditPaymentReceiptState(creditPaymentDetails(id)!)
  // The first receipt reads the balance stored with its payment, 50, so it does not claim to have
  // settled the debt although nothing is owed by now.
  expect(receipt(part.paymentId)).toMatchObject({ balanceAfter: 50, currentBalance: 0, settledByThisPayment: false })
  expect(receipt(rest.paymentId)).toMatchObject({ balanceAfter: 0, hasLaterPayment: false, settledByThisPayment: true })

  await cancel(shop, saleId)
  // The money is still in the drawer, and stands among the bills to pay.
  expect(books()).toEqual(owes(0, 100, 'cancelled cancelled'))
  expect(read.all("SELECT amount, status FROM accounts WHERE type = 'payable'")).toEqual([
    { amount: 100, status: 'open' },
  ])
  expect(read.value('SELECT stock FROM products')).toBe(10)
})

test('what the customer owes beside store credit stays in the balance', async () => {
  const customer_id = read.value('SELECT id FROM customers')
  const entry = { type: 'receivable', description: 'Conserto', amount: 45, due_date: '2026-12-10', customer_id }
  await shop.invoke('finance:save', entry as never)
  await receive({ amount: 30, interestPercent: 0 })
  // 80 - 30 leaves 50 of store credit, and the repair adds 45. A balance summed from the credit
  // installments alone would lose the repair.
  expect(read.value('SELECT credit_balance FROM customers')).toBe(95)
})

test('what is left of a part moves on to new dates with its interest, and old delay is forgotten', async () => {
  // Installment 1 becomes 80 of principal and 20 of interest, 12 of it for delay. Installment 2
  // gets an earlier date and marks of delay, which the new date has to clear.
  shop.db.exec(`UPDATE credit_installments SET amount = 100, principal_amount = 80, interest_amount = 20,
      late_interest_amount = 12 WHERE id = 1;
    UPDATE credit_installments SET due_date = '2026-08-15', late_interest_started_on = due_date,
      late_interest_units_applied = 3 WHERE id = 2`)
  // 60 is left and is split into three parts of 20. Two percent a month on 60 is 1.20, over three
  // months 3.60, so each part carries 1.20 of interest.
  const { receiptNumber } = await receive({
    amount: 40,
    rescheduleInstallments: 3,
    interestPercent: 2,
    interestMode: 'monthly',
    firstDueDate: '2026-08-31',
  })
  // The 40 paid is two fifths of 100, so installment 1 keeps 32 of principal and 8 of interest.
  // Installment 2 takes the first part on top of its own 40, and two new ones follow. September
  // has no 31st, so the second date rolls over to 1 October; the third is still counted from the
  // first and falls on 31 October. Ledger amounts and labels must follow, with four installments
  // in every label.
  expect(
    read.all(`SELECT i.installment_number AS n, i.due_date AS due, i.principal_amount AS principal,
      i.interest_amount AS interest, i.amount, i.status, a.amount AS mirrored, a.installment AS label
      FROM credit_installments i JOIN accounts a ON a.id = i.account_id ORDER BY n`),
  ).toEqual([
    { n: 1, due: '2026-08-30', principal: 32, interest: 8, amount: 40, status: 'paid', mirrored: 40, label: '1/4' },
    {
      n: 2,
      due: '2026-08-31',
      principal: 60,
      interest: 1.2,
      amount: 61.2,
      status: 'open',
      mirrored: 61.2,
      label: '2/4',
    },
    {
      n: 3,
      due: '2026-10-01',
      principal: 20,
      interest: 1.2,
      amount: 21.2,
      status: 'open',
      mirrored: 21.2,
      label: '3/4',
    },
    {
      n: 4,
      due: '2026-10-31',
      principal: 20,
      interest: 1.2,
      amount: 21.2,
      status: 'open',
      mirrored: 21.2,
      label: '4/4',
    },
  ])
  // Interest for delay cannot exceed the interest left in the installment, so 12 becomes 8.
  // Installment 2 starts afresh with its new date.
  expect(
    read.all(`SELECT late_interest_amount AS late, late_interest_started_on AS since, late_interest_units_applied AS units
      FROM credit_installments WHERE id < 3`),
  ).toEqual([
    { late: 8, since: '', units: 0 },
    { late: 0, since: '', units: 0 },
  ])
  expect(read.value('SELECT note FROM accounts WHERE id = 1')).toBe(`[${receiptNumber}] 2026-07-31 • Dinheiro`)
  // What moved on is 60 + 3.60. The total also holds the 40 that installment 2 owed before: 61.20
  // + 21.20 + 21.20 = 103.60.
  expect(read.one('SELECT carry_total, balance_after, balance_total_after FROM credit_payments')).toEqual({
    carry_total: 63.6,
    balance_after: 63.6,
    balance_total_after: 103.6,
  })
})

// The last two columns are the total of the receipt's sale and the drawer after it. Paying 50 for
// 40 in cash leaves 20 + 40 when change is given, and 20 + 50 when the rest is kept as credit. By
// Pix the sale is 50 too, but the drawer stays at 20.
test.each([
  ['Dinheiro', 'change', { changeAmount: 10, storeCreditGenerated: 0 }, 40, 60],
  ['Dinheiro', 'store_credit', { changeAmount: 0, storeCreditGenerated: 10 }, 50, 70],
  // Nobody gets change on a transfer.
  ['Pix', 'change', { changeAmount: 0, storeCreditGenerated: 10 }, 50, 20],
] as const)('more than is owed, by %s with "%s"', async (paymentMethod, excessDisposition, answer, posted, drawer) => {
  const received = await receive({ amount: 50, paymentMethod, excessDisposition })
  expect(received).toMatchObject({ amount: 40, tenderedAmount: 50, partial: false, ...answer })
  expect(read.value(`SELECT total FROM sales WHERE id = ${received.postedSaleId}`)).toBe(posted)
  expect(read.value('SELECT store_credit_balance FROM customers')).toBe(answer.storeCreditGenerated)
  expect(books()).toEqual(owes(40, drawer, 'credit_receivable pending'))
})

const amount = 'Informe um valor recebido maior que zero.'
// "1e2" is refused because only digits, dots and commas count as a written amount. "1.234" and
// 10.005 differ from their rounded values by more than the tolerance. The shop's day is 31 July,
// so 1 August lies in the future, and a new due date on the day of payment is too early. The first
// PIN belongs to somebody without the permission, the second to nobody.
test.each<[object, string]>([
  [{ amount: 'dez' }, amount],
  [{ amount: '1e2' }, amount],
  [{ amount: -5 }, amount],
  [{ amount: '-5,00' }, amount],
  [{ amount: 0 }, amount],
  [{ amount: '1.234' }, 'Informe o valor com no máximo duas casas decimais.'],
  [{ amount: 10.005 }, 'Informe o valor com no máximo duas casas decimais.'],
  [{ paymentDate: '2026-02-30' }, 'Informe uma data de pagamento válida, até hoje.'],
  [{ paymentDate: 'ontem' }, 'Informe uma data de pagamento válida, até hoje.'],
  [{ paymentDate: '2026-08-01' }, 'A data do pagamento não pode ser futura.'],
  [{ amount: 10, firstDueDate: '2026-07-31' }, 'O primeiro novo vencimento deve ser depois da data do pagamento.'],
  [{ amount: 10, firstDueDate: '2026-09-31' }, 'Informe uma data válida para o primeiro novo vencimento.'],
  [{ expectedBalance: 39.99 }, 'A dívida mudou. Atualize a conferência antes de receber.'],
  [{ installmentId: 99 }, 'Parcela inválida ou já paga.'],
  [{ installmentId: '1; DROP TABLE sales' }, 'Parcela inválida ou já paga.'],
  [{ pin: julianaPin }, 'Este PIN não possui a permissão “Consultar financeiro, fiados e carnês”.'],
  [{ pin: '0000' }, 'PIN inválido.'],
])('%o is refused, and nothing is booked', async (request, refusal) => {
  // Taken before the request, so that a payment row left behind by a refusal would show even if
  // the balances agreed.
  const before = [books(), read.value('SELECT COUNT(*) FROM credit_payments')]
  await expect(receive(request)).rejects.toThrow(refusal)
  expect([books(), read.value('SELECT COUNT(*) FROM credit_payments')]).toEqual(before)
})

test('an amount as people write it is understood, and two cents make no three installments', async () => {
  const received = await receive({ amount: '39,98', rescheduleInstallments: 3 })
  // The comma is read as a decimal sign. Of 40, two cents are left, enough for two installments of
  // one cent; a third would ask for nothing.
  expect(received).toMatchObject({ amount: 39.98, carriedBalance: 0.02, rescheduledInstallments: 2 })
})

test('an installment is paid once, and who may not receive money is told before anything is read', async () => {
  await receive()
  await expect(receive()).rejects.toThrow('Parcela inválida ou já paga.')
  // Rita's PIN is right in the requests below, yet they fail: the employee who is logged in needs
  // the permission as well.
  shop.login(julianaPin)
  const refusal = 'Seu funcionário não tem permissão para alterar estas dívidas.'
  await expect(receive({ installmentId: 2 })).rejects.toThrow(refusal)
  await expect(shop.invoke('credit:pay', { installmentId: 2, pin: ritaPin })).rejects.toThrow(refusal)
  await expect(shop.invoke('credit:bulk-pay', { ids: [2], pin: ritaPin })).rejects.toThrow(refusal)
  expect(read.value('SELECT COUNT(*) FROM credit_payments')).toBe(1)
})

test('of several installments one that is paid already holds up no other', async () => {
  await shop.invoke('credit:pay', { installmentId: 1, pin: ritaPin })
  const bulk = (request: object) =>
    shop.invoke('credit:bulk-receive', { pin: ritaPin, paymentMethod: 'Dinheiro', ...request })
  // The second entry for installment 2 is dropped, so 15 comes in and 25 is left. No installment
  // stands behind it, so a new one, number 3, takes the rest.
  expect(
    await bulk({ payments: [{ installmentId: 1 }, { installmentId: 2, amount: 15 }, { installmentId: 2 }] }),
  ).toMatchObject({
    count: 1,
    receipts: [{ installmentId: 2, amount: 15, partial: true, balanceAfter: 25 }],
    errors: [{ installmentId: 1, error: 'Parcela inválida ou já paga.' }],
  })
  // Both are paid by now, so no receipt comes about and the first refusal is thrown instead of
  // returned.
  await expect(bulk({ installmentIds: [1, 2] })).rejects.toThrow('Parcela inválida ou já paga.')
  // Installment 3 asks for 25, while this request still expects the 40 of an older list.
  const asShownBefore = { payments: [{ installmentId: 3, amount: 40, expectedBalance: 40 }] }
  await expect(bulk(asShownBefore)).rejects.toThrow('A dívida mudou.')
  await expect(bulk({ installmentIds: ['x', -1] })).rejects.toThrow('Selecione ao menos uma parcela para receber.')
  const thousands = Array.from({ length: 10_000 }, (_, index) => index + 1)
  await expect(bulk({ installmentIds: thousands })).rejects.toThrow('Selecione no máximo 1.000 parcelas por vez.')
})

test('a debt from before this program carries its rest without interest, and its agreement moves on', async () => {
  shop.db.exec(`UPDATE credit_sales SET source = 'imported';
    UPDATE credit_installments SET due_date = '2026-08-30' WHERE id = 2`)
  // Five percent on the remaining 10 would add 0.50; the agreement below shows 40 + 10 and nothing
  // more.
  await receive({ amount: 30, interestPercent: 5 })
  expect(
    read.one(
      'SELECT agreement_next_due_date, agreement_installment_amount, agreement_paid_installments FROM credit_sales',
    ),
  ).toEqual({
    agreement_next_due_date: '2026-08-30',
    agreement_installment_amount: 50,
    agreement_paid_installments: 1,
  })
})

test('money that is confirmed after the till was closed is in nobody’s drawer', async () => {
  shop.db.exec("UPDATE cash_sessions SET status = 'closed'")
  const { postedSaleId } = await receive({ paymentMethod: 'Pix' })
  // The receipt is booked as a sale all the same, only without a cash session.
  expect(read.value(`SELECT cash_session_id FROM sales WHERE id = ${postedSaleId}`)).toBe(null)
})

test('who pays a part owes nothing sooner than was agreed', async () => {
  await receive({ amount: 30, firstDueDate: '2026-08-10', rescheduleInstallments: 2, interestPercent: 0 })
  // The remaining 10 is split into 5 and 5, for 10 August and 10 September. Installment 2 takes
  // the first half but keeps its later date of 29 September; the second half finds no installment
  // to join and becomes a new one on its own date.
  expect(read.all("SELECT due_date AS due, amount FROM credit_installments WHERE status = 'open' ORDER BY id")).toEqual(
    [
      { due: '2026-09-29', amount: 45 },
      { due: '2026-09-10', amount: 5 },
    ],
  )
})
