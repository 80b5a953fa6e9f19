/*
 * Gives the scale one field per row and compares only the ticks: all zeros, mixed signs, negatives
 * alone, a fraction, and text counted as 0.
 */
import { expect, test } from 'vitest'
import { niceAxisScale } from './axis-scale'

test.each([
  [
    [0, 0],
    [0, 0.25, 0.5, 0.75, 1],
  ],
  [[1180], [0, 500, 1000, 1500]],
  [
    [-300, 1200],
    [-500, 0, 500, 1000, 1500],
  ],
  [[-80], [-80, -60, -40, -20, 0]],
  [[0.3], [0, 0.1, 0.2, 0.3]],
  [
    [7, 'nada'],
    [0, 2, 4, 6, 8],
  ],
])('the axis for %o', (values, ticks) =>
  expect(
    niceAxisScale(
      values.map(sold => ({ sold })),
      [{ key: 'sold' }],
    ).ticks,
  ).toEqual(ticks),
)
