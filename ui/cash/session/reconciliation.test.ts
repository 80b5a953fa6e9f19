/*
 * Checks the reconciliation rows built from a session summary and the reading of counted amounts
 * back from a review form. The summaries hold only the fields that a case needs and are cast to
 * the full type.
 */
import { expect, test } from 'vitest'
import type { CashSessionSummary, PaymentGroup } from '../../../common/selling/cash'
import { cashMethodReconciliationRows, countedMethodsFromForm } from './reconciliation'

/**
 * The name is the code in capitals, so "vale" must come out as the label "VALE".
 */
const payment = (method_code: string, kind: string, grossTotal: number) =>
  ({ method_code, method_name: method_code.toUpperCase(), kind, grossTotal }) as PaymentGroup

test('splits the other ways of paying and says what they do not explain', () => {
  const rows = cashMethodReconciliationRows({
    methodBalances: { pix: 10, other: 40.3 },
    debit: { gross: 7 },
    payments: [
      payment('vale', 'voucher', 10.1),
      payment('pix', 'pix', 10),
      payment('troca', 'custom', 20.2),
      payment('vale', 'voucher', 0.1),
    ],
    closingMethods: { pix: 9, byMethod: { vale: 10 } },
    reviewMethods: { pix: 10, byMethod: { troca: 20 } },
  } as unknown as CashSessionSummary)

  // Debit has no balance and falls back to its gross of 7; credit has neither and becomes 0. A
  // method nobody noted stays null, which is different from a noted zero.
  expect(rows.map(({ key, expected, reported, verified }) => [key, expected, reported, verified])).toEqual([
    ['pix', 10, 9, 10],
    ['debit', 7, null, null],
    ['credit', 0, null, null],
    ['fiado', 0, null, null],
    ['other', 40.3, null, null],
  ])
  // The two "vale" payments join as 10.1 + 0.1 = 10.2, and the pix payment is no child. In cents,
  // 4030 − (1020 + 2020) leaves 990, hence 9.9.
  expect(rows[4]).toMatchObject({
    adjustment: 9.9,
    children: [
      { label: 'VALE', expected: 10.2, reported: 10, verified: null },
      { label: 'TROCA', expected: 20.2, reported: null, verified: 20 },
    ],
  })
})

test('what was sold on credit stands as it was sold: it is no money that somebody counts', () => {
  const rows = cashMethodReconciliationRows({
    fiadoSold: { totalDue: 276.6 },
    closingMethods: { fiado: 0 },
    reviewMethods: { fiado: 0 },
  } as unknown as CashSessionSummary)
  // The noted 0 gives way to the sold 276.6, while the reviewed 0 becomes null.
  expect(rows[3]).toMatchObject({ key: 'fiado', expected: 276.6, reported: 276.6, verified: null })
})

test('reads the checked amounts back from the form', () => {
  const values = new FormData()
  values.set('countedPix', '10')
  values.set('countedDebit', '')
  values.set('countedMethod:vale%20g%C3%A1s', '5')
  expect(countedMethodsFromForm(values)).toEqual({ pix: 10, byMethod: { 'vale gás': 5 } })
})
