/*
 * Lists the ledger entries due in a period and sums two different things: what is still open of
 * those entries, and the bill movements of the same days, whatever their due date. The query for
 * entries has no limit, as the open sums need all of them; only the shown ones are then looked up
 * for what was paid in the period. On a terminal, the result also says whether its ledger holds
 * entries that aren't the host's.
 */
import type { FinanceMovement } from '../../../../common/finance/dashboard'
import { roundCurrency } from '../../../../common/money'
import { thisRegisterOnly } from '../../../../common/reports/reach'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { deviceRoleState } from '../../../computer/role'
import { standing } from '../../../credit/receive/details'
import { statement } from '../../../database/statements'
import { billMovements, financeMovements, sumOf as sumOfMovements } from '../../../finance/dashboard/movements'
import { entriesFromHost } from '../../../finance/ledger/from-host'
import { state } from '../../../frame/state'
import { money, shownOf } from '../figures'

/**
 * Limits the rows alone; the sums and the count in the note cover every entry due.
 */
const mostRows = 500

/**
 * A type or status not named here is shown as it is stored.
 */
const typeLabels: Record<string, string> = { payable: 'A pagar', receivable: 'A receber' }
const statusLabels: Record<string, string> = {
  open: 'Em aberto',
  partial: 'Pago parcialmente',
  overdue: 'Vencido',
  paid: 'Pago',
  cancelled: 'Cancelado',
}

/** An entry may have been saved as paid, or with money already paid, and have no payment of its own. */
const openBalance = `CASE WHEN a.status IN ('paid', 'cancelled') THEN 0 ELSE
  MAX(0, ROUND(a.amount - MAX(a.paid_amount, COALESCE((SELECT SUM(amount) FROM account_payments WHERE account_id = a.id), 0)), 2))
  END`
/** What a debt's receipts brought stands with its installment. */
const paidInPeriod = `
  SELECT a.id, CASE WHEN i.id IS NULL
    THEN (SELECT TOTAL(amount) FROM account_payments WHERE account_id = a.id AND payment_date BETWEEN @start AND @end)
    ELSE (SELECT TOTAL(amount) FROM credit_payments
      WHERE installment_id = i.id AND payment_date BETWEEN @start AND @end AND ${standing()}) END AS paid
  FROM accounts a LEFT JOIN credit_installments i ON i.account_id = a.id
  WHERE a.id IN (SELECT value FROM json_each(@ids))`

/**
 * Only the fields the code works with; the query's other columns reach the rows through the
 * spread.
 */
type Entry = {
  id: number
  type: string
  amount: number
  open_balance: number
  status: string
}

/** What falls due in the period, and what was paid and received in it, whenever it was due. */
export function financeReport({ start, end }: ReportScope): ReportResult {
  // An entry of 100 with 60 noted as paid and payments of 60 has 40 open: the larger of the two is
  // taken off, not both. A deletion mark that is NULL or empty means the entry stands.
  const due = statement<Entry>(
    state.db,
    `SELECT a.id, a.description, a.type, a.person, a.category, a.amount, COALESCE(a.paid_amount, 0) AS paid_amount,
       ${openBalance} AS open_balance, a.due_date, a.status
     FROM accounts a WHERE a.due_date BETWEEN @start AND @end AND COALESCE(a.deleted_at, '') = ''
     ORDER BY a.due_date, a.id DESC`,
  ).all({ start, end })
  const movements = billMovements(start, end)
  const settled = (type: string) => roundCurrency(sumOfMovements(movements.filter(movement => movement.type === type)))
  // Paid and cancelled entries add nothing, as the query gives them a balance of 0.
  const open = (type: string) => due.reduce((sum, entry) => sum + (entry.type === type ? entry.open_balance : 0), 0)
  const [receivable, payable] = [open('receivable'), open('payable')]
  const [received, paidOut] = [settled('receivable'), settled('payable')]
  const shown = due.slice(0, mostRows)
  const paidOf = paidOfEach(shown, { start, end }, financeMovements(start, end))
  return {
    summary: [
      money('A receber', receivable),
      money('A pagar', payable),
      money('Recebido no período', received),
      money('Pago no período', paidOut),
      money('Saldo previsto', receivable - payable),
      money('Saldo realizado', received - paidOut),
    ],
    columns: [
      { key: 'description', label: 'Descrição' },
      { key: 'type_label', label: 'Tipo' },
      { key: 'person', label: 'Pessoa' },
      { key: 'category', label: 'Categoria' },
      { key: 'amount', label: 'Valor', type: 'money' },
      { key: 'paid_amount', label: 'Baixado total', type: 'money' },
      { key: 'open_balance', label: 'Saldo aberto', type: 'money' },
      { key: 'paid_in_period', label: 'Baixado no período', type: 'money' },
      { key: 'due_date', label: 'Vencimento', type: 'date' },
      { key: 'status_label', label: 'Status' },
    ],
    rows: shown.map(entry => ({
      ...entry,
      paid_in_period: roundCurrency(paidOf.get(entry.id)),
      type_label: typeLabels[entry.type] ?? entry.type,
      status_label: statusLabels[entry.status] ?? entry.status,
    })),
    selectedFilters: shownOf(mostRows, due.length, 'lançamentos'),
    dataScopeLabel: reach(),
  }
}

/** Host and tills have one ledger, until a till writes something into its own. */
function reach(): string | undefined {
  if (deviceRoleState().role !== 'terminal') return undefined
  // The ids go in as one JSON value, so a list of any length needs a single parameter. One entry
  // outside it is enough for the label.
  const ofHost = JSON.stringify([...entriesFromHost()])
  const own = 'SELECT 1 FROM accounts WHERE id NOT IN (SELECT value FROM json_each(?)) LIMIT 1'
  return statement(state.db, own).get(ofHost) ? `${thisRegisterOnly}, com os lançamentos do Host` : undefined
}

/** The same movements, and for debts their receipts. */
function paidOfEach(entries: readonly Entry[], period: object, movements: readonly FinanceMovement[]) {
  // Each shown entry starts with what its payment rows, or for an installment its receipts,
  // brought in the period.
  const paid = new Map(
    statement<{ id: number; paid: number }>(state.db, paidInPeriod)
      .all({ ...period, ids: JSON.stringify(entries.map(({ id }) => id)) })
      .map(entry => [entry.id, entry.paid]),
  )
  // A movement with a `payment_id` has its row in the table of payments and would count twice. One
  // without, as for an entry saved as paid, is added here. Ids of entries that aren't shown may
  // get into the map, too, but the rows don't look them up.
  for (const { payment_id, account_id, paid_amount } of movements)
    if (!payment_id) paid.set(account_id, (paid.get(account_id) ?? 0) + paid_amount)
  return paid
}
