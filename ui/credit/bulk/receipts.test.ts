/*
 * Checks what a bulk receipt sends, refuses and reports, all on the same three installments.
 */
import { expect, test } from 'vitest'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { paymentsOf, receivedMessage, refusalOf } from './receipts'

const row = (installment_id: number, credit_sale_id: number, amount: number, paid_amount = 0) =>
  ({
    installment_id,
    credit_sale_id,
    amount,
    paid_amount,
    status: 'open',
    customer_name: `Cliente ${credit_sale_id}`,
    installment_number: installment_id,
    installments: 3,
  }) as CreditSummaryRow
/**
 * Balances of 60, 100 and 50. The first two belong to debt 7, the third to debt 8.
 */
const rows = [row(1, 7, 100, 40), row(2, 7, 100), row(3, 8, 50)]

test('each installment is received as it was shown; where a rest moves on, the next one owes more by then', () => {
  // 20.5 of 60 leaves a rest on debt 7, so the second installment of that debt goes out without an
  // expected balance. Debt 8 is untouched by this and keeps its 50.
  const payments = paymentsOf(rows, { 1: 20.5 }, '2026-01-31', undefined)
  expect(payments.map(({ amount, expectedBalance }) => [amount, expectedBalance])).toEqual([
    [20.5, 60],
    [100, undefined],
    [50, 50],
  ])
  // Without dueDays the rest moves 30 days on: 28 days from 31 January lead to 28 February, two
  // more to 2 March.
  expect(payments[0]).toMatchObject({ rescheduleInstallments: 1, firstDueDate: '2026-03-02', interestPercent: 0 })
})

test.each([
  [60, ''],
  [60.01, 'não pode ultrapassar'],
  [0, 'Informe o valor que será recebido de Cliente 7.'],
  [null, 'Informe o valor que será recebido de Cliente 7.'],
])('%s for 60 that are owed', (amount, refusal) => expect(refusalOf(rows[0]!, amount)).toContain(refusal))

test('what was refused is told with whose it was', () =>
  expect(
    receivedMessage(
      {
        count: 2,
        errors: [{ installmentId: 3, error: 'Parcela inválida ou já paga.' }],
        receipts: [
          { installmentId: 1, printError: '' },
          { installmentId: 2, printError: 'Sem papel.' },
        ],
      },
      rows,
    ),
  ).toBe(
    '2 recebimento(s) registrado(s) na data informada. Cliente 8, parcela 3/3: Parcela inválida ou já paga. A impressão falhou: Sem papel.',
  ))
