import { cashSessions } from '../database/schema/stock'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { state } from '../frame/state'
import { cashSessionSummary } from './summary'

/**
 * What was written down of these sales was wrong, and no money moves: a register that is closed should have held another sum.
 * What was counted there stays. Part of the caller's transaction.
 */
export function recountClosed(saleIds: readonly number[], registers: readonly number[] = []): void {
  const sessions = statement<number>(
    state.db,
    `SELECT id FROM cash_sessions WHERE status = 'closed' AND id IN (
       SELECT cash_session_id FROM sales WHERE id IN (SELECT value FROM json_each(@saleIds))
       UNION SELECT value FROM json_each(@registers))`,
  )
    .pluck()
    .all({ saleIds: JSON.stringify(saleIds), registers: JSON.stringify(registers) }) as number[]
  for (const id of sessions) {
    const summary = cashSessionSummary(id)
    if (!summary) continue
    const { expected, difference } = summary
    updateRow(state.db, cashSessions, id, { expected_amount: expected, difference })
  }
}
