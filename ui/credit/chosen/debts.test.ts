/*
 * Follows one customer with two debts and a total higher than both, to check grouping, order and
 * the line for the remainder.
 */
import { expect, test } from 'vitest'
import type { CreditSummary, CreditSummaryRow } from '../../../main/credit/summary/types'
import { debtsOf } from './debts'

const part = (fields: Partial<CreditSummaryRow>) =>
  ({ source: 'sale', sale_id: 9, sale_number: '10484', status: 'open', paid_amount: 0, ...fields }) as CreditSummaryRow

test('the debts of a customer, the newest first, come to all that is owed', () => {
  const older = { credit_sale_id: 1, sale_date: '2026-02-02T12:00:00Z' }
  // The paid part falls due first but is left out, so the overdue one of 4 March decides that the
  // sale is late. Its balance is 70 + 100 = 170.
  const rows = [
    part({ ...older, due_date: '2026-03-04', status: 'overdue', amount: 100, paid_amount: 30 }),
    part({ ...older, due_date: '2026-04-04', amount: 100 }),
    part({ ...older, due_date: '2026-02-04', status: 'paid', amount: 100, paid_amount: 100 }),
    part({
      credit_sale_id: 2,
      source: 'imported',
      sale_date: '2026-03-14T12:00:00Z',
      due_date: '2026-04-13',
      amount: 50,
    }),
  ]
  // 260.5 less the 170 and 50 of the two debts leaves 40.5 for the last line.
  const customerSummary = { open: 260.5 } as CreditSummary['customerSummary']
  expect(
    debtsOf({ rows, customerSummary }).map(({ name, amount, late, saleId }) => [name, amount, late, saleId]),
  ).toEqual([
    ['Dívida importada', 50, false, 0],
    ['Venda 10484', 170, true, 9],
    ['Outras contas a receber', 40.5, undefined, 0],
  ])
})
