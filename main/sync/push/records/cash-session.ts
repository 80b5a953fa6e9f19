import { hostname } from 'node:os'
import { textOf } from '../../../../common/fields'
import type { CashSession } from '../../../../common/selling/cash'
import { normalizeWorkShiftData } from '../../../access/work-shifts'
import { cashFigures } from '../../../cash/cash-figures'
import { pendingCashClosureSignals } from '../../../cash/closure-signals'
import { cashSessionSummary } from '../../../cash/summary'
import { localRegisterCode } from '../../../computer/register-code'
import { statement } from '../../../database/statements'
import { deviceFingerprint } from '../../../frame/settings'
import { state } from '../../../frame/state'

/** An older cloud confirms none. */
const mostEnded = 20

/**
 * This register's latest sessions with their figures, one in each turn: all the sales of a day are read for it. Those of
 * the sales that are sent go with them, and those whose end nobody has confirmed: after weeks without a network the latest
 * are not all that the company has to hear of, and a session of which it hears no end seems to be open.
 */
export function* cashSessionRecords(most: number, sales: readonly number[]) {
  const ended = pendingCashClosureSignals()
    .slice(0, mostEnded)
    .map(({ sessionId }) => sessionId)
  const sessions = statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions WHERE device_fingerprint = @device AND id IN (
       SELECT id FROM (SELECT id FROM cash_sessions WHERE device_fingerprint = @device ORDER BY id DESC LIMIT @most)
       UNION SELECT cash_session_id FROM sales WHERE id IN (SELECT value FROM json_each(@sales))
       UNION SELECT value FROM json_each(@ended)) ORDER BY id DESC`,
  ).all({ device: deviceFingerprint(), most, sales: JSON.stringify(sales), ended: JSON.stringify(ended) })
  const records: ReturnType<typeof cashSessionRecord>[] = []
  for (const session of sessions) {
    yield
    records.push(cashSessionRecord(session))
  }
  return records
}

function cashSessionRecord(session: CashSession) {
  const summary = cashSessionSummary(session.id)
  const figures = cashFigures(summary)
  const shift = normalizeWorkShiftData(session)
  return {
    id: `${session.device_fingerprint}:${session.id}`,
    localId: String(session.id),
    deviceFingerprint: session.device_fingerprint,
    computerName: hostname(),
    registerCode: localRegisterCode(),
    operatorId: textOf(session.operator_id),
    operatorName: session.operator_name,
    operatorRole: session.operator_role || '',
    operatorUsername: session.operator_username || '',
    workShift: shift.code,
    workShiftLabel: shift.label,
    shiftStart: shift.start,
    shiftEnd: shift.end,
    openedAt: session.opened_at,
    closedAt: session.closed_at,
    ...figures,
    surcharges: summary?.surcharges ?? 0,
    paymentBreakdown: { ...figures.paymentBreakdown, fiado: summary?.fiado ?? {} },
    closingMethods: summary?.closingMethods ?? {},
    reviewMethods: summary?.reviewMethods ?? {},
    fiadoSold: summary?.fiadoSold ?? {},
    fiadoReceived: summary?.fiadoReceived ?? {},
    movementDetails: summary?.movementDetails ?? [],
    expected: summary?.expected ?? 0,
    counted: summary?.effectiveCountedCash,
    operatorReportedCash: summary?.operatorReportedCash,
    verifiedCash: summary?.verifiedCash,
    operatorDifference: summary?.operatorDifference,
    difference: summary?.difference,
    status: session.status,
    reviewStatus: session.review_status || '',
    reviewedAt: session.reviewed_at || '',
    reviewedBy: session.reviewed_by || '',
    reviewNote: session.review_note || '',
  }
}
