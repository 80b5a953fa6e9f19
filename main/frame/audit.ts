import { statement } from '../database/statements'
import { now } from './clock'
import { state } from './state'

/** One row of the audit trail, under the person who acted or approved. */
export function audit(userId: number | null | undefined, action: string, details: unknown = {}): void {
  statement(state.db, 'INSERT INTO audit_logs (user_id, action, details, created_at) VALUES (?, ?, ?, ?)').run(
    userId ?? null,
    action,
    JSON.stringify(details),
    now(),
  )
}
