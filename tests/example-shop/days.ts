import { markClosed } from '../../main/cash/close'
import { openCash } from '../../main/cash/open'
import { reviewManyCash } from '../../main/cash/review'
import { cashSessionSummary } from '../../main/cash/summary'
import { now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'

const dayMs = 24 * 60 * 60 * 1000
const days = 35

export type ShopDay = {
  /** Days before today. */
  ago: number
  /** Lets time pass until the next customer comes. */
  later(minutes: number): void
}

/** The weeks before today, without their Sundays, each from nine o'clock in the morning on. */
export async function forEachDay(work: (day: ShopDay) => Promise<void>): Promise<void> {
  for (let ago = days; ago > 0; ago--) {
    const opening = new Date(Date.now() - ago * dayMs)
    opening.setUTCHours(12, ago, 0, 0)
    if (opening.getUTCDay()) await onThatDay(opening, ago, work)
  }
}

/** The program's clock stands there meanwhile. */
async function onThatDay(opening: Date, ago: number, work: (day: ShopDay) => Promise<void>): Promise<void> {
  const RealDate = Date
  let moment = opening.getTime()
  globalThis.Date = class extends RealDate {
    constructor(...given: [number]) {
      super(...(given.length ? given : ([moment] as [number])))
    }
    static override now = () => moment
  } as DateConstructor
  const later = (minutes: number) => {
    moment += minutes * 60_000
  }
  try {
    await duringOneSession(() => work({ ago, later }))
  } finally {
    globalThis.Date = RealDate
  }
}

/** The till is closed without a word to the cloud, where each of these weeks would wait for its review. */
export async function duringOneSession(work: () => Promise<void>): Promise<void> {
  openCash({ openingAmount: 100 })
  await work()
  const id = state.db.prepare<[], number>("SELECT id FROM cash_sessions WHERE status = 'open'").pluck().get()!
  const { expected } = cashSessionSummary(id)!
  const by = state.currentOperator!.name
  markClosed(id, { closedAt: now(), counted: expected, expected, difference: 0, methods: {}, note: '', closedBy: by })
  reviewManyCash({ sessionIds: [id] })
}
