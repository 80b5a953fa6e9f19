/*
 * Tests old debts that enter the shop by a customer sheet or by hand, and the agreements that
 * spread them anew. Each test starts with a fresh shop and goes through the same channels as the
 * screens, then reads the tables to see the result. Direct SQL is used to add a customer or to set
 * up a state. Much of it is about repeats: a sheet that says nothing new must leave payments and
 * agreements made here alone.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { reader } from '../../sales-history/cancel/cancel-fixtures'
import type { CreditAgreementRequest } from './agreement'
import type { ManualDebtRequest } from './manual'

let shop: Shop
let read: ReturnType<typeof reader>
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
})
afterEach(() => shop.close())

/**
 * The path is queued first as the answer to the file dialog, which the import then asks for.
 */
async function importSheet(...lines: string[]) {
  const path = join(shop.desktop.root, 'clientes.csv')
  writeFileSync(path, lines.join('\n'))
  shop.desktop.answers.push([path])
  return shop.invoke('customers:import')
}
/**
 * Works on debt 1, the first one made in a fresh shop; a test passes just what differs from these
 * defaults.
 */
const agree = (agreement: Partial<CreditAgreementRequest> = {}) =>
  shop.invoke('credit:agreement:update', { creditSaleId: 1, pin: ritaPin, nextDueDate: '2026-09-10', ...agreement })
/**
 * Without an amount the whole installment is paid.
 */
const receive = (installmentId: number, more: object = {}) =>
  shop.invoke('credit:receive', { installmentId, pin: ritaPin, paymentMethod: 'Dinheiro', ...more })
/**
 * The label comes from the receivable and the rest from the installment, so the expectations cover
 * both tables at once. Equal installment numbers are put in order by id.
 */
const schedule = () =>
  read.all(`SELECT a.installment AS label, i.due_date AS due, i.amount, i.status FROM credit_installments i
    JOIN accounts a ON a.id = i.account_id ORDER BY i.installment_number, i.id`)
/**
 * Reads the balance kept on the customer, not a sum over installments, and relies on there being a
 * single customer.
 */
const owed = () => read.value('SELECT credit_balance FROM customers')

test('debts arrive with the sheet, some is paid, the same sheet comes again: nothing changes. An agreement spreads the rest', async () => {
  // Two of five are paid already, so 100 is spread over the remaining three and the odd cent goes
  // to the first: 33.34, 33.33 and 33.33, labelled from 3/5.
  const sheet = ['Nome;Dívida;Vencimento;Parcelas;Parcelas pagas;Acordo', 'Ana;100;2026-07-10;5;2;Todo dia 10']
  expect(await importSheet(...sheet)).toMatchObject({ debtCreated: 1, debtTotal: 100 })
  expect(schedule()).toEqual([
    { label: '3/5', due: '2026-07-10', amount: 33.34, status: 'overdue' },
    { label: '4/5', due: '2026-08-10', amount: 33.33, status: 'open' },
    { label: '5/5', due: '2026-09-10', amount: 33.33, status: 'open' },
  ])
  expect(read.one('SELECT description, category, person FROM accounts')).toEqual({
    description: 'Dívida importada • parcela 3/5',
    category: 'Fiado importado',
    person: 'Ana',
  })
  // The sale behind the debt has a total of 0, so the import adds no revenue.
  expect(read.one('SELECT total, status, payment_status FROM sales')).toEqual({
    total: 0,
    status: 'imported_debt',
    payment_status: 'pending',
  })
  // The dot after R\$ matches whichever kind of space the currency format puts there.
  expect(read.one('SELECT title, description FROM reminders')).toEqual({
    title: 'Cobrar dívida • Ana',
    description: expect.stringMatching(/^Dívida importada • saldo R\$.100,00 • Todo dia 10$/),
  })

  await receive(1)
  // Pays 10 of 33.33 and moves the remaining 23.33 to a date of its own. Together with the
  // untouched 33.33 that leaves 56.66.
  await receive(2, { amount: 10, rescheduleInstallments: 1, firstDueDate: '2026-08-20' })
  const before = [schedule(), owed()]
  expect(before[1]).toBe(56.66)
  expect(await importSheet(...sheet)).toMatchObject({ debtCreated: 0, debtUpdated: 0, unchanged: 1 })
  expect([schedule(), owed()]).toEqual(before)

  // Seven less four leaves three installments, and 56.66 is split into 18.89, 18.89 and 18.88.
  await agree({ totalInstallments: 7, paidInstallments: 4, note: 'Três vezes' })
  // The first two rows are the paid ones, which the agreement leaves in place.
  expect(schedule().slice(2)).toEqual([
    { label: '5/7', due: '2026-09-10', amount: 18.89, status: 'open' },
    { label: '6/7', due: '2026-10-10', amount: 18.89, status: 'open' },
    { label: '7/7', due: '2026-11-10', amount: 18.88, status: 'open' },
  ])
  // The schedule here no longer looks like the sheet, yet the sheet repeats what it said before,
  // so the agreement stands.
  expect(await importSheet(...sheet)).toMatchObject({ debtUpdated: 0 })
  expect(owed()).toBe(56.66)

  // The other program says something new.
  expect(await importSheet('Nome;Dívida', 'Ana;20')).toMatchObject({ debtUpdated: 1 })
  // The new figure replaces the open balance; it is not added to the 56.66.
  expect(owed()).toBe(20)
  expect(await importSheet('Nome;Dívida', 'Ana;0')).toMatchObject({ debtClosed: 1 })
  // Closing the debt removes the open installments and leaves the two that were paid.
  expect([owed(), schedule().map(({ status }) => status)]).toEqual([0, ['paid', 'paid']])
  expect(await importSheet('Nome;Dívida', 'Ana;0')).toMatchObject({ debtClosed: 0, debtUpdated: 0 })
})

test('a new agreement holds when the same sheet comes again, until the sheet says something new', async () => {
  const sheet = (due: string) => ['Nome;Dívida;Vencimento;Parcelas;Acordo', `Ana;100;${due};3;Na feira`]
  await importSheet(...sheet('2026-07-10'))
  // Four installments here against three in the sheet, so a sheet wrongly applied again would show
  // in the schedule and in the note.
  await agree({ totalInstallments: 4, note: 'Quatro vezes' })
  const agreed = () => [schedule(), read.value('SELECT agreement_note FROM credit_sales')]
  const before = agreed()
  expect(await importSheet(...sheet('2026-07-10'))).toMatchObject({ debtUpdated: 0, unchanged: 1 })
  expect(agreed()).toEqual(before)
  // A changed due date alone counts as news, and the sheet's three monthly installments come back.
  expect(await importSheet(...sheet('2026-07-20'))).toMatchObject({ debtUpdated: 1 })
  expect(schedule()).toMatchObject([{ due: '2026-07-20' }, { due: '2026-08-20' }, { due: '2026-09-20' }])
})

test('a sheet that counts fewer installments than were paid here brings its new balance once', async () => {
  await importSheet('Nome;Dívida;Parcelas', 'Ana;100;1')
  await receive(1)
  expect(await importSheet('Nome;Dívida;Parcelas', 'Ana;50;1')).toMatchObject({ debtUpdated: 1 })
  expect(await importSheet('Nome;Dívida;Parcelas', 'Ana;50;1')).toMatchObject({ debtUpdated: 0 })
  // The sheet speaks of one installment, but one is paid here already. The total grows to two, so
  // that the new balance of 50 gets a place after it.
  expect(schedule()).toMatchObject([{ label: '1/2' }, { label: '2/2', amount: 50 }])

  // Closed by the other program, opened again here: that program says nothing new.
  await receive(2)
  await importSheet('Nome;Dívida', 'Ana;0')
  await shop.invoke('credit:set-status', { creditSaleId: 1, status: 'open', reason: 'Era da Bia', pin: ritaPin })
  expect(await importSheet('Nome;Dívida', 'Ana;0')).toMatchObject({ debtUpdated: 0 })
  // Opening the debt again takes back both payments, 100 and 50. The repeated zero in the sheet
  // does not close it once more.
  expect(owed()).toBe(150)
})

test('a debt that is paid in part cannot be spread anew, and who it is stands in the message', async () => {
  await importSheet('Nome;Dívida', 'Ana;100')
  // As the receipt of a customer's whole debt leaves it.
  shop.db.exec('UPDATE credit_installments SET paid_amount = 30')
  await expect(importSheet('Nome;Dívida', 'Ana;50')).rejects.toThrow('Ana já pagou uma parte de uma parcela')
  // Clears the partial payment first, so that the provider charge is the one reason left for
  // refusing.
  shop.db.exec("UPDATE credit_installments SET paid_amount = 0, booklet_payment_id = 'B1'")
  await expect(agree()).rejects.toThrow('Ana: Esta parcela tem uma cobrança no provedor.')
  // Neither refused attempt changed what Ana owes.
  expect(owed()).toBe(100)
})

test('a payment that was taken back is no obstacle, and stays in the history', async () => {
  await importSheet('Nome;Dívida', 'Ana;100')
  await receive(1)
  await shop.invoke('credit:set-status', { creditSaleId: 1, status: 'open', reason: 'Era da Bia', pin: ritaPin })
  await agree({ totalInstallments: 2 })
  // Filters out the cancelled installment and expects the full 100 again, as two halves.
  expect(schedule().filter(({ status }) => status !== 'cancelled')).toMatchObject([{ amount: 50 }, { amount: 50 }])
  // Two rows for one payment: the original stays, and taking it back added another.
  expect([owed(), read.value('SELECT COUNT(*) FROM credit_payments')]).toEqual([100, 2])

  // Deleted here, it comes again with the next sheet, on a sale of its own.
  await shop.invoke('credit:set-status', { creditSaleId: 1, status: 'delete', reason: 'Era da Bia', pin: ritaPin })
  expect(await importSheet('Nome;Dívida', 'Ana;100')).toMatchObject({ debtCreated: 1 })
  expect(owed()).toBe(100)
})

/**
 * Enters a debt of 100 in three parts for customer 1, who must exist already. The amount is
 * written with a decimal comma, as a user types it.
 */
const enter = (debt: Partial<ManualDebtRequest> = {}) =>
  shop.invoke('credit:manual-create', {
    customerId: 1,
    amount: '100,00',
    installments: 3,
    firstDueDate: '2026-01-31',
    pin: ritaPin,
    ...debt,
  })
const addAna = () =>
  shop.db.exec("INSERT INTO customers (name, phone, created_at, updated_at) VALUES ('Ana', '1133334444', '', '')")

test('an old note becomes a debt without a sale’s revenue', async () => {
  addAna()
  const debt = await enter()
  expect(debt).toMatchObject({ amount: 100, installments: 3, firstInstallmentId: 1, whatsappAvailable: true })
  expect(debt.saleNumber).toMatch(/^DIV-MAN-[0-9A-F]{14}$/)
  // Each date is counted from the first one. February has no 31st, so the second date runs over to
  // 3 March, while the third is 31 March again and not a month after the second.
  expect(schedule()).toEqual([
    { label: '1/3', due: '2026-01-31', amount: 33.34, status: 'overdue' },
    { label: '2/3', due: '2026-03-03', amount: 33.33, status: 'overdue' },
    { label: '3/3', due: '2026-03-31', amount: 33.33, status: 'overdue' },
  ])
  await receive(1)
  // The receipt sale made by the payment is left out of the sum; what remains is the debt's own
  // sale, with a total of 0.
  expect([owed(), read.value("SELECT SUM(total) FROM sales WHERE sale_type <> 'credit_receipt'")]).toEqual([66.66, 0])

  // Twenty years, and more dates than any sale has.
  await enter({ installments: 240, amount: 2400, firstDueDate: '2026-08-15' })
  // The 240th date lies 239 months after the first, and 2400 over 240 gives 10 each. The other
  // debt ends at number 3, so this row sorts last.
  expect(schedule().at(-1)).toMatchObject({ label: '240/240', due: '2046-07-15', amount: 10 })
})

// Each case names one wrong value, put over otherwise valid defaults, and the message it must
// meet. An amount with three decimals is refused, not rounded.
test.each<[string, Partial<ManualDebtRequest>, string]>([
  ['nobody', { customerId: 9 }, 'Selecione um cliente ativo'],
  ['nothing', { amount: '' }, 'Informe um valor de fiado maior que zero.'],
  ['letters', { amount: 'cem' }, 'Informe um valor de fiado maior que zero.'],
  ['three decimals', { amount: '10,005' }, 'no máximo duas casas decimais'],
  ['no date', { firstDueDate: '' }, 'Informe uma data válida para o primeiro vencimento.'],
  ['the 30th of February', { firstDueDate: '2026-02-30' }, 'Informe uma data válida para o primeiro vencimento.'],
])('%s is no debt', async (_, debt, refusal) => {
  addAna()
  await expect(enter(debt)).rejects.toThrow(refusal)
  // A refused entry leaves no sale behind.
  expect(read.value('SELECT COUNT(*) FROM sales')).toBe(0)
})

test('the debt of a sale has no agreement of this kind', async () => {
  addAna()
  await enter()
  // Getting as far as the date message shows that a manual debt passes the check on its source,
  // which comes earlier.
  await expect(agree({ nextDueDate: '2026-13-01' })).rejects.toThrow('Informe uma data de vencimento válida.')
  // The same debt with another source is now refused for its kind, although the date is valid.
  shop.db.exec("UPDATE credit_sales SET source = 'sale'")
  await expect(agree()).rejects.toThrow('O acordo manual está disponível para dívidas importadas')
})
