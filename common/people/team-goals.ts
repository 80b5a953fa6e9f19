export type MonthlyGoal = {
  /** Reais to sell; 0 sets no such goal. */
  amount: number
  /** Sales to make; 0 sets no such goal. */
  orders: number
  bonusEnabled: boolean
  bonusType: 'fixed' | 'percent'
  bonus: number
}

/** Employees sell by their PIN, vendors are credited with a sale. The two are never added together. */
export type MemberKind = 'user' | 'vendor'

export type TeamMember = {
  /** "user:ana" or "vendor:3", the same on every computer of the company. */
  key: string
  id: number
  name: string
  username?: string
  active: number
  kind: MemberKind
}

/** What somebody sold in a month beside what they meant to. */
export type TeamRow = TeamMember & {
  amount: number
  orders: number
  /** A goal was saved for this very month. */
  configured: boolean
  linkedVendorKey: string
  linkedVendorName: string
  goal: MonthlyGoal
  progress: number
  reached: boolean
  remainingAmount: number
  remainingOrders: number
  bonusDue: number
}

/** First and last day of "2026-03". */
export function monthRange(month: unknown): { first: string; last: string } {
  const text = String(month ?? '')
  if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(text)) throw new Error('Selecione um mês válido.')
  const last = new Date(Date.UTC(Number(text.slice(0, 4)), Number(text.slice(5)), 0)).getUTCDate()
  return { first: `${text}-01`, last: `${text}-${last}` }
}

export type GoalMetric = 'amount' | 'orders' | 'progress'

const comparedBy = {
  amount: ['amount', 'orders'],
  orders: ['orders', 'amount'],
  progress: ['progress', 'amount', 'orders'],
} as const satisfies Record<GoalMetric, readonly GoalMetric[]>

type Scored = { name: string } & Record<GoalMetric, number>

/** Best first. Who is equal in everything that counts shares a place, and the next place is left out: 1, 1, 3. */
export function ranked<Row extends Scored>(rows: readonly Row[], metric: GoalMetric): { place: number; row: Row }[] {
  const fields = comparedBy[metric]
  const difference = (one: Row, other: Row) =>
    fields.map(field => other[field] - one[field]).find(distance => distance !== 0) ?? 0
  const sorted = [...rows].sort((one, other) => difference(one, other) || one.name.localeCompare(other.name, 'pt-BR'))
  let place = 1
  return sorted.map((row, at) => {
    if (at && difference(sorted[at - 1]!, row)) place = at + 1
    return { place, row }
  })
}
