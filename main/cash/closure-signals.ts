/*
 * Keeps a list of closings for the Host in a setting, as JSON, until they are acknowledged.
 * queueCashClosureSignal adds one during the close, and acknowledgeCashClosureSignals removes
 * those whose session ids come back. Both read the list through pendingCashClosureSignals, which
 * skips entries without a usable session id, and write it back whole through store.
 */
import { storedList } from '../../common/json'
import type { CashClosingMethods, CashSession, CashSessionSummary } from '../../common/selling/cash'
import { localRegisterCode } from '../computer/register-code'
import { now } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { cashFigures } from './cash-figures'

type Details = {
  summary?: CashSessionSummary
  counted?: number
  difference?: number
  methods?: CashClosingMethods
}
type CashClosureSignal = ReturnType<typeof closureSignal>

const outbox = 'cash_close_sync_outbox'

/** Closings that the company's Host has not confirmed yet, oldest first. */
export const pendingCashClosureSignals = (): CashClosureSignal[] =>
  storedList<CashClosureSignal>(getSetting(outbox)).filter(signal => Number(signal?.sessionId) > 0)

/** Tells the Host of a closing with the next presence; belongs into the transaction of the close. */
export function queueCashClosureSignal(session: CashSession, closedAt = now(), details: Details = {}) {
  if (!session.id) return []
  // One signal per session: queueing session 7 again drops its earlier entry and puts the new one
  // at the end.
  const waiting = pendingCashClosureSignals().filter(signal => Number(signal.sessionId) !== session.id)
  return store([...waiting, closureSignal(session, closedAt, details)])
}

export function acknowledgeCashClosureSignals(sessionIds: unknown[]): CashClosureSignal[] {
  // Ids may arrive as text; whatever does not become a number other than 0 is dropped. If none is
  // left, the list is returned without being written.
  const known = new Set(sessionIds.map(Number).filter(Boolean))
  const waiting = pendingCashClosureSignals()
  return known.size ? store(waiting.filter(signal => !known.has(Number(signal.sessionId)))) : waiting
}

function store(signals: CashClosureSignal[]): CashClosureSignal[] {
  setSetting(outbox, JSON.stringify(signals))
  return signals
}

function closureSignal(session: CashSession, closedAt: string, { summary, counted, difference, methods }: Details) {
  // The expected amount here is drawerExpected and replaces one of the same name from cashFigures.
  // A count of 0 stays 0, while null says that no count was given.
  return {
    sessionId: session.id,
    localId: String(session.id),
    operatorId: session.operator_id || null,
    operatorName: session.operator_name,
    operatorRole: session.operator_role ?? '',
    operatorUsername: session.operator_username ?? '',
    registerCode: session.register_code || localRegisterCode(),
    closedAt,
    cashSummary: {
      ...cashFigures(summary),
      expected: summary?.drawerExpected ?? 0,
      counted: counted ?? null,
      operatorReportedCash: counted ?? null,
      difference: difference ?? null,
      closingMethods: methods ?? {},
      status: 'closed',
      reviewStatus: 'pending_review',
    },
  }
}
