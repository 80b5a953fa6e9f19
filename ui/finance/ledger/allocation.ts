/*
 * Splits one amount over several entries in whole cents, so that sums like 80.1 + 70 leave no
 * rounding remainder.
 */
import type { LedgerEntry } from '../../../common/finance/ledger'
import { toCents } from '../../../common/money'
import { balanceOf } from './entry'

export type Allocated = { entry: LedgerEntry; applied: number; left: number }

/** What an amount pays, the oldest due date first, as it will be stored. */
export function allocationOf(entries: readonly LedgerEntry[], amount: number): Allocated[] {
  // A negative amount pays nothing. What exceeds all balances isn't reported.
  let available = Math.max(0, toCents(amount))
  return [...entries]
    .sort((one, other) => (one.due_date < other.due_date ? -1 : one.due_date > other.due_date ? 1 : one.id - other.id))
    .map(entry => {
      const balance = toCents(balanceOf(entry))
      const applied = Math.min(available, balance)
      // Carried from one entry to the next, so the sort must come before this map.
      available -= applied
      return { entry, applied: applied / 100, left: (balance - applied) / 100 }
    })
}
