import { positive } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { creditInterest } from '../../../../common/pricing/installments'
import { isCash } from './methods'

type Tender = {
  amount: number
  method: string
  /** What is too much stays with the shop for the next purchase. */
  keepsExcess: boolean
}

/** What becomes of the money that a customer brings. */
export function spread({ amount, method, keepsExcess }: Tender, owed: number) {
  // Paid meanwhile, a debt makes nobody hand money back.
  const excess = owed > 0 ? roundCurrency(positive(amount - owed)) : 0
  const change = isCash(method) && !keepsExcess ? excess : 0
  return {
    /** Of the debt. */
    applied: Math.min(amount, owed),
    left: roundCurrency(positive(owed - amount)),
    excess,
    change,
    credit: roundCurrency(excess - change),
  }
}
export type Spread = ReturnType<typeof spread>

export type Remainder = { count: number; percent: number; mode: 'monthly' | 'total' }

/** What an unpaid rest comes to on its new dates. */
export function renewed(left: number, { count, percent, mode }: Remainder) {
  const interest = creditInterest(left, percent, mode, count)
  const total = roundCurrency(left + interest)
  return { interest, total, each: total / count }
}

type Owed = { amount: number; paid_amount: number }

/** The debts that an amount reaches, in the order in which it is applied. */
export function reached<Row extends Owed>(rows: readonly Row[], amount: number) {
  let rest = amount
  return rows.flatMap(row => {
    const balance = roundCurrency(positive(row.amount - row.paid_amount))
    const applied = Math.min(rest, balance)
    rest = roundCurrency(rest - applied)
    return applied > 0 ? [{ row, applied, left: roundCurrency(balance - applied) }] : []
  })
}

/** What can be received at this computer: money is applied in order, and stops before the first debt that is the Host's. */
export function receivableHere({
  rows,
  total,
}: {
  rows: readonly (Owed & { fromHost: boolean })[]
  total: number
}): number {
  const first = rows.findIndex(({ fromHost }) => fromHost)
  if (first < 0) return total
  return roundCurrency(rows.slice(0, first).reduce((sum, row) => sum + positive(row.amount - row.paid_amount), 0))
}
