/*
 * Feeds rows of answers, each with its minute, through the health rule and checks only the last
 * verdict.
 */
import { expect, test } from 'vitest'
import { nextHealth, unknownHealth } from './connection'

/**
 * Minutes keep the rows short: a failure at 2.4 after a success at 1 comes 84 seconds later, still
 * within the tolerated 90.
 */
const minute = 60_000

test.each([
  ['one failure says nothing', [[false, 1]], undefined],
  [
    'three failures do',
    [
      [false, 1],
      [false, 2],
      [false, 3],
    ],
    false,
  ],
  [
    'not so soon after a success',
    [
      [true, 1],
      [false, 1.5],
      [false, 2],
      [false, 2.4],
    ],
    true,
  ],
  [
    'but later',
    [
      [true, 1],
      [false, 2],
      [false, 3],
      [false, 4],
    ],
    false,
  ],
  [
    'a success ends it',
    [
      [false, 1],
      [false, 2],
      [false, 3],
      [true, 4],
    ],
    true,
  ],
] as [string, [boolean, number][], boolean | undefined][])('%s', (_, answers, healthy) => {
  // Each answer builds on the health before it, starting from unknown.
  const health = answers.reduce((before, [success, at]) => nextHealth(before, success, at * minute), unknownHealth)
  expect(health.healthy).toBe(healthy)
})
