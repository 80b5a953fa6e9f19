/*
 * Pins down the arithmetic behind the comparison table and the wording of a cash difference,
 * without rendering anything. The cases cover which amount a line starts from, how a group adds
 * up, and where a divergence begins.
 */
import { expect, test } from 'vitest'
import type { CashMethodGroup, CashMethodRow } from '../session/reconciliation'
import { checkedAmount, methodsDiverge } from './CashClosingComparison'
import { cashDifferenceVerdict } from './state'

/**
 * Reported and verified are null by default, so a bare row starts at its expected amount.
 */
const row = (field: string, expected: number, rest: Partial<CashMethodGroup> = {}): CashMethodGroup => ({
  key: field,
  label: field,
  field,
  expected,
  reported: null,
  verified: null,
  ...rest,
})

test('begins where the last look ended, and one cent is a divergence', () => {
  const pix = row('pix', 10)
  expect(checkedAmount(pix, {})).toBe(10)
  expect(checkedAmount({ ...pix, reported: 9 }, {})).toBe(9)
  expect(checkedAmount({ ...pix, reported: 9, verified: 10 }, {})).toBe(10)
  expect(methodsDiverge([pix], {})).toBe(false)
  expect(methodsDiverge([pix], { pix: 9.99 })).toBe(true)
})

// 10.1 + 20.2 + 5 gives 35.3. Typing 10 for one child takes 0.1 off the group, while the other
// child and the adjustment stay.
test('a line with others under it is their sum and what they do not explain', () => {
  const children: CashMethodRow[] = [row('vale', 10.1), row('troca', 20.2)]
  const other = row('other', 35.3, { children, adjustment: 5 })
  expect(checkedAmount(other, {})).toBe(35.3)
  expect(checkedAmount(other, { vale: 10 })).toBe(35.2)
})

// The amounts contain a no-break space, as the currency format puts it; an ordinary space would
// fail the comparison.
test.each([
  [0.004, 'VALOR CONFERE'],
  [-0.01, 'FALTA R$\u00a00,01'],
  [2, 'SOBRA R$\u00a02,00'],
])('a difference of %f reads %s', (difference, label) => {
  expect(cashDifferenceVerdict(difference).label).toBe(label)
})
