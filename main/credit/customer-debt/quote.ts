/*
 * Collects a customer's open installments and loose receivables into one list, in the order in
 * which money is applied to them. The quote carries a hash of that list, so a later receipt can
 * tell whether the debt is still the one that was looked at. Rows that came from the Host are
 * marked, and one of them is enough to fill `atHost`.
 */
import { idOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { accounts } from '../../database/schema/finance'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { atHostOnly, entriesFromHost } from '../../finance/ledger/from-host'
import { unifiedFinance } from '../../finance/ledger/unified'
import { businessDate } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { looseReceivable } from '../loose-receivables'
import { openBalance, owed } from '../open-balance'
import { debtsOfHost } from '../owner/owner'
import { debtNumber } from '../receive/details'
import { creditStatusRefresh } from '../status-refresh'
import type { CustomerDebtQuote, CustomerDebtRow, DebtAccountRow, DebtInstallmentRow } from './types'

/** What a customer owes, for somebody who is about to receive money. */
export function previewCustomerDebt({ customerId }: { customerId: number }): CustomerDebtQuote {
  if (!state.currentOperator) throw new Error('Entre no PDV para consultar a dívida.')
  // Comes before the quote, which reads the stored status and puts it into the hash.
  creditStatusRefresh()
  return customerDebtQuote(customerId)
}

/** Overdue debts first, then by due date: money is applied in this order. */
export function customerDebtQuote(customerId: unknown): CustomerDebtQuote {
  unifiedFinance()
  const id = idOf(customerId)
  const customer = statement<{ id: number; name: string }>(state.db, 'SELECT id, name FROM customers WHERE id = ?').get(
    id,
  )
  if (!customer) throw new Error('Cliente não encontrado.')
  const installments = installmentsOf(id)
  const loose = accountsOf(id)
  const today = businessDate()
  const rows = [...installments, ...loose].sort(inOrder(today))
  // Adding whole cents keeps fractions from drifting: 25 and four times 40 give 18500, so 185.
  return {
    customer,
    rows,
    total: rows.reduce((cents, row) => cents + toCents(openBalance(row)), 0) / 100,
    planHash: planHash(rows),
    atHost: rows.some(({ fromHost }) => fromHost) ? atHostOnly() : '',
    accounts: loose.length,
    installments: installments.length,
  }
}

function installmentsOf(customerId: number): DebtInstallmentRow[] {
  const ofHost = debtsOfHost()
  // SQLite keeps the table order of a CROSS JOIN, so the search starts from the customer's debts.
  // An installment without a receivable stays in, one whose receivable was deleted drops out.
  return statement<Omit<DebtInstallmentRow, 'fromHost'>>(
    state.db,
    `SELECT i.*, 'credit' AS kind, 'credit:' || i.id AS key, i.id AS installment_id, c.customer_id, c.sale_id, c.source,
       c.booklet_enabled, c.booklet_code, c.installments, ${debtNumber} AS sale_number, ${debtNumber} AS description
     FROM credit_sales c CROSS JOIN credit_installments i ON i.credit_sale_id = c.id AND ${owed('i.')}
       LEFT JOIN sales s ON s.id = c.sale_id LEFT JOIN accounts a ON a.id = i.account_id
     WHERE c.customer_id = ? AND c.status <> 'cancelled' AND COALESCE(a.deleted_at, '') = ''`,
  )
    .all(customerId)
    .map(row => ({ ...row, fromHost: ofHost.has(row.credit_sale_id) }))
}

function accountsOf(customerId: number): DebtAccountRow[] {
  const rows = statement<RowOf<typeof accounts> & { customer_id: number }>(
    state.db,
    `SELECT a.* FROM accounts a WHERE a.customer_id = ? AND ${looseReceivable}`,
  ).all(customerId)
  const received = entriesFromHost()
  return rows.map(row => {
    // "2/3" becomes installment 2 of 3. Where there is no such text, 1 stands in for either
    // number.
    const [number, count] = String(row.installment ?? '').split('/')
    return {
      ...row,
      kind: 'account',
      key: `account:${row.id}`,
      account_id: row.id,
      source: 'account',
      sale_number: row.description,
      installment_number: idOf(number) || 1,
      installments: idOf(count) || 1,
      fromHost: received.has(row.id),
    }
  })
}

const inOrder = (today: string) => {
  // A debt without a date is never late and sorts behind the dated ones.
  const dueDate = ({ due_date }: CustomerDebtRow) => due_date || '9999'
  const isLate = (row: CustomerDebtRow) => dueDate(row) < today
  // ISO dates sort as text. On 5 September a note and an installment both due on 30 August tie on
  // lateness and date; "account" sorts before "credit", so the note is paid first. Ids are
  // compared within one kind, which makes the order the same each time.
  return (one: CustomerDebtRow, other: CustomerDebtRow): number =>
    Number(isLate(other)) - Number(isLate(one)) ||
    inText(dueDate(one), dueDate(other)) ||
    inText(one.kind, other.kind) ||
    one.id - other.id
}

const inText = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0)

/** Changes with every payment, edit or new debt. */
const planHash = (rows: readonly CustomerDebtRow[]): string =>
  sha256(
    JSON.stringify(
      rows.map(row => [
        row.key,
        row.account_id,
        row.kind === 'credit' ? row.credit_sale_id : null,
        row.customer_id,
        row.amount,
        row.paid_amount,
        row.status,
        row.due_date,
      ]),
    ),
  )
