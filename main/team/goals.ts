/*
 * Turns a goal of unknown shape into a complete MonthlyGoal and measures sales against it, for one
 * person or for a group. A target of 0 means that no goal is set, and score and combined both
 * leave such a criterion out through lowestPercent. Percentages stay unrounded until reached is
 * decided, and are cut to one decimal for display alone. Bad input throws a message in Portuguese;
 * the calculations themselves read no stored data.
 */
import { textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { roundCurrency } from '../../common/money'
import type { MonthlyGoal, TeamRow } from '../../common/people/team-goals'

/**
 * Both targets are 0, so score reports progress 0, not reached and no bonus for it.
 */
export const noGoal: MonthlyGoal = { amount: 0, orders: 0, bonusEnabled: false, bonusType: 'fixed', bonus: 0 }

/** A goal as somebody typed it, or why it is none. */
export function normalizeGoal(given: unknown): MonthlyGoal {
  const goal = recordOf(given)
  const bonusType = goal.bonusType === 'percent' ? 'percent' : 'fixed'
  // The range is checked before the whole number, so -2.5 gets the general message and 2.5 the one
  // about orders.
  const orders = within(goal.orders, 1_000_000)
  if (!Number.isInteger(orders)) throw new Error('A meta de pedidos deve ser inteira.')
  return {
    orders,
    amount: roundCurrency(within(goal.amount, 10_000_000_000)),
    bonusEnabled: goal.bonusEnabled === true,
    bonusType,
    bonus: roundCurrency(within(goal.bonus, bonusType === 'percent' ? 100 : 100_000_000)),
  }
}

/**
 * Both bounds are allowed: 0 passes, and so does the maximum itself. An empty text counts as 0,
 * which means no goal rather than an error.
 */
function within(value: unknown, most: number): number {
  const number = Number(textOf(value) || 0)
  if (!Number.isFinite(number) || number < 0 || number > most) throw new Error('Informe metas e bônus válidos.')
  return number
}

const tenth = (value: number) => Math.round(value * 10) / 10

/** The lower of the percentages whose goal is set: with two goals, both must be met. */
function lowestPercent(parts: readonly [actual: number, target: number][]): number | null {
  // Dropping targets of 0 also avoids a division by zero. Percentages are not capped: 1500 of 1000
  // gives 150.
  const percents = parts.filter(([, target]) => target > 0).map(([actual, target]) => (actual / target) * 100)
  // Math.min of nothing is Infinity, which would pass as a goal reached; null keeps "no goal"
  // apart from 0 percent.
  return percents.length ? Math.min(...percents) : null
}

type Score = Pick<TeamRow, 'progress' | 'reached' | 'remainingAmount' | 'remainingOrders' | 'bonusDue'>

/** How far somebody came. The bonus is a forecast; nothing is paid or booked by it. */
export function score({ amount, orders }: { amount: number; orders: number }, goal: MonthlyGoal): Score {
  const percent = lowestPercent([
    [amount, goal.amount],
    [orders, goal.orders],
  ])
  const reached = percent !== null && percent >= 100
  // A percentage applies to the whole amount sold, not to the part above the goal: 5 percent of
  // 2000 is 100, even with a goal of 1000.
  const bonus = goal.bonusType === 'percent' ? (amount * goal.bonus) / 100 : goal.bonus
  return {
    progress: tenth(percent ?? 0),
    reached,
    remainingAmount: roundCurrency(Math.max(0, goal.amount - amount)),
    remainingOrders: Math.max(0, goal.orders - orders),
    bonusDue: reached && goal.bonusEnabled ? roundCurrency(bonus) : 0,
  }
}

/** Several people of one kind together. Who has no goal in a criterion does not count in it. */
export function combined(rows: readonly TeamRow[]) {
  const sum = (of: readonly TeamRow[], value: (row: TeamRow) => number) =>
    of.reduce((total, row) => total + value(row), 0)
  // The same people supply target and actual. If one sold 500 of 1000 and another sold 900 without
  // a goal, the group stands at 50 percent, not 140.
  const byAmount = rows.filter(({ goal }) => goal.amount > 0)
  const byOrders = rows.filter(({ goal }) => goal.orders > 0)
  const target = roundCurrency(sum(byAmount, ({ goal }) => goal.amount))
  const actual = roundCurrency(sum(byAmount, ({ amount }) => amount))
  const orderTarget = sum(byOrders, ({ goal }) => goal.orders)
  const orders = sum(byOrders, row => row.orders)
  const percent = lowestPercent([
    [actual, target],
    [orders, orderTarget],
  ])
  return {
    target,
    actual,
    orderTarget,
    orders,
    progress: tenth(percent ?? 0),
    configured: percent !== null,
    reached: rows.filter(({ reached }) => reached).length,
    people: rows.filter(({ goal }) => goal.amount > 0 || goal.orders > 0).length,
    bonus: roundCurrency(sum(rows, ({ bonusDue }) => bonusDue)),
  }
}
