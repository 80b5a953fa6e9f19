import { positive } from '../fields'

/** Catalog prices in cents, never below 0. The smallest step keeps 1.005 from falling to 1.00. */
export const cents = (value: unknown): number => signedCents(positive(value))

/** Cents of a figure that may be a loss. */
export const signedCents = (amount: number): number => roundTo(amount, 2)

/** Halves go up, also those that lie a hair below. */
export const roundTo = (amount: number, places: number): number =>
  Math.round((amount + 2 ** -52) * 10 ** places) / 10 ** places

export function decimals(value: number, places: number): number {
  const scale = 10 ** places
  const rounded = Math.round(value * scale) / scale
  return Number.isFinite(rounded) ? rounded + 0 : 0
}
