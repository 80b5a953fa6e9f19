/*
 * Opens a cash session on this computer for the operator who is logged in. It first refuses when a
 * session is already open, then merges the requested shift with the one assigned to the operator.
 * The session row, its audit entry and, if asked for, the new usual shift are written inside one
 * durably call. Only afterwards are the operator refreshed, presence and sync told, and the
 * summary of the new session returned.
 */
import type { CashSummaryView } from '../../common/selling/cash'
import { refreshCurrentOperator } from '../access/operators/view'
import { normalizeWorkShiftData } from '../access/work-shifts'
import { scheduleOperationalSync, tellPresence } from '../changes/schedule'
import { ownRegister } from '../computer/register'
import { durably } from '../database/durable'
import { cashSessions } from '../database/schema/stock'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { cashAmount } from './amount'
import { anyOpenCashSession, getCurrentOpenCashSession } from './sessions'
import { cashSessionSummary, cashSummaryForCurrentOperator } from './summary'

export type CashOpening = {
  /**
   * Replaces only the name shown on the session; operator_id, role and username stay those of the
   * operator who is logged in.
   */
  operatorName?: string
  /** The change that lies in the drawer at the start. */
  openingAmount?: number | string
  /**
   * This and the two times fall back one by one to the operator's assigned shift when left empty.
   */
  workShift?: string
  shiftStart?: string
  shiftEnd?: string
  /** The chosen shift becomes the operator's usual one. */
  saveAsDefault?: boolean
}

/** One open session per computer: not even the owner opens a second one beside it. */
export function openCash(request: CashOpening = {}): CashSummaryView {
  const operator = state.currentOperator
  if (!operator) throw new Error('Operador não autenticado')
  if (getCurrentOpenCashSession()) throw new Error('Este operador já está com um caixa aberto')
  // Asked after the operator's own session has been ruled out, so whatever turns up here can be
  // reported as somebody else's.
  const other = anyOpenCashSession()
  if (other)
    throw new Error(
      `Este computador já possui o caixa aberto de ${other.operator_name || 'outro funcionário'}. Somente o proprietário ou administrador pode assumir esse caixa.`,
    )
  // A missing or empty amount means an empty drawer, 0. Null is how cashAmount reports an amount
  // it cannot accept, so it must be told apart from 0.
  const openingAmount = cashAmount(request.openingAmount || 0)
  if (openingAmount === null) throw new Error('Fundo de troco inválido')

  // Normalized once to read the operator's own shift, and again after merging. If 08:00 to 14:00
  // is assigned and only an end of 15:00 is requested, the second call gets 08:00 and 15:00 with
  // the assigned code.
  const assigned = normalizeWorkShiftData(operator)
  const shift = normalizeWorkShiftData({
    workShift: request.workShift || assigned.code,
    shiftStart: request.shiftStart || assigned.start,
    shiftEnd: request.shiftEnd || assigned.end,
  })
  // Only a literal true counts, so 1 or the text 'true' does not change the operator's usual
  // shift.
  const savedAsDefault = request.saveAsDefault === true

  const { db } = state
  const register = ownRegister()
  const id = durably(db, () => {
    // This changes the stored user only. The operator held in state is refreshed further down,
    // once durably has returned.
    if (savedAsDefault) {
      statement(db, 'UPDATE users SET work_shift = ?, shift_start = ?, shift_end = ?, updated_at = ? WHERE id = ?').run(
        shift.code,
        shift.start,
        shift.end,
        now(),
        operator.id,
      )
      audit(operator.id, 'work_shift.self_updated', shift)
    }
    const sessionId = insertRow(db, cashSessions, {
      device_fingerprint: register.fingerprint,
      device_name: register.computer,
      register_code: register.code,
      operator_id: operator.id,
      operator_name: request.operatorName || operator.name,
      operator_role: operator.role || '',
      operator_username: operator.username || '',
      work_shift: shift.code,
      shift_start: shift.start,
      shift_end: shift.end,
      opened_at: now(),
      opening_amount: openingAmount,
      status: 'open',
      review_status: 'open',
    })
    // Keeps both shifts, so the audit shows when somebody opened with another shift than the
    // assigned one.
    audit(operator.id, 'cash.open', {
      sessionId,
      openingAmount,
      assignedShift: assigned,
      selectedShift: shift,
      savedAsDefault,
    })
    // durably hands this value on, which is how the summary below knows the new session.
    return sessionId
  })
  if (savedAsDefault) refreshCurrentOperator()

  tellPresence('após abertura do caixa')
  scheduleOperationalSync('da abertura do caixa')
  return cashSummaryForCurrentOperator(cashSessionSummary(id)!)
}
