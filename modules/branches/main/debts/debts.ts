/*
 * Lists what a chosen company still owes and is owed, read from that company's database. The SQL
 * in open brings ledger accounts and credit installments into the same columns, and conditionsOf
 * turns the request into conditions with bound values. openDebts joins both into one statement
 * that returns the sums and a single page as JSON, then marks each row as overdue or not.
 */
import { isDateOnly } from '../../../../common/dates'
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../../main/database/statements'
import { businessDate, now } from '../../../../main/frame/clock'
import { lastSyncOf } from '../hub/books'
import { chosenCompany } from '../records/search'

export type OpenDebt = {
  /**
   * Prefixed with 'account:' or 'credit:', because the two tables number their rows separately and
   * could both hold a 7.
   */
  id: string
  kind: 'payable' | 'receivable' | 'credit'
  description: string
  person: string
  original: number
  /**
   * Never below zero. An amount of 100 with 33.33 noted as paid and 33.33 in payments leaves
   * 66.67, since the larger figure counts and not their sum.
   */
  balance: number
  dueDate: string
  overdue: boolean
}

export type OpenDebts = {
  rows: OpenDebt[]
  /**
   * Covers everything the filter finds, not just the page. Credit is also contained in receivable,
   * so adding the two would count it twice.
   */
  summary: { count: number; payable: number; receivable: number; credit: number }
  total: number
  page: number
  pageSize: number
  readOnly: true
  local: true
  lastSync: string
  readAt: string
}

/**
 * What a company still owes and is owed. Paid is what was noted as paid or what payments add up to, whichever is more: an
 * import knows only the first. A debt of store credit is told by its installments, not by their entries in the ledger.
 */
const open = `
  SELECT 'account:' || a.id AS id, a.type AS kind, a.description, COALESCE(a.person, '') AS person, a.amount AS original,
    ROUND(MAX(0, a.amount - MAX(COALESCE(a.paid_amount, 0), COALESCE(p.paid, 0))), 2) AS balance,
    COALESCE(a.due_date, '') AS dueDate
  FROM accounts a
    LEFT JOIN (SELECT account_id, SUM(amount) AS paid FROM account_payments GROUP BY account_id) p ON p.account_id = a.id
  WHERE a.status NOT IN ('paid', 'cancelled', 'canceled', 'deleted') AND COALESCE(a.deleted_at, '') = ''
    AND a.id NOT IN (SELECT account_id FROM credit_installments WHERE account_id IS NOT NULL)
  UNION ALL
  SELECT 'credit:' || i.id, 'credit',
    'Fiado / carnê • parcela ' || i.installment_number || ' • venda ' || COALESCE(c.sale_id, ''),
    COALESCE(NULLIF(customers.name, ''), 'Cliente'), i.amount,
    ROUND(MAX(0, i.amount - COALESCE(i.paid_amount, 0)), 2), COALESCE(i.due_date, '')
  FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
    LEFT JOIN customers ON customers.id = c.customer_id
  WHERE i.status NOT IN ('paid', 'cancelled', 'canceled') AND c.status NOT IN ('cancelled', 'canceled')`

const pageSize = 40
const kinds = ['credit', 'receivable', 'payable']

/**
 * Each search word must occur in the person or the description, though not all in the same one.
 * Filters that do not apply turn into false and drop out, while the balance condition stays, so
 * the WHERE clause is never empty.
 */
function conditionsOf({ kind, search, overdue, from, to }: Fields) {
  const words = foldSearchText(textOf(search).slice(0, 100)).split(/\s+/).filter(Boolean)
  // Dates are compared as text. The upper bound looks at the first ten characters only, so a due
  // date that carries a time still counts on the last day. A debt without a date fails the lower
  // bound but passes the upper one.
  const conditions = [
    'balance > 0.005',
    kinds.includes(textOf(kind)) && 'kind = @kind',
    overdue === true && "dueDate <> '' AND dueDate < @today",
    isDateOnly(from) && 'dueDate >= @from',
    isDateOnly(to) && 'substr(dueDate, 1, 10) <= @to',
    ...words.map(
      (_, at) => `(instr(pdv_fold(person), @word${at}) > 0 OR instr(pdv_fold(description), @word${at}) > 0)`,
    ),
  ]
  return {
    where: conditions.filter(Boolean).join(' AND '),
    values: {
      ...{ kind: textOf(kind), from: textOf(from), to: textOf(to), today: businessDate() },
      ...Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
    },
  }
}

export function openDebts(request: Fields): OpenDebts {
  const company = chosenCompany(request.tenantId)
  const { db } = company
  // Fractions are cut off and the result is kept from 1 to 100,000. Page 3 then skips 80 rows.
  const page = Math.min(100_000, Math.max(1, Math.trunc(numberOf(request.page))))
  const { where, values } = conditionsOf(request)
  // Years of debts are gone through once, for the sums and the page.
  const found = statement<{ summary: string; rows: string }>(
    db,
    `WITH found AS MATERIALIZED (SELECT * FROM (${open}) WHERE ${where})
     SELECT
       (SELECT json_object('count', COUNT(*), 'payable', ROUND(TOTAL(balance) FILTER (WHERE kind = 'payable'), 2),
          'receivable', ROUND(TOTAL(balance) FILTER (WHERE kind <> 'payable'), 2),
          'credit', ROUND(TOTAL(balance) FILTER (WHERE kind = 'credit'), 2)) FROM found) AS summary,
       (SELECT json_group_array(json_object('id', id, 'kind', kind, 'description', description, 'person', person,
          'original', original, 'balance', balance, 'dueDate', dueDate))
        FROM (SELECT * FROM found ORDER BY dueDate, id LIMIT ${pageSize} OFFSET @skipped)) AS rows`,
  ).get({ ...values, skipped: (page - 1) * pageSize })!
  // With nothing found, TOTAL gives 0 and json_group_array an empty list, so both texts still
  // parse.
  const summary: OpenDebts['summary'] = JSON.parse(found.summary)
  const rows: Omit<OpenDebt, 'overdue'>[] = JSON.parse(found.rows)
  // Uses the same day as the overdue filter, so the mark and the filter cannot disagree around
  // midnight. A debt without a due date is not overdue.
  return {
    rows: rows.map(row => ({ ...row, overdue: row.dueDate !== '' && row.dueDate < values.today })),
    summary,
    total: summary.count,
    page,
    pageSize,
    readOnly: true,
    local: true,
    lastSync: lastSyncOf(company),
    readAt: now(),
  }
}
