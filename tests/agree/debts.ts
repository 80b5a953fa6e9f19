/*
 * Finds out how much of a debt one computer still counts as open. The debt is matched by the
 * customer's phone and the moment it was made, not by a row id.
 */
import { type Debt, sumOf } from './books'
import type { Till } from './day'

/**
 * `installment` is null for an account without installments; `open` then comes from the account
 * itself.
 */
type Part = { account: number; installment: number | null; open: number }

/** What a computer has of a debt: its own installments, or a former Host's entries. */
export const partsAt = ({ db }: Till, { mark, madeAt }: Debt): Part[] =>
  db
    .prepare<[string, string], Part>(
      `SELECT a.id AS account, i.id AS installment,
         round(COALESCE(i.amount - i.paid_amount, a.amount - a.paid_amount), 2) AS open
       FROM accounts a JOIN customers c ON c.id = a.customer_id LEFT JOIN credit_installments i ON i.account_id = a.id
       WHERE c.phone = ? AND a.created_at = ? AND a.type = 'receivable' AND a.deleted_at = ''
         AND COALESCE(i.status, a.status) IN ('open', 'overdue') ORDER BY a.id`,
    )
    .all(mark, madeAt)

/**
 * A debt with no open part here, paid or not yet heard of, gives 0.
 */
export const openAt = (till: Till, debt: Debt): number => sumOf(partsAt(till, debt).map(({ open }) => open))
