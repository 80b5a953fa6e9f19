import { businessTimestampParts } from '../../../common/dates'
import { roundCurrency } from '../../../common/money'
import type { StudioLedgerEntry } from '../../../common/reports/studio'

export type MonthOfMoney = { month: string; movements: number; entries: number; exits: number; balance: number }

const undated = 'sem-data'

/** What is taken out at closing time belongs to the shop's day: its clock, not the one of the stored moment, says which. */
function monthsIn(timezone: string): (moment: string) => string {
  const known = new Map<string, string>()
  return moment => {
    if (!moment.endsWith('Z')) return /^\d{4}-\d{2}/.exec(moment)?.[0] ?? undated
    // Brazil's clocks differ by whole hours, and a year has a hundred thousand movements.
    const hour = moment.slice(0, 13)
    const month = known.get(hour) ?? (businessTimestampParts(moment, timezone).date.slice(0, 7) || undated)
    known.set(hour, month)
    return month
  }
}

/** What came in and went out, month by month, the latest first; before them what has no date. */
export function monthlyLedger(ledger: readonly StudioLedgerEntry[], timezone: string): MonthOfMoney[] {
  const monthOf = monthsIn(timezone)
  const months = new Map<string, MonthOfMoney>()
  for (const { occurred_at, direction, amount } of ledger) {
    const month = monthOf(occurred_at ?? '')
    const sum = months.get(month) ?? { month, movements: 0, entries: 0, exits: 0, balance: 0 }
    months.set(month, sum)
    sum.movements += 1
    sum[direction === 'entry' ? 'entries' : 'exits'] += amount
  }
  return [...months.values()]
    .map(({ month, movements, ...sums }) => {
      const [entries, exits] = [roundCurrency(sums.entries), roundCurrency(sums.exits)]
      return { month, movements, entries, exits, balance: roundCurrency(entries - exits) }
    })
    .sort((one, other) => (one.month < other.month ? 1 : -1))
}

/** "dezembro de 2026" */
export function monthText(month: string): string {
  if (month === undated) return 'Sem data'
  return new Date(`${month}-15T12:00:00Z`).toLocaleDateString('pt-BR', {
    month: 'long',
    year: 'numeric',
    timeZone: 'UTC',
  })
}
