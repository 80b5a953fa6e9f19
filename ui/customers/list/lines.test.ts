/*
 * Checks that `openDebts` lists each open debt once, although the same money can come in both as a
 * debt and as receivables.
 */
import { expect, test } from 'vitest'
import { normalizeCustomerDetail } from '../detail/normalize'
import { openDebts } from './lines'

test('what is owed stands there once, as a purchase or as an account', () => {
  const detail = normalizeCustomerDetail(
    {
      debts: [
        {
          id: 7,
          sale_id: 67,
          sale_number: '10484',
          sale_created_at: '2026-03-14T12:00:00Z',
          balance: 60,
          overdue_balance: 20,
          next_due: '2026-03-20',
          installments_detail: [{ account_id: 1 }, { account_id: 2 }],
        },
        { id: 8, sale_number: 'FIADO-8', source: 'imported', sale_id: 70, balance: 5, next_due: '' },
        { id: 9, sale_number: '10490', balance: 0.004 },
      ],
      receivables: [
        { id: 1, amount: 20, status: 'overdue', due_date: '2026-03-20' },
        { id: 2, amount: 40, status: 'open', due_date: '2026-04-20' },
        { id: 3, amount: 80, paid_amount: 30, status: 'open', due_date: '2001-01-01', description: 'Conserto' },
        { id: 4, amount: 9, status: 'paid' },
      ],
    },
    { id: 1 },
  )
  // Receivables 1 and 2 are instalments of debt 7 and fall away; 4 is paid, and the 0.004 of debt
  // 9 is no more than the threshold. Receivable 3 leaves 80 - 30 = 50, late by its date though its
  // status is 'open'. The imported debt leads to no sale despite its `sale_id`.
  const lines = openDebts(detail)
  expect(lines.map(({ name, amount, late, saleId }) => [name, amount, late, saleId])).toEqual([
    ['Venda 10484', 60, true, 67],
    ['Fiado importado', 5, false, 0],
    ['Conserto', 50, true, 0],
  ])
})
