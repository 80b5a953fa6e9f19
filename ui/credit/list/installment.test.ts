/*
 * Pins the words that the list shows for an installment: its state, its kind with its interest,
 * and the parts that explain its balance.
 */
import { expect, test } from 'vitest'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { balanceFacts, interestOf, kindOf, stateOf } from './installment'

// The text follows the money and the look follows the status: 20 paid on an overdue row still
// reads as partly paid, but looks like a loss. Paid and cancelled win over any amount.
test.each([
  ['paid', 50, 'Pago', 'gain'],
  ['cancelled', 20, 'Cancelado', 'quiet'],
  ['overdue', 20, 'Pago parcialmente', 'loss'],
  ['overdue', 0, 'Vencido', 'loss'],
  ['open', 20, 'Pago parcialmente', 'waits'],
  ['open', 0, 'Em aberto', 'waits'],
])('%s with %s paid: %s', (status, paid_amount, text, look) =>
  expect(stateOf({ status, paid_amount })).toEqual({ text, look }),
)

test.each([
  ['sale', 0, '', 'juros 2,5%'],
  ['sale', 1, 'Carnê', 'juros 2,5%'],
  ['imported', 0, 'Importada', 'sem juros'],
  ['manual_debt', 0, 'Manual', 'sem juros'],
])('a debt from "%s", booklet %s: %s %s', (source, booklet_enabled, kind, interest) => {
  // One rate for all four rows shows that the source, not the rate, decides between "juros 2,5%"
  // and "sem juros".
  const row = { source, booklet_enabled, interest_percent: 2.5 }
  expect([kindOf(row), interestOf(row)]).toEqual([kind, interest])
})

test('how a balance came about', () => {
  const row = {
    amount: 103,
    paid_amount: 40,
    late_interest_amount: 3,
    late_interest_rate: 1,
    late_interest_mode: 'daily',
  }
  expect(balanceFacts(row as CreditSummaryRow).join(' • ')).toBe(
    'Original 103,00 • Recebido 40,00 • + 3,00 de juros por atraso • 1% ao dia',
  )
})
