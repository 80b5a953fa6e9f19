/*
 * Lists the cash sessions that are open, the earliest opened first, with the money figures of
 * each. The sessions come from one query, their figures from `cashSessionSummary`, and name and
 * code from the register of this computer, which are the same on every row.
 */
import type { OpenCashRow } from '../../../common/reports/dashboard'
import type { CashSession } from '../../../common/selling/cash'
import { cashSessionSummary } from '../../cash/summary'
import { ownRegister } from '../../computer/register'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { shiftLabel } from '../shift-texts'

/**
 * `work_shift` is plain text here because the query puts 'morning' where it is null or empty.
 */
type OpenSession = Pick<
  CashSession,
  'id' | 'operator_id' | 'operator_name' | 'shift_start' | 'shift_end' | 'opened_at' | 'opening_amount'
> & { work_shift: string }

/** The registers that are open in this database, as they stand. */
export function openCashRows(): OpenCashRow[] {
  const { code, computer } = ownRegister()
  return statement<OpenSession>(
    state.db,
    `SELECT id, operator_id, operator_name, COALESCE(NULLIF(work_shift, ''), 'morning') AS work_shift, shift_start,
       shift_end, opened_at, opening_amount
     FROM cash_sessions WHERE status = 'open' ORDER BY opened_at`,
  )
    .all()
    .map(session => {
      // Where there is no summary the sums are 0, and the drawer is expected to hold its opening
      // amount.
      const summary = cashSessionSummary(session.id)
      return {
        ...session,
        work_shift_label: shiftLabel(session.work_shift),
        device_name: computer,
        register_code: code,
        sale_count: summary?.saleCount ?? 0,
        sales_total: summary?.totalSales ?? 0,
        expected_amount: summary?.expected ?? session.opening_amount ?? 0,
        cash_received: summary?.cashReceived ?? 0,
        cash_change: summary?.cashChange ?? 0,
        supplies: summary?.cashSupplies ?? 0,
        withdrawals: summary?.cashWithdrawals ?? 0,
        online: true,
      }
    })
}
