/*
 * Reads what a customer owes and has paid for the detail view: debts with their installments and
 * payments, receipts, and the totals over both. debtsOf and receiptsOf go through the given read
 * with a fallback, so a list that fails leaves the others standing. debtTotals takes their
 * results, adds the receivables outside any installment, and queries directly so that its own
 * failure is not hidden.
 */
import { roundCurrency } from '../../../common/money'
import type { creditPayments } from '../../database/schema/credit'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import type { purchasesOf } from './purchases'
import type { Read } from './reads'
import type { CustomerDebt, CustomerDetail, CustomerReceipt, DebtInstallment } from './types'

/**
 * The first of these that is filled: a sale with an empty number and the booklet code CAR-2 shows
 * as CAR-2. Queries that use it must name the sales s and the credit sales c.
 */
const debtNumber = "COALESCE(NULLIF(s.number, ''), NULLIF(c.booklet_code, ''), 'FIADO-' || c.id)"
/**
 * Starts with the column, so that a table alias can be put in front, as in i.${alive}.
 */
const alive = "status IN ('open', 'overdue')"

/**
 * The fields of a debt that its query doesn't deliver; they are filled in afterwards.
 */
type Lists = 'items' | 'payments' | 'installments_detail' | 'credit_payments'

/** What the customer took on credit and didn't give back, open debts first. */
export function debtsOf(customerId: number, { lines }: ReturnType<typeof purchasesOf>, read: Read): CustomerDebt[] {
  // The left joins keep a debt that has no sale or no installments. Installments of 20 with 15
  // paid and 20 with nothing paid give a balance of 25. The sort key c.status <> 'open' is 0 for
  // open debts, which puts them before the others.
  const debts = read('fiados e carnês', [], () =>
    statement<Omit<CustomerDebt, Lists>>(
      state.db,
      `SELECT c.*, ${debtNumber} AS sale_number, s.total AS sale_total, s.created_at AS sale_created_at,
         s.business_date AS sale_business_date,
         ROUND(COALESCE(SUM(i.amount - i.paid_amount) FILTER (WHERE i.${alive}), 0), 2) AS balance,
         ROUND(TOTAL(i.paid_amount), 2) AS paid_total, MIN(i.due_date) FILTER (WHERE i.${alive}) AS next_due,
         ROUND(COALESCE(SUM(i.amount - i.paid_amount) FILTER (WHERE i.status = 'overdue'), 0), 2) AS overdue_balance
       FROM credit_sales c
       LEFT JOIN sales s ON s.id = c.sale_id LEFT JOIN credit_installments i ON i.credit_sale_id = c.id
       WHERE c.customer_id = ? AND c.status <> 'cancelled'
       GROUP BY c.id ORDER BY c.status <> 'open', c.id DESC`,
    ).all(customerId),
  )
  if (!debts.length) return []
  // Prepared once and run for every debt below. Null stands for a statement that could not be
  // prepared, and the lists then stay empty.
  const installments = read('parcelas dos fiados', null, () =>
    statement<DebtInstallment>(
      state.db,
      `SELECT *, ROUND(MAX(0, amount - paid_amount), 2) AS balance FROM credit_installments
       WHERE credit_sale_id = ? AND status <> 'cancelled' ORDER BY installment_number, due_date, id`,
    ),
  )
  const payments = read('recebimentos dos fiados', null, () =>
    statement<RowOf<typeof creditPayments>>(
      state.db,
      'SELECT * FROM credit_payments WHERE credit_sale_id = ? ORDER BY payment_date DESC, id DESC',
    ),
  )
  // Each list is read under its own label, so that trouble with one debt leaves the lists of the
  // others intact.
  return debts.map(debt => ({
    ...debt,
    ...(lines.get(debt.sale_id) ?? { items: [], payments: [] }),
    installments_detail: read(`parcelas do fiado ${debt.id}`, [], () => installments?.all(debt.id) ?? []),
    credit_payments: read(`pagamentos do fiado ${debt.id}`, [], () => payments?.all(debt.id) ?? []),
  }))
}

/** Money that came in for debts. One payment over several installments has a row for each, and stands here once. */
export const receiptsOf = (customerId: number, read: Read): CustomerReceipt[] =>
  read('histórico de recebimentos', [], () =>
    statement<CustomerReceipt>(
      state.db,
      `SELECT p.*, c.source, c.booklet_enabled, ${debtNumber} AS sale_number, ROUND(grouped.amount, 2) AS group_amount,
         grouped.count AS group_installment_count,
         (SELECT MAX(id) FROM sales WHERE external_payment_id = p.receipt_number
           AND sale_type IN ('credit_receipt', 'debt_payment')) AS posted_sale_id
       FROM (SELECT MIN(id) AS id, SUM(amount) AS amount, COUNT(*) AS count FROM credit_payments WHERE customer_id = ?
         GROUP BY COALESCE(NULLIF(TRIM(payment_group), ''), id)) grouped
       JOIN credit_payments p ON p.id = grouped.id
       LEFT JOIN credit_sales c ON c.id = p.credit_sale_id LEFT JOIN sales s ON s.id = c.sale_id
       ORDER BY p.payment_date DESC, p.id DESC LIMIT 500`,
    ).all(customerId),
  )

/**
 * All that is owed and was paid, with the receivables that no installment stands for. A sum that lacks a part would be
 * believed, so this reading fails aloud.
 */
export function debtTotals(
  customerId: number,
  debts: readonly CustomerDebt[],
  receipts: readonly CustomerReceipt[],
): CustomerDetail['debtTotals'] {
  // Receivables linked to an installment are left out, since the debts already count them. One of
  // 50 with 20 paid and no installment adds 30 to open and 20 to paid. A due date of today is not
  // overdue yet. An aggregate without GROUP BY always answers with one row, and TOTAL gives 0
  // instead of null when nothing matches.
  const loose = statement<{ open: number; overdue: number; paid: number; nextDue: string | null }>(
    state.db,
    `SELECT TOTAL(MAX(0, amount - paid_amount)) FILTER (WHERE ${alive}) AS open,
       TOTAL(MAX(0, amount - paid_amount)) FILTER (WHERE ${alive} AND due_date <> '' AND due_date < ?) AS overdue,
       TOTAL(paid_amount) FILTER (WHERE status <> 'cancelled') AS paid,
       MIN(NULLIF(due_date, '')) FILTER (WHERE ${alive}) AS nextDue
     FROM accounts a WHERE type = 'receivable' AND customer_id = ?
       AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = a.id)`,
  ).get(businessDate(), customerId)!
  // Starts from the sum of the loose receivables and rounds once at the end.
  const sum = (amounts: readonly number[], more: number) =>
    roundCurrency(amounts.reduce((total, amount) => total + amount, more))
  // Missing and empty dates go first, because an empty text would sort before every date. Dates
  // written as year, month and day sort correctly as text.
  const dates = [...debts.map(({ next_due }) => next_due), loose.nextDue].filter(Boolean) as string[]
  return {
    open: sum(
      debts.map(({ balance }) => balance),
      loose.open,
    ),
    overdue: sum(
      debts.map(({ overdue_balance }) => overdue_balance),
      loose.overdue,
    ),
    paid: sum(
      receipts.map(({ group_amount }) => group_amount),
      loose.paid,
    ),
    nextDue: dates.sort()[0] ?? '',
  }
}
