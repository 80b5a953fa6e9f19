/*
 * Pins down the words shown for debts and receipts: status and colour, name, facts and the two
 * lines of a receipt. Two small builders supply only the fields that a case needs, so each case
 * shows what its result depends on.
 */
import { expect, test } from 'vitest'
import type { CustomerDebt, CustomerReceipt } from '../../../../main/customers/detail/types'
import { debtFacts, debtName, debtStatus, receiptLines } from './texts'

/**
 * The given fields come last, so a case can replace the empty list of installments.
 */
const debt = (fields: object) => ({ installments_detail: [], ...fields }) as unknown as CustomerDebt
const receipt = (fields: object) => ({ payment_date: '2026-03-04', ...fields }) as CustomerReceipt

// The first case has a booklet and yet reads as settled: a remainder of 0.004 wins over
// booklet_enabled. The second shows the booklet naming a debt that is still open.
test.each([
  [{ balance: 0.004, booklet_enabled: 1 }, 'Quitada', 'success'],
  [{ balance: 5, booklet_enabled: 1 }, 'Carnê parcelado', 'warning'],
  [{ balance: 5, source: 'imported' }, 'Fiado importado', 'info'],
  [{ balance: 5, source: 'sale' }, 'Fiado / convênio', 'warning'],
])('the status of a debt: %o', (fields, text, type) => {
  expect(debtStatus(debt(fields))).toEqual({ text, type })
})

test('the plan counts what was paid, whoever keeps the count', () => {
  expect(debtName(debt({ id: 4, sale_number: '' }))).toBe('Compra / venda #4')
  // Turning the pairs into an object lets a case compare just the facts it names.
  const facts = (fields: object) => Object.fromEntries(debtFacts(debt(fields)))
  // One of three is paid, hence 1/3. The agreed amount is the 35 of the open ones, neither the 30
  // already paid nor the average of 33.33.
  const installments_detail = [
    { status: 'paid', amount: 30 },
    { status: 'open', amount: 35 },
    { status: 'open', amount: 35 },
  ]
  expect(facts({ installments: 3, installments_detail })).toMatchObject({
    'Parcela combinada': '35,00',
    Plano: '1/3',
  })
  // The agreement's own count and amount win over the 6 in installments, giving 4/10 at 50,00.
  const agreed = { agreement_paid_installments: 4, agreement_total_installments: 10, agreement_installment_amount: 50 }
  expect(facts({ ...agreed, installments: 6 })).toMatchObject({ 'Parcela combinada': '50,00', Plano: '4/10' })
})

test('a receipt says what was left after it, as far as it knows', () => {
  expect(
    receiptLines(
      receipt({
        payment_group: 'REC-1',
        group_installment_count: 3,
        customer_balance_before: 90,
        customer_balance_after: 0.004,
      }),
    ),
  ).toEqual([
    'Recebimento consolidado • 3 parcela(s) abatida(s) • 04/03/2026 • Não informado',
    'Dívida antes 90,00 • saldo total após QUITADO',
  ])
  // No balance afterwards is given, so the second line refers to the document instead of showing a
  // figure.
  const single = { sale_number: '12', payment_method: 'Dinheiro', balance_before: 50 }
  expect(receiptLines(receipt(single))).toEqual([
    'Venda 12 • 04/03/2026 • Dinheiro',
    'Parcela antes 50,00 • recibo anterior: confira o saldo atual no documento',
  ])
  // A balance of 0 is known and therefore printed as 0,00, unlike a missing one. The interest is
  // added at the end.
  expect(receiptLines(receipt({ ...single, balance_total_after: 0, carry_interest_amount: 1.5 }))[1]).toBe(
    'Parcela antes 50,00 • saldo da compra após 0,00 • juros 1,50',
  )
})
