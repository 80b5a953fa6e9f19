/*
 * Exercises goal validation, scoring and ranking as plain calculations, with no shop or database
 * opened. Each scoring case sends a loose object through normalizeGoal first, so score receives
 * the full shape with its defaults filled in. The ranking cases order the same four people by
 * amount and then by orders.
 */
import { expect, test } from 'vitest'
import { ranked } from '../../common/people/team-goals'
import { normalizeGoal, score } from './goals'

const bonus = (type: string, value: number) => ({ bonusEnabled: true, bonusType: type, bonus: value })

test.each([
  ['without a goal', {}, [1500, 5], { progress: 0, reached: false, bonusDue: 0 }],
  [
    'with two goals, of which one is met',
    { amount: 1000, orders: 10 },
    [1500, 5],
    { progress: 50, reached: false, remainingAmount: 0, remainingOrders: 5 },
  ],
  ['nearly', { amount: 1000 }, [999.99, 1], { progress: 100, reached: false, remainingAmount: 0.01 }],
  ['with a share of the sales', { amount: 1000, ...bonus('percent', 5) }, [2000, 1], { reached: true, bonusDue: 100 }],
  ['with a fixed bonus', { amount: 1000, ...bonus('fixed', 150) }, [1000, 1], { reached: true, bonusDue: 150 }],
  ['with a bonus not yet earned', { orders: 3, ...bonus('fixed', 150) }, [90, 2], { progress: 66.7, bonusDue: 0 }],
])('somebody %s', (_, goal, [amount, orders], result) => {
  // Only the fields named in a case are compared. For 999.99 of 1000 the progress of 99.999 is
  // rounded to 100, yet the goal stays unreached, because score compares the unrounded percentage.
  expect(score({ amount: amount!, orders: orders! }, normalizeGoal(goal))).toMatchObject(result)
})

// Each case fails at a different check: 2.5 lies within the range but is no whole number, 'mil'
// becomes NaN, and a bonus of 150 is refused only because it is a percentage.
test.each([
  [{ orders: 2.5 }, 'A meta de pedidos deve ser inteira.'],
  [{ amount: -1 }, 'Informe metas e bônus válidos.'],
  [{ amount: 'mil' }, 'Informe metas e bônus válidos.'],
  [{ bonusType: 'percent', bonus: 150 }, 'Informe metas e bônus válidos.'],
])('refuses the goal %j', (goal, message) => {
  expect(() => normalizeGoal(goal)).toThrow(message)
})

test('equals share a place and the next one is left out', () => {
  const person = (name: string, amount: number, orders: number) => ({ name, amount, orders, progress: 0 })
  const rows = [person('Rui', 50, 9), person('Zeca', 100, 2), person('Ágata', 100, 2), person('Bia', 100, 1)]
  // Ágata and Zeca match in amount and orders, so both get place 1; Bia has the same amount with
  // fewer orders and comes third.
  expect(ranked(rows, 'amount').map(({ place, row }) => `${place} ${row.name}`)).toEqual([
    '1 Ágata',
    '1 Zeca',
    '3 Bia',
    '4 Rui',
  ])
  expect(ranked(rows, 'orders')[0]!.row.name).toBe('Rui')
})
