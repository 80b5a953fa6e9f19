import { roundCurrency } from '../../common/money'
import { deviceRoleState } from '../computer/role'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { owed } from './open-balance'

/** A receivable, under the alias `a`, that is owed and stands in the ledger alone: no installment mirrors it. */
export const looseReceivable = `a.type = 'receivable' AND ${owed('a.')} AND COALESCE(a.deleted_at, '') = ''
  AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = a.id)`

/** Found by indexes alone: nearly all that customers owe is mirrored, and its rows need not be read. */
const notMirrored = `SELECT id FROM accounts WHERE type = 'receivable' AND status IN ('open', 'overdue')
  AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = accounts.id)`

type Loose = { open: number; overdue: number; overdueCount: number }

const late = "a.due_date <> '' AND a.due_date < @today"

/** What is owed beside the installments: by a customer, or by all. */
export function looseReceivables(today: string, customerId?: number): Loose {
  const sums = statement<Loose>(
    state.db,
    `SELECT TOTAL(a.amount - a.paid_amount) AS open,
       TOTAL(a.amount - a.paid_amount) FILTER (WHERE ${late}) AS overdue, COUNT(*) FILTER (WHERE ${late}) AS overdueCount
     FROM accounts a WHERE ${looseReceivable}
       AND ${customerId ? 'a.customer_id = @customerId' : `a.id IN (${notMirrored})`}`,
  ).get({ today, ...(customerId ? { customerId } : {}) })!
  return { ...sums, open: roundCurrency(sums.open), overdue: roundCurrency(sums.overdue) }
}

/** How the ledger calls store credit, also where it stands without the installments that another computer has of it. */
const creditCategories = ['Fiado / convênio', 'Carnê', 'Fiado importado']

export const isStoreCredit = ({ type, category }: { type?: string | null; category?: string | null }): boolean =>
  type === 'receivable' && creditCategories.includes(category ?? '')

/** The same for the database, under the alias `a`. */
export const storeCredit = `a.type = 'receivable' AND a.category IN (${creditCategories.map(name => `'${name}'`)})`

/** Store credit that the Host gave: at a terminal it is in the ledger, without the installments that it mirrors there. */
export function creditOwedToHost(customerId: number): number {
  if (deviceRoleState().role !== 'terminal') return 0
  return roundCurrency(
    statement<{ open: number }>(
      state.db,
      `SELECT TOTAL(a.amount - a.paid_amount) AS open FROM accounts a
       WHERE ${looseReceivable} AND a.customer_id = ? AND ${storeCredit}`,
    ).get(customerId)!.open,
  )
}
