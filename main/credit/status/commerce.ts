import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { isCreditPayment } from '../credit-payments'

type Followers = { payment: string; quote: string }

/** What a sale, its payments on credit and its quote say while the debt is open, and afterwards. */
const followers: Record<'open' | 'paid' | 'cancelled', Followers> = {
  open: { payment: 'pending', quote: 'pending_payment' },
  paid: { payment: 'approved', quote: 'paid' },
  cancelled: { payment: 'cancelled', quote: 'cancelled' },
}

const words = (of: keyof Followers) =>
  Object.values(followers)
    .map(follower => `'${follower[of]}'`)
    .join(', ')

/** A sale, under its alias, that is owed or was. One that was corrected to money has another type. */
export const onCredit = (sale = '') => `${sale}sale_type IN ('credit_origin', 'imported_debt', 'manual_debt')`

const said = (of: keyof Followers) =>
  `CASE c.status ${Object.entries(followers)
    .map(([debt, follower]) => `WHEN '${debt}' THEN '${follower[of]}'`)
    .join(' ')} END`

/** The sales for which `syncCreditCommerce` has something to do. All debts of all years are compared, by indexes alone. */
export const salesOutOfStep = `
  SELECT s.id FROM sales s JOIN credit_sales c INDEXED BY idx_credit_sales_sale_r425 ON c.sale_id = s.id
  WHERE ${onCredit('s.')} AND s.payment_status NOT IN (${said('payment')}, 'pending_confirmation')
  UNION SELECT s.id FROM service_quotes q JOIN credit_sales c ON c.sale_id = q.sale_id JOIN sales s ON s.id = c.sale_id
  WHERE q.sale_id IS NOT NULL AND ${onCredit('s.')} AND q.status IN (${words('quote')}) AND q.status <> ${said('quote')}`

type Sale = { id: number; status: string; payment_status: string; debt: keyof typeof followers | null }

const saleWithDebt = `
  SELECT id, status, payment_status, (
    SELECT CASE WHEN MIN(c.status = 'cancelled') THEN 'cancelled'
                WHEN MIN(c.status IN ('paid', 'cancelled')) THEN 'paid'
                WHEN COUNT(*) THEN 'open' END
    FROM credit_sales c WHERE c.sale_id = sales.id) AS debt
  FROM sales WHERE id = ?`

/**
 * Brings a sale, its payments on credit and its quote in line with its debt, and writes only what differs. Part of the
 * caller's transaction.
 */
export function syncCreditCommerce(saleId: number | null | undefined, stamp = now()): void {
  const sale = saleOf(saleId)
  // Once a sale was corrected to money, the debt that it dropped says nothing about it.
  if (!sale?.debt || sale.status === 'completed') return
  tellFollowers(sale, sale.debt, stamp)
}

/** The same for a sale whose debt was deleted: what was paid in full stays paid. Part of the caller's transaction. */
export function endCreditCommerce(saleId: number, stamp = now()): void {
  const sale = saleOf(saleId)
  if (!sale || sale.debt || sale.status === 'completed') return
  tellFollowers(sale, sale.payment_status === 'approved' ? 'paid' : 'cancelled', stamp)
}

const saleOf = (id: number | null | undefined) => (id ? statement<Sale>(state.db, saleWithDebt).get(id) : undefined)

function tellFollowers(sale: Sale, debt: keyof typeof followers, stamp: string): void {
  const { db } = state
  const { payment, quote } = followers[debt]
  const at = { saleId: sale.id, stamp, payment, quote, turned: 0 }

  // A card payment that nobody has confirmed yet comes first.
  if (![payment, 'pending_confirmation'].includes(sale.payment_status)) {
    at.turned = 1
    statement(
      db,
      'UPDATE sales SET payment_status = @payment, synced_at = NULL, updated_at = @stamp WHERE id = @saleId',
    ).run(at)
  }
  statement(
    db,
    `UPDATE sale_payments SET status = @payment WHERE sale_id = @saleId AND status <> @payment
       AND (${isCreditPayment('sale_payments')} OR method_name LIKE '%carnê%')`,
  ).run(at)
  // Work that goes on meanwhile is the operator's to say; how it is paid follows the debt.
  statement(
    db,
    `UPDATE service_quotes SET status = @quote, paid_at = iif(@quote = 'paid', @stamp, NULL), cloud_synced_at = '',
       updated_at = @stamp
     WHERE sale_id = @saleId AND status <> @quote AND (@turned OR status IN (${words('quote')}))`,
  ).run(at)
}
