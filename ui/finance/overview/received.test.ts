/*
 * Checks that sales on credit are left out of the money received.
 */
import { expect, test } from 'vitest'
import type { FinanceDashboard } from '../../../common/finance/dashboard'
import { receivedIn } from './received'

test('what is sold on credit was not received', () => {
  const names = ['Dinheiro', 'Fiado / convênio', 'CREDIÁRIO', 'credit_store', 'Maquininha • Crédito']
  // Powers of ten show in the sum which names counted: 1 + 10000 + 0.5.
  const payments = names.map((name, at) => ({ name, sale_count: 1, amount: 10 ** at, fees: 0 }))
  const summary = { other_income: 0.5 } as FinanceDashboard['summary']
  expect(receivedIn({ payments, summary })).toBe(10_001.5)
})
