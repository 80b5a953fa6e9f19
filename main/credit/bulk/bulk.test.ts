/*
 * Runs bulk edits and bulk removals of installments through the shop's own requests and reads the
 * outcome back from its database. A fresh shop with two debts is built before each test and closed
 * after it. The tests follow one change through the installment, its ledger account, the reminder
 * and the sale waiting to be sent. A closing table of refusals checks that a rejected request
 * leaves the installments as they were.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { debtBooks, owes } from '../credit-fixtures'
import type { CreditBulkChanges } from './update'

let shop: Shop
let read: ReturnType<typeof reader>

/** On 31 July Ana owes 40 on 30 August and 40 on 29 September (1 and 2), and the same again (3 and 4). */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
  // Two sales to one customer give two debts of 80 each. The second reuses customer 1, so ids 1
  // and 2 belong to the first debt and 3 and 4 to the second.
  await sellOnCredit(shop)
  await sellOnCredit(shop, { saveCustomer: false, customerId: 1 })
})
afterEach(() => shop.close())

/**
 * The PIN can be swapped so that the table below can try a person without the permission.
 */
const change = (installmentIds: number[], changes: CreditBulkChanges, pin = ritaPin) =>
  shop.invoke('credit:bulk-update', { installmentIds, changes, pin })
const remove = (installmentIds: number[]) =>
  shop.invoke('credit:bulk-delete', { installmentIds, reason: 'Perdoada', pin: ritaPin })
/**
 * The join puts the due date and amount of the ledger account beside those of the installment, so
 * a test fails when the two drift apart.
 */
const installments = () =>
  read.all(`SELECT i.id, i.due_date AS due, i.amount, i.status, a.due_date AS ledgerDue, a.amount AS ledger
    FROM credit_installments i JOIN accounts a ON a.id = i.account_id ORDER BY i.id`)
const reminders = () => read.all("SELECT due_at, description FROM reminders WHERE COALESCE(completed_at, '') = ''")

test('many installments move and change in one step, each with its mirror, its reminder and its old delay forgotten', async () => {
  shop.db.exec(`UPDATE credit_installments SET principal_amount = 30, interest_amount = 10,
    late_interest_started_on = due_date, late_interest_units_applied = 3 WHERE id = 1`)
  // Id 1 is given twice and counts once. The amount arrives as text with a decimal comma and is
  // stored as 20.
  expect(await change([1, 3, 1], { shiftDays: -31, note: 'Combinado no balcão', amount: '20,00' })).toMatchObject({
    count: 2,
    installmentIds: [1, 3],
  })
  // 30 August less 31 days is 30 July, one day before the shop's today, so the status turns from
  // open to overdue.
  const moved = { due: '2026-07-30', ledgerDue: '2026-07-30', amount: 20, ledger: 20, status: 'overdue' }
  const kept = { due: '2026-09-29', amount: 40, status: 'open' }
  expect(installments()).toMatchObject([moved, kept, moved, kept])
  // The shares keep their proportion: 30 and 10 of 40 become 15 and 5 of 20. The late interest
  // counted from the old due date starts afresh.
  expect(read.one('SELECT * FROM credit_installments')).toMatchObject({
    principal_amount: 15,
    interest_amount: 5,
    late_interest_started_on: '',
    late_interest_units_applied: 0,
  })
  expect(read.value('SELECT note FROM accounts')).toBe('[EDIÇÃO EM MASSA] Combinado no balcão')
  // Each debt has one reminder, on its earliest due date, for 20 + 40 = 60.
  expect(reminders()).toEqual(
    [1, 2].map(() => ({
      due_at: '2026-07-30T09:00:00.000Z',
      description: expect.stringMatching(/^Fiado • saldo R\$.60,00$/),
    })),
  )
  // An empty note is a change too: it clears the note of the first debt, while the second debt
  // keeps its own.
  await change([1], { reminderEnabled: false, note: '' })
  expect([reminders().length, read.all('SELECT note FROM credit_sales')]).toEqual([
    1,
    [{ note: '' }, { note: 'Combinado no balcão' }],
  ])
})

test('what is taken out of a debt stays in the history, and the last one ends it', async () => {
  // Four installments of 40 make 160. Taking one out of each debt leaves the customer owing 80, of
  // which 40 is in debt 1.
  await remove([1, 3])
  expect(debtBooks(shop, 1)).toEqual(owes(80, 40, 'credit_receivable pending'))
  // Installment 2 was the last open one of debt 1, so that debt ends and the other stays open.
  await remove([2])
  expect(debtBooks(shop, 1)).toEqual(owes(40, 40, 'credit_receivable cancelled'))
  expect(read.all('SELECT status FROM credit_sales')).toEqual([{ status: 'cancelled' }, { status: 'open' }])
  expect(read.value('SELECT note FROM accounts')).toBe('[CANCELADO POR Dona Rita] Perdoada')
})

test('a sale is sent once more when less is owed for it, and stays as it was sent when nothing else changed', async () => {
  // A sale without a sending time is waiting to be sent.
  const waiting = () => read.all('SELECT id FROM sales WHERE synced_at IS NULL')
  const [first, second] = read.all('SELECT sale_id AS id FROM credit_sales ORDER BY id')
  const sent = () => shop.db.exec("UPDATE sales SET synced_at = '2026-07-31T12:00:00.000Z'")
  sent()
  // A note and a later date leave the amount owed as it was, so neither sale is queued again.
  await change([1, 3], { note: 'Combinado', shiftDays: 1 })
  expect(waiting()).toEqual([])
  await remove([1])
  expect(waiting()).toEqual([first])
  sent()
  // Installment 4 is of the second debt, and its fall from 40 to 30 queues that sale alone.
  await change([4], { amount: 30 })
  expect(waiting()).toEqual([second])
})

/**
 * Spoils installment 2 only. The requests choose 1 with it, which shows that one unfit row holds
 * back the fit one.
 */
const part = 'UPDATE credit_installments SET paid_amount = 1 WHERE id = 2'
const slip = "UPDATE credit_installments SET booklet_payment_id = 'B1' WHERE id = 2"
// Each row holds a name, SQL that prepares the shop, the request and a part of the expected
// message.
test.each<[string, string, () => Promise<unknown>, string]>([
  ['nothing chosen', '', () => change([], { note: 'a' }), 'Selecione ao menos uma parcela para editar.'],
  [
    'ten thousand',
    '',
    () =>
      change(
        Array.from({ length: 10_000 }, (_, id) => id + 1),
        { note: 'a' },
      ),
    'no máximo 1.000',
  ],
  ['one that is gone', '', () => remove([1, 9]), 'Uma ou mais parcelas não foram encontradas.'],
  ['no change', '', () => change([1], { dueDate: '' }), 'Informe vencimento, valor, observação ou lembrete'],
  [
    'a day that no calendar has',
    '',
    () => change([1], { dueDate: '2026-02-30' }),
    'Informe uma data de vencimento válida.',
  ],
  ['eleven years', '', () => change([1], { shiftDays: 3651 }), 'O deslocamento do vencimento é inválido.'],
  ['letters for days', '', () => change([1], { shiftDays: 'dez' }), 'O deslocamento do vencimento é inválido.'],
  ['no amount', '', () => change([1], { amount: '-5' }), 'O novo valor da parcela deve ser maior que zero.'],
  ['another amount of one that is paid in part', part, () => change([1, 2], { amount: 5 }), 'recebimento parcial'],
  [
    'one that is paid in part',
    part,
    () => remove([1, 2]),
    'Parcelas que já possuem recebimento não podem ser excluídas.',
  ],
  ['one whose slip can be paid', slip, () => remove([1, 2]), 'Esta parcela tem uma cobrança no provedor.'],
  [
    'one that was let go',
    "UPDATE credit_sales SET status = 'cancelled'",
    () => change([1], { note: 'a' }),
    'Somente parcelas em aberto',
  ],
  [
    'another’s PIN',
    '',
    () => change([1], { note: 'a' }, julianaPin),
    'não possui a permissão “Consultar financeiro, fiados e carnês”',
  ],
])('%s: all of them stay', async (_, prepare, request, refusal) => {
  shop.db.exec(prepare)
  // Taken after the preparation, so that the comparison shows what the refused request did and not
  // what the SQL did.
  const before = installments()
  await expect(request()).rejects.toThrow(refusal)
  expect(installments()).toEqual(before)
})
