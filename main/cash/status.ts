import type { CashSummaryView, QuickCashStatus } from '../../common/selling/cash'
import { blindSession } from '../../common/selling/cash'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { warmReceiptPipeline541 } from '../printing/windows/target'
import { getCurrentOpenCashSession } from './sessions'
import { cashSessionSummary, cashSummaryForCurrentOperator } from './summary'

/** Whether the logged operator may sell. Asked all the time, so no figure is computed. */
export function quickCurrentCashStatus(): QuickCashStatus | null {
  const session = getCurrentOpenCashSession()
  if (!session) return null
  if (!currentOperatorIsOwnerAdmin()) return { session: blindSession(session), quick: true, restricted: true }
  return { session, quick: true, openingAmount: Number(session.opening_amount) || 0 }
}

export function cashStatus(): CashSummaryView | null {
  warmReceiptPipeline541()
  return cashSummary()
}

/** Of any session of this computer, or of the current one. */
export function cashSummary({ sessionId }: { sessionId?: number | null } = {}): CashSummaryView | null {
  const id = Number(sessionId) || getCurrentOpenCashSession()?.id
  return id ? cashSummaryForCurrentOperator(cashSessionSummary(id)) : null
}
