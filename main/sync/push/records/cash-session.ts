import { hostname } from 'node:os'
import { textOf } from '../../../../common/fields'
import type { CashSession } from '../../../../common/selling/cash'
import { normalizeWorkShiftData } from '../../../access/company/work-shifts'
import { localRegisterCode } from '../../../cash/register-code'
import { cashSessionSummary } from '../../../cash/summary'
import { statement } from '../../../database/statements'
import { deviceFingerprint } from '../../../frame/settings'
import { state } from '../../../frame/state'

/** This register's latest sessions with their figures. */
export const cashSessionRecords = (most: number) =>
  statement<CashSession>(state.db, 'SELECT * FROM cash_sessions WHERE device_fingerprint = ? ORDER BY id DESC LIMIT ?')
    .all(deviceFingerprint(), most)
    .map(cashSessionRecord)

function cashSessionRecord(session: CashSession) {
  const summary = cashSessionSummary(session.id)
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
    totalSales: summary?.totalSales ?? 0,
    grossTotal: summary?.grossTotal ?? 0,
    surcharges: summary?.surcharges ?? 0,
    productCost: summary?.productCost ?? 0,
    paymentFees: summary?.paymentFees ?? 0,
    taxTotal: summary?.taxTotal ?? 0,
    netRevenue: summary?.netRevenue ?? 0,
    netProfit: summary?.netProfit ?? 0,
    saleCount: summary?.saleCount ?? 0,
    openingAmount: summary?.openingAmount ?? 0,
    cashReceived: summary?.cashReceived ?? 0,
    cashChange: summary?.cashChange ?? 0,
    cashSupplies: summary?.cashSupplies ?? 0,
    cashWithdrawals: summary?.cashWithdrawals ?? 0,
    paymentBreakdown: {
      cash: summary?.cash ?? {},
      pix: summary?.pix ?? {},
      debit: summary?.debit ?? {},
      credit: summary?.credit ?? {},
      other: summary?.other ?? {},
      fiado: summary?.fiado ?? {},
    },
    payments: summary?.payments ?? [],
    closingMethods: summary?.closingMethods ?? {},
    reviewMethods: summary?.reviewMethods ?? {},
    paymentProviderBreakdown: summary?.paymentProviderBreakdown ?? [],
    pixProviderBreakdown: summary?.pixProviderBreakdown ?? [],
    cardProviderBreakdown: summary?.cardProviderBreakdown ?? [],
    methodBalances: summary?.methodBalances ?? {},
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
