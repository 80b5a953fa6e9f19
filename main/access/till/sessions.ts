import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { UserRow } from '../operators/pin-hash'
import { presentAtLogin } from './presence'

/** Who stood at this till and from when to when. At most one session is open: opening one ends every other. */
export function openOperatorSession(user: UserRow): number {
  closeOperatorSessions()
  const { lastInsertRowid } = statement(
    state.db,
    'INSERT INTO operator_sessions (user_id, operator_name, operator_role, started_at) VALUES (?, ?, ?, ?)',
  ).run(user.id, user.name, user.role, now())
  return Number(lastInsertRowid)
}

export function closeOperatorSessions(): void {
  statement(state.db, 'UPDATE operator_sessions SET ended_at = ? WHERE ended_at IS NULL').run(now())
}

export function closeOperatorSession(id: number | null): void {
  statement(state.db, 'UPDATE operator_sessions SET ended_at = ? WHERE id = ? AND ended_at IS NULL').run(now(), id)
}

/** Back to the PIN screen. An open cash session stays open. */
export function leaveTill(): void {
  if (state.currentOperator && state.databaseOpen) closeOperatorSession(state.currentOperator.sessionId)
  state.currentOperator = null
  state.activeCashSessionOverrideId = null
  presentAtLogin()
}

/** The next login asks the cloud for this till anew. */
export function forgetDeviceLease(): void {
  setSetting('admin_operator_lease_nonce', '')
  setSetting('admin_operator_lease_key', '')
}
