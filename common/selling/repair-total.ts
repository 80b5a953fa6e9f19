import { type Fields, numberOf } from '../fields'
import { roundCurrency } from '../money'

/** What the parts and the work of an order come to, as its form shows it and as it is stored. */
export function repairTotal(items: readonly Fields[], discount: number): { subtotal: number; total: number } {
  const sum = items.reduce(
    (all: number, item) => all + numberOf(item.quantity) * numberOf(item.unitPrice ?? item.unit_price),
    0,
  )
  const subtotal = roundCurrency(sum)
  return { subtotal, total: Math.max(0, roundCurrency(subtotal - discount)) }
}
