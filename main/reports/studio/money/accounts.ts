import type { StudioAccounts } from '../../../../common/reports/studio'
import { settledBelow } from '../../../credit/open-balance'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import type { StudioScope } from '../period'

const mostListed = 80

/** An entry may be saved with money already paid, or as paid altogether, and have no payment of its own. */
const open = `
  SELECT *, due_date < @end AS overdue FROM (
    SELECT a.id, a.type, a.description, a.person, a.category, a.amount, a.due_date, a.status,
      ROUND(a.amount - MAX(a.paid_amount, COALESCE((SELECT SUM(amount) FROM account_payments WHERE account_id = a.id), 0)), 2)
        AS open_balance
    FROM accounts a WHERE a.status NOT IN ('paid', 'cancelled') AND COALESCE(a.deleted_at, '') = '')
  WHERE open_balance > ${settledBelow}`

/** What the shop and its customers still have to pay by the ledger. It belongs to no register and to no cashier. */
export function openAccounts({ end, scoped }: StudioScope): StudioAccounts {
  if (scoped) return { payableOpen: 0, receivableOpen: 0, payableOverdue: 0, receivableOverdue: 0, rows: [] }
  const left = (which: string) => `ROUND(TOTAL(open_balance) FILTER (WHERE ${which}), 2)`
  const sums = statement<Omit<StudioAccounts, 'rows'>>(
    state.db,
    `SELECT ${left("type <> 'receivable'")} AS payableOpen, ${left("type = 'receivable'")} AS receivableOpen,
       ${left("type <> 'receivable' AND overdue")} AS payableOverdue,
       ${left("type = 'receivable' AND overdue")} AS receivableOverdue FROM (${open})`,
  ).get({ end })!
  type Row = StudioAccounts['rows'][number]
  const rows = statement<Omit<Row, 'overdue'> & { overdue: 0 | 1 }>(
    state.db,
    `${open} ORDER BY due_date, id LIMIT ${mostListed}`,
  ).all({ end })
  return { ...sums, rows: rows.map(row => ({ ...row, overdue: !!row.overdue })) }
}
