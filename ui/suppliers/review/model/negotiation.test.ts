/*
 * Checks how an invoice's bills are built, switched to paid, extended, shortened and balanced, and
 * how a difference gets a name. Results of one step are fed into the next, so the expected
 * numbers, dates and amounts build on each other. A fixed day stands for today, which keeps the
 * dates repeatable.
 */
import { expect, test } from 'vitest'
import {
  balanced,
  missingAmount,
  namedAmount,
  negotiationOf,
  withMode,
  withOneMore,
  withoutInstallment,
} from './negotiation'

const noTaxes = {
  ...{ ipi: 0, icmsSt: 0, fcpSt: 0, icmsMonoRetained: 0, importTax: 0, returnedIpi: 0, pisStIncluded: 0 },
  ...{ cofinsStIncluded: 0, estimatedTaxes: 0, icmsRelief: 0, ibs: 0, cbs: 0, selectiveTax: 0 },
}
const today = '2027-01-31'
/**
 * The third entry has neither a date nor an amount, so it is dropped and two installments are
 * left.
 */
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
  // Without the 60, the 40 that stays becomes number 1 and 60 of the 100 are missing, which the
  // added installment then takes.
  const first = withoutInstallment(negotiationOf(ofTwo, today), 0)
  expect(missingAmount(first, 100)).toBe(60)
  const more = withOneMore(first, 100, today)
  expect(more.financialInstallments).toEqual([
    { number: '1', dueDate: '2027-03-10', amount: 40 },
    { number: '2', dueDate: '2027-04-10', amount: 60 },
  ])
  // At 130 the bills exceed the 100 by 30: a further installment gets 0 and not -30, while
  // balancing cuts this one to 100.
  const last = { ...more, financialInstallments: [{ number: '1', dueDate: today, amount: 130 }] }
  // A day that February lacks runs over into March.
  expect(withOneMore(last, 100, today).financialInstallments[1]).toEqual({
    number: '2',
    dueDate: '2027-03-03',
    amount: 0,
  })
  expect(balanced(last, 100).financialInstallments[0]!.amount).toBe(100)
})

test('a difference is named where the invoice has just that amount', () => {
  // IBS, CBS and the selective tax are matched by their sum, 230.1. The sign of -5 is ignored,
  // 7.01 misses the discount by a cent, and 0 never matches the amounts that are 0.
  const taxComponents = { ...noTaxes, ibs: 20, cbs: 180.1, selectiveTax: 30, ipi: 5 }
  const invoice = { taxComponents, freight: 12, insurance: 0, other: 0, discount: 7 }
  const named = [230.1, -5, 12, 7.01, 0].map(difference => namedAmount(difference, invoice))
  expect(named).toEqual(['IBS, CBS e imposto seletivo', 'IPI', 'frete', '', ''])
})
