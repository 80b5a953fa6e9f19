import { expect, test } from 'vitest'
import { reached, receivableHere, renewed, type Spread, spread } from './figures'

test.each<[string, number, string, boolean, Partial<Spread>]>([
  ['exactly what is owed', 100, 'Dinheiro', false, { applied: 100, left: 0, excess: 0, change: 0, credit: 0 }],
  ['a part', 40, 'Pix', false, { applied: 40, left: 60, excess: 0 }],
  ['more in cash', 150, 'Dinheiro', false, { applied: 100, left: 0, change: 50, credit: 0 }],
  ['more in cash, and the rest stays', 150, 'Dinheiro', true, { change: 0, credit: 50 }],
  ['more by PIX: nobody hands it back', 150, 'Pix', false, { change: 0, credit: 50 }],
  ['cents', 33.34, 'Dinheiro', false, { left: 66.66 }],
])('of 100 the customer brings %s', (_, amount, method, keepsExcess, become) =>
  expect(spread({ amount, method, keepsExcess }, 100)).toMatchObject(become),
)

test.each([
  ['monthly', 2, { interest: 3.6, total: 63.6 }],
  ['total', 2, { interest: 1.2, total: 61.2 }],
  ['monthly', 0, { interest: 0, total: 60 }],
] as const)('a rest of 60 in three parts, %s at %d%%', (mode, percent, sums) =>
  expect(renewed(60, { count: 3, percent, mode })).toMatchObject(sums),
)

test('an amount settles the first debts and ends in the middle of one', () => {
  const owed = [
    { id: 1, amount: 100, paid_amount: 0 },
    { id: 2, amount: 100, paid_amount: 30.1 },
    { id: 3, amount: 100, paid_amount: 0 },
  ]
  const lines = reached(owed, 150).map(({ row, applied, left }) => [row.id, applied, left])
  expect(lines).toEqual([
    [1, 100, 0],
    [2, 50, 19.9],
  ])
})

test.each([
  ['all of it', [false, false], 105],
  ['what comes before the first debt of the Host', [false, true], 80],
  ['nothing that comes after it', [true, false], 0],
])('at this computer can be received: %s', (_, [first, second], sum) => {
  const rows = [
    { amount: 100, paid_amount: 20, fromHost: first! },
    { amount: 25, paid_amount: 0, fromHost: second! },
  ]
  expect(receivableHere({ rows, total: 105 })).toBe(sum)
})
