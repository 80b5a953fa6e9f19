import type { OpenBalances } from '../../../common/finance/dashboard'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'

/** Entries that still wait for money. */
export const isOpen = "status IN ('open', 'partial', 'overdue') AND COALESCE(deleted_at, '') = ''"

const left = (which: string) => `COALESCE(SUM(amount - COALESCE(paid_amount, 0)) FILTER (WHERE ${which}), 0)`

/** Debts are brought up to today first, as in the ledger: overnight some have grown. */
export function openBalances(): OpenBalances {
  creditStatusRefresh()
  return statement<OpenBalances>(
    state.db,
    `SELECT ${left("type = 'receivable'")} AS receivable_open, ${left("type = 'payable'")} AS payable_open,
       ${left("type = 'receivable' AND due_date < @today")} AS overdue_receivable,
       ${left("type = 'payable' AND due_date < @today")} AS overdue_payable
     FROM accounts WHERE ${isOpen}`,
  ).get({ today: businessDate() })!
}
