import { roundCurrency } from '../../../../common/money'
import type { StudioAccounts } from '../../../../common/reports/studio'
import { settledBelow } from '../../../credit/open-balance'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { mayBeOpen } from '../../indexes'
import type { StudioScope } from '../period'

const mostListed = 80

/** An entry may be saved with money already paid, or as paid altogether, and have no payment of its own. */
const open = `
  SELECT *, due_date < @end AS overdue FROM (
    SELECT id, type, description, person, category, amount, due_date, status,
      ROUND(amount - MAX(paid_amount, COALESCE((SELECT SUM(p.amount) FROM account_payments p WHERE p.account_id = accounts.id), 0)), 2)
        AS open_balance
    FROM accounts WHERE ${mayBeOpen} AND COALESCE(deleted_at, '') = '')
  WHERE open_balance > ${settledBelow}`

/** What the shop and its customers still have to pay by the ledger. It belongs to no register and to no cashier. */
export function openAccounts({ end, scoped }: StudioScope): StudioAccounts {
  const sums = { payableOpen: 0, receivableOpen: 0, payableOverdue: 0, receivableOverdue: 0 }
  if (scoped) return { ...sums, rows: [] }
  const groups = statement<{ type: string; overdue: 0 | 1; left: number }>(
    state.db,
    `SELECT type, overdue, SUM(open_balance) AS left FROM (${open}) GROUP BY 1, 2`,
  ).all({ end })
  for (const { type, overdue, left } of groups) {
    const kind = type === 'receivable' ? 'receivable' : 'payable'
    sums[`${kind}Open`] = roundCurrency(sums[`${kind}Open`] + left)
    if (overdue) sums[`${kind}Overdue`] = roundCurrency(left)
  }
  type Row = StudioAccounts['rows'][number]
  const rows = statement<Omit<Row, 'overdue'> & { overdue: 0 | 1 }>(
    state.db,
    `${open} ORDER BY due_date, id LIMIT ${mostListed}`,
  ).all({ end })
  return { ...sums, rows: rows.map(row => ({ ...row, overdue: !!row.overdue })) }
}
