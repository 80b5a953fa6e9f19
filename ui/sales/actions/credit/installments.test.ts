import { expect, test } from 'vitest'
import type { CreditState } from '../../../../main/sales-history/details'
import { chargeFacts, installmentFacts } from './installments'

const credit = (parts: object) =>
  ({ total_due: 80, receivedTotal: 20, installmentsList: [], ...parts }) as never as CreditState

test.each([
  ['20 were paid with the goods', {}, [80, 0, 80]],
  ['a part came in', { installmentsList: [{ paid_amount: 40 }, { paid_amount: 10.1 }] }, [80, 50.1, 29.9]],
  ['more than was owed', { installmentsList: [{ paid_amount: 81 }] }, [80, 81, 0]],
  ['taken back', { status: 'cancelled' }, [80, 0, 0]],
])('%s: charged, received, open', (_, parts, facts) => expect(Object.values(chargeFacts(credit(parts)))).toEqual(facts))

test.each([
  [{ amount: 50, paid_amount: 50, status: 'open', due_date: '2026-04-02T03:00:00Z' }, 'Paga', '02/04/2026'],
  [{ amount: 50, paid_amount: 20, status: 'open' }, 'Parcial', 'Sem vencimento'],
  [{ amount: 0, status: 'open' }, 'Pendente', 'Sem vencimento'],
  [{ amount: 50, paid_amount: 50, status: 'cancelled' }, 'Cancelada', 'Sem vencimento'],
])('the installment %j', (row, text, due) =>
  expect(installmentFacts(row, 1)).toMatchObject({ name: 'Parcela 2', due, state: { text } }),
)
