import type { FinanceMovement } from '../../../common/finance/dashboard'
import { storeCredit } from '../../credit/loose-receivables'
import { statement } from '../../database/statements'
import { businessDate, businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'

/** Store credit is missing here: its receipts are sales. Where it has no installments, its money says so itself. */
const ofLedger = 'NOT EXISTS (SELECT 1 FROM finance_report_credit_installments i WHERE i.account_id = a.id)'

/** Whether goods of whoever sent the bill ever came in: the accountant and the internet send slips as well. */
const bringsGoods = `(EXISTS (SELECT 1 FROM purchases WHERE supplier_id = a.supplier_id)
  OR EXISTS (SELECT 1 FROM product_batches WHERE supplier_id = a.supplier_id)
  OR EXISTS (SELECT 1 FROM products WHERE supplier_id = a.supplier_id))`
/** What the form proposes for any slip that was read: nobody has said yet what it pays. */
const proposed = 'compras / fornecedores'
const readFromSlip = `lower(trim(a.category)) = '${proposed}' AND a.attachment_path <> ''`

export const entry = `a.id AS account_id, a.type, a.description, a.person, a.category, a.note, a.supplier_id, a.customer_id,
  a.purchase_id, a.document_number, a.installment, a.bank_account, a.amount AS account_amount,
  COALESCE(${readFromSlip} AND NOT ${bringsGoods}, 0) AS slip_without_goods`

const recorded = `SELECT ${entry}, p.id AS payment_id, p.amount AS paid_amount, p.payment_date AS movement_date,
    p.payment_method, p.note AS payment_note, p.created_at AS movement_created_at, p.authorized_by_name,
    COALESCE(p.receipt_number, '') <> '' AS in_sales
  FROM finance_report_account_payments p JOIN finance_report_accounts a ON a.id = p.account_id
  WHERE p.payment_date BETWEEN @dateFrom AND @dateTo AND ${ofLedger}
    AND a.id IN (SELECT account_id FROM finance_report_account_payments WHERE payment_date BETWEEN @dateFrom AND @dateTo)`

const momentOf = (at: string) => `iif(${at} LIKE '%Z', ${at}, substr(${at}, 1, 10) || 'T12:00:00')`

/**
 * An entry may be stored with money already paid, or come so from elsewhere. Payments that follow are added to that. Its
 * day is never that of its last change, or a new note would carry the money into another month. For store credit another
 * register received it, among whose sales it is.
 */
const unrecorded = `SELECT * FROM (
    SELECT ${entry}, NULL AS payment_id, ROUND(a.paid_amount - COALESCE(paid.amount, 0), 2) AS paid_amount,
      a.payment_method, '' AS payment_note,
      COALESCE(iif(paid.account_id IS NULL, NULLIF(a.paid_at, ''), NULL), a.created_at) AS movement_created_at,
      '' AS authorized_by_name, ${storeCredit} AS in_sales
    FROM finance_report_accounts a
      LEFT JOIN (SELECT account_id, SUM(amount) AS amount FROM finance_report_account_payments GROUP BY account_id) paid
        ON paid.account_id = a.id
    WHERE a.paid_amount > 0 AND MAX(COALESCE(a.paid_at, ''), a.created_at) >= substr(@from, 1, 10) AND ${ofLedger})
  WHERE paid_amount > 0 AND ${momentOf('movement_created_at')} >= @from AND ${momentOf('movement_created_at')} < @until`

/** The shop's day of what is noted by its moment, or by that day already. */
export const dayOf = (at: string) => (at.endsWith('Z') ? businessDate(at) : at.slice(0, 10))

/** The money that entries of the ledger moved in these days, deleted ones included; the newest first. */
export function financeMovements(dateFrom: string, dateTo: string): FinanceMovement[] {
  const payments = statement<FinanceMovement>(state.db, recorded).all({ dateFrom, dateTo })
  const others = statement<Omit<FinanceMovement, 'movement_date'>>(state.db, unrecorded)
    .all(businessInstants(dateFrom, dateTo))
    .map(movement => ({ ...movement, movement_date: dayOf(movement.movement_created_at) }))
  return newestFirst([...payments, ...others])
}

/** The same without store credit, whose receipts are sales: a till has it from the Host, without its installments. */
export const billMovements = (dateFrom: string, dateTo: string): FinanceMovement[] =>
  financeMovements(dateFrom, dateTo).filter(({ in_sales }) => !in_sales)

export const newestFirst = (movements: FinanceMovement[]): FinanceMovement[] =>
  movements.sort(
    (one, other) =>
      compare(other.movement_date, one.movement_date) || compare(other.movement_created_at, one.movement_created_at),
  )

const compare = (one: string, other: string) => Number(one > other) - Number(one < other)

export const sumOf = (movements: readonly FinanceMovement[]): number =>
  movements.reduce((sum, { paid_amount }) => sum + paid_amount, 0)

const goodsCategories = ['compras', 'compra', 'estoque', 'mercadoria', 'mercadorias', proposed]

/** Goods bought lower the profit when they are sold. */
export const isForGoods = ({ purchase_id, category, slip_without_goods }: FinanceMovement): boolean =>
  !!purchase_id || (!slip_without_goods && goodsCategories.includes((category ?? '').trim().toLowerCase()))
