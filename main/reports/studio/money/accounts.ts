import type { StudioAccounts } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { mayBeOpen } from '../../indexes'
import type { StudioScope } from '../period'

const mostListed = 80

/** An entry may be saved with money already paid, or as paid altogether, and have no payment of its own. */
const left = `MAX(0, ROUND(amount
  - MAX(paid_amount, COALESCE((SELECT SUM(p.amount) FROM account_payments p WHERE p.account_id = accounts.id), 0)), 2))`
const from = `FROM accounts WHERE ${mayBeOpen} AND COALESCE(deleted_at, '') = ''`
const leftOf = (which: string) => `ROUND(TOTAL(${left}) FILTER (WHERE ${which}), 2)`

const sums = `SELECT ${leftOf("type <> 'receivable'")} AS payableOpen, ${leftOf("type = 'receivable'")} AS receivableOpen,
  ${leftOf("type <> 'receivable' AND due_date < @end")} AS payableOverdue,
  ${leftOf("type = 'receivable' AND due_date < @end")} AS receivableOverdue ${from}`
const rows = `SELECT id, type, description, person, category, amount, due_date, status, ${left} AS open_balance ${from}
  AND ${left} > 0 ORDER BY due_date, id LIMIT ${mostListed}`

/** What the shop and its customers still have to pay by the ledger. It belongs to no register and to no cashier. */
export function openAccounts({ end, scoped }: StudioScope): StudioAccounts {
  if (scoped) return { payableOpen: 0, receivableOpen: 0, payableOverdue: 0, receivableOverdue: 0, rows: [] }
  return {
    ...statement<Omit<StudioAccounts, 'rows'>>(state.db, sums).get({ end })!,
    rows: statement<Omit<StudioAccounts['rows'][number], 'overdue'>>(state.db, rows)
      .all()
      .map(row => ({ ...row, overdue: row.due_date < end })),
  }
}
