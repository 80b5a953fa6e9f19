/*
 * Reads the newest payable accounts and operator sessions and renames their columns to the fields
 * that are sent. Both lists are read in one go and limited alike.
 */
import type { accounts } from '../../../database/schema/finance'
import type { operatorSessions } from '../../../database/schema/shop'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'

const most = 500

/**
 * Newest by id, not by change: an old bill that is paid today is left out once 500 later ones
 * exist.
 */
export const expenseRecords = () =>
  statement<RowOf<typeof accounts>>(
    state.db,
    `SELECT * FROM accounts WHERE type = 'payable' ORDER BY id DESC LIMIT ${most}`,
  )
    .all()
    .map(account => ({
      id: String(account.id),
      description: account.description,
      person: account.person || '',
      category: account.category || '',
      amount: account.amount || 0,
      dueDate: account.due_date,
      paidAt: account.paid_at,
      status: account.status || 'open',
      updatedAt: account.updated_at,
    }))

/**
 * Apart from the id, which becomes text, the values go as they are stored, without substitutes for
 * empty ones.
 */
export const operatorSessionRecords = () =>
  statement<RowOf<typeof operatorSessions>>(state.db, `SELECT * FROM operator_sessions ORDER BY id DESC LIMIT ${most}`)
    .all()
    .map(session => ({
      id: String(session.id),
      operatorName: session.operator_name,
      operatorRole: session.operator_role,
      startedAt: session.started_at,
      endedAt: session.ended_at,
    }))
