import type { UserRow } from '../../main/access/operators/pin-hash'
import { operatorView } from '../../main/access/operators/view'
import { markClosed } from '../../main/cash/close'
import { openCash } from '../../main/cash/open'
import { reviewManyCash } from '../../main/cash/review'
import { getCurrentOpenCashSession } from '../../main/cash/sessions'
import { cashSessionSummary } from '../../main/cash/summary'
import { now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'

const dayMs = 24 * 60 * 60 * 1000
const halfAYear = 182

export type ShopDay = {
  /** Days before today. */
  ago: number
  /** Who stands at the till, for how many people. */
  cashier: string
  customers: number
  /** Lets time pass until the next customer comes. */
  later(minutes: number): void
}

/** From Monday on; on Sundays the shop is closed. */
const busyness = [3, 4, 4, 4, 5, 7]

/** Three months ago the street was dug up; since then things go well. */
const season = (ago: number) => (ago > 62 && ago <= 92 ? 0.5 : ago <= 31 ? 1.3 : 1)

/** Who stands at the till from nine, and who from half past one on. */
const shifts: [username: string, minutes: number][] = [
  ['juliana', 0],
  ['tiago', 270],
]

/** From so many days ago until today, without the Sundays; today until now. */
export async function forEachShift(
  work: (day: ShopDay) => Promise<void>,
  { since = halfAYear, of = shifts } = {},
): Promise<void> {
  for (let ago = since; ago >= 0; ago--) {
    const opening = new Date(Date.now() - ago * dayMs)
    opening.setUTCHours(12, ago % 60, 0, 0)
    const weekday = opening.getUTCDay()
    if (!weekday) continue
    const customers = Math.round(busyness[weekday - 1]! * season(ago))
    for (const [cashier, minutes] of of) {
      const start = opening.getTime() + minutes * 60_000
      // Nobody has bought anything in an hour that is still to come.
      if (start + customers * hour > Date.now()) return
      await atThatTime(start, later => work({ ago, cashier, customers, later }))
    }
  }
}

const hour = 60 * 60_000

/** The program's clock stands there meanwhile. */
export async function atThatTime<Result>(
  start: number,
  work: (later: ShopDay['later']) => Promise<Result>,
): Promise<Result> {
  const RealDate = Date
  let moment = start
  globalThis.Date = class extends RealDate {
    constructor(...given: [number]) {
      super(...(given.length ? given : ([moment] as [number])))
    }
    static override now = () => moment
  } as DateConstructor
  try {
    return await work(minutes => {
      moment += minutes * 60_000
    })
  } finally {
    globalThis.Date = RealDate
  }
}

/** The till is closed without a word to the cloud, where each of these weeks would wait for its review. */
export async function duringOneSession(work: () => Promise<void>, cashier = 'rita'): Promise<void> {
  const owner = state.currentOperator!
  const user = state.db.prepare<[string], UserRow>('SELECT * FROM users WHERE username = ?').get(cashier)!
  state.currentOperator = operatorView(user)
  openCash({ openingAmount: 100 })
  await work()
  const { id } = getCurrentOpenCashSession()!
  const { expected } = cashSessionSummary(id)!
  const by = state.currentOperator.name
  markClosed(id, { closedAt: now(), counted: expected, expected, difference: 0, methods: {}, note: '', closedBy: by })
  state.currentOperator = owner
  reviewManyCash({ sessionIds: [id] })
}
