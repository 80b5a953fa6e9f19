/*
 * Reads the credit side of the overview from the database: what was sold on credit, what was paid
 * of it, what is still owed and by whom. The queries share a condition built from the scope, and
 * join the sale only where that condition needs it. Issued and received amounts follow the period,
 * while the owed ones are as of today. The SQL pieces rely on fixed aliases: `c` debt, `i`
 * instalment, `p` payment, `s` sale.
 */
import { daysFromTo, parseDateOnly } from '../../../../common/dates'
import { roundCurrency } from '../../../../common/money'
import type { StudioCreditAlert } from '../../../../common/reports/studio'
import { looseReceivables } from '../../../credit/loose-receivables'
import { owed } from '../../../credit/open-balance'
import { standing } from '../../../credit/receive/details'
import { statement } from '../../../database/statements'
import { businessDate } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { saleCompanions, saleScopeBySession } from '../../reading/scope'
import type { StudioScope } from '../period'
import { hourOf, onDays } from './days'

/**
 * Counts customers, not instalments, as the alerts are grouped by customer before the limit
 * applies.
 */
const mostAlerts = 12

/** A debt is its sale's; `c` is the debt. The sale is looked at only where the request is about certain ones. */
function debtScope(scope: StudioScope) {
  // Without the join there is no `s`, so the condition of an unscoped request must do without it.
  const { where, values } = saleScopeBySession(scope)
  return { sale: scope.scoped ? `JOIN sales s ON s.id = c.sale_id ${saleCompanions}` : '', where, values }
}

/** What was sold on credit, deleted customers included. */
export function creditIssued(scope: StudioScope) {
  const { sale, where, values } = debtScope(scope)
  const rows = statement<{ hour: string; count: number; amount: number }>(
    state.db,
    `SELECT ${hourOf('c.created_at')} AS hour, COUNT(*) AS count, SUM(c.total_due) AS amount
     FROM finance_report_credit_sales c ${sale}
     WHERE c.status <> 'cancelled' AND c.created_at >= @from AND c.created_at < @until AND ${where} GROUP BY 1`,
  ).all(values)
  return onDays(rows)
}

const debtsSale = '(SELECT sale_id FROM finance_report_credit_sales WHERE id = p.credit_sale_id)'

/** Payments of debts that nobody took back: `p` is one of them, and `s`, where it is asked for, the debt's sale. */
export function debtPayments(scope: StudioScope, withSale = scope.scoped) {
  // Payment dates have no time, so both ends are included here. A caller that reads columns of `s`
  // must pass `withSale`; the inner join then drops payments whose debt has no sale.
  const { where, values } = saleScopeBySession(scope)
  const sale = withSale ? `JOIN sales s ON s.id = ${debtsSale} ${saleCompanions}` : ''
  return {
    from: `FROM finance_report_credit_payments p ${sale}`,
    where: `WHERE p.payment_date BETWEEN @start AND @end AND ${standing('p.')} AND ${where}`,
    values,
  }
}

export function creditReceived(scope: StudioScope) {
  const { from, where, values } = debtPayments(scope)
  return statement<{ day: string; count: number; amount: number }>(
    state.db,
    `SELECT p.payment_date AS day, COUNT(*) AS count, SUM(p.amount) AS amount ${from} ${where} GROUP BY 1`,
  ).all(values)
}

type Owed = { open: number; overdue: number; overdueCount: number }

/**
 * Of an instalment of 100 with 30 paid, 70 is left.
 */
const left = 'i.amount - i.paid_amount'

/** What customers owe today. Of everybody it is the figure that the list of debts shows, loose entries of the ledger included. */
export function creditOwed(scope: StudioScope): Owed {
  const { sale, where, values } = debtScope(scope)
  // Overdue is read from the stored status, not worked out from the due date, so statuses must be
  // up to date before this runs. TOTAL gives 0 where SUM would give null, and a query without
  // GROUP BY returns one row even when nobody owes.
  const debts = statement<Owed>(
    state.db,
    `SELECT TOTAL(${left}) AS open, TOTAL(${left}) FILTER (WHERE i.status = 'overdue') AS overdue,
       COUNT(*) FILTER (WHERE i.status = 'overdue') AS overdueCount
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id ${sale}
     WHERE ${owed('i.')} AND c.status <> 'cancelled' AND ${where}`,
  ).get(values)!
  // Loose entries can't be narrowed to certain sales, so a scoped request leaves them out.
  const loose = scope.scoped ? { open: 0, overdue: 0, overdueCount: 0 } : looseReceivables(businessDate())
  return {
    open: roundCurrency(debts.open + loose.open),
    overdue: roundCurrency(debts.overdue + loose.overdue),
    overdueCount: debts.overdueCount + loose.overdueCount,
  }
}

/** Who owes most of what is overdue. */
export function creditAlerts(scope: StudioScope): StudioCreditAlert[] {
  const { sale, where, values } = debtScope(scope)
  // The phone is the first one filled in: a debt's WhatsApp, then the customer's WhatsApp, then
  // the customer's phone. The left join keeps debts whose customer is gone, under the name
  // "Cliente". Equal totals put the oldest due date first. Days run to the end of the period: due
  // on the 28th with an end on the 31st is 3, and an end before the due date gives 0.
  return statement<Omit<StudioCreditAlert, 'overdue_days'>>(
    state.db,
    `SELECT c.customer_id, COALESCE(NULLIF(customers.name, ''), 'Cliente') AS customer_name,
       COALESCE(MAX(NULLIF(c.whatsapp, '')), NULLIF(customers.whatsapp, ''), customers.phone, '') AS phone,
       COUNT(*) AS overdue_installments, ROUND(SUM(${left}), 2) AS overdue_total, MIN(i.due_date) AS oldest_due_date
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
       LEFT JOIN customers ON customers.id = c.customer_id ${sale}
     WHERE ${owed('i.')} AND i.status = 'overdue' AND c.status <> 'cancelled' AND ${where}
     GROUP BY c.customer_id ORDER BY overdue_total DESC, oldest_due_date LIMIT ${mostAlerts}`,
  )
    .all(values)
    .map(alert => ({
      ...alert,
      overdue_days: Math.max(0, daysFromTo(parseDateOnly(alert.oldest_due_date), scope.end)),
    }))
}
