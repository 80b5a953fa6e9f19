import { expect, test } from 'vitest'
import { balanced, missingAmount, negotiationOf, withMode, withOneMore, withoutInstallment } from './negotiation'

const today = '2027-01-31'
const ofTwo = {
  total: 100,
  installments: [
    { number: '001', dueDate: '2027-02-10', amount: 60 },
    { number: '002', dueDate: '2027-03-10', amount: 40 },
    { number: '', dueDate: '', amount: 0 },
  ],
}

test('an invoice is paid as its file says, else at once', () => {
  expect(negotiationOf({ total: 99.999, installments: [] }, today)).toMatchObject({
    financialMode: 'paid',
    financialInstallments: [{ number: '1', dueDate: today, amount: 100 }],
    paymentTerms: 'À vista',
  })
  const inParts = negotiationOf(ofTwo, today)
  expect(inParts).toMatchObject({ financialMode: 'payable', paymentTerms: '2 parcela(s) conforme XML' })
  expect(inParts.financialInstallments).toHaveLength(2)
  expect(withMode(inParts, 'paid', 100).financialInstallments).toEqual([{ number: '1', dueDate: today, amount: 100 }])
})

test('installments come to what the invoice does', () => {
  const first = withoutInstallment(negotiationOf(ofTwo, today), 0)
  expect(missingAmount(first, 100)).toBe(60)
  const more = withOneMore(first, 100, today)
  expect(more.financialInstallments).toEqual([
    { number: '1', dueDate: '2027-03-10', amount: 40 },
    { number: '2', dueDate: '2027-04-10', amount: 60 },
  ])
  const last = { ...more, financialInstallments: [{ number: '1', dueDate: today, amount: 130 }] }
  // A day that February lacks runs over into March.
  expect(withOneMore(last, 100, today).financialInstallments[1]).toEqual({
    number: '2',
    dueDate: '2027-03-03',
    amount: 0,
  })
  expect(balanced(last, 100).financialInstallments[0]!.amount).toBe(100)
})
