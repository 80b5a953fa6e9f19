import { textOf } from '../../../common/fields'
import type { salePayments } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { businessDate, now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { isCreditPayment } from '../credit-payments'
import { createCreditReceiptSale, downPaymentReceipt } from '../receipt-sale'
import type { CreditPaymentRow } from '../rows'
import { standing } from './details'

/*
 * Money that came in for store credit is booked as a sale of its own, in the transaction that stores the payment. Files of
 * older versions, or what came in by another way, may lack some. Each opening looks at what is new since the last one:
 * receipts that somebody cleaned up on purpose do not come back.
 */

/** The last debt and the last payment that were looked at. A repaired file comes without the table and is looked through. */
type Seen = { debt: number; payment: number }
export const seenTable = 'credit_receipts_seen'

const booked = (receipt: string) => `EXISTS (SELECT 1 FROM sales r
  WHERE r.external_payment_id = ${receipt} AND r.sale_type IN ('credit_receipt', 'debt_payment'))`

type DownPayment = RowOf<typeof salePayments> & { id: number; creditSaleId: number; customerId: number }

const forgottenDownPayments = `
  SELECT p.*, c.id AS creditSaleId, c.customer_id AS customerId
  FROM credit_sales c CROSS JOIN sales s ON s.id = c.sale_id CROSS JOIN sale_payments p ON p.sale_id = s.id
  WHERE c.id > ? AND c.source <> 'imported' AND c.status <> 'cancelled' AND s.status NOT IN ('cancelled', 'refund_pending')
    AND p.status <> 'cancelled' AND p.amount > 0 AND NOT ${isCreditPayment('p')}
    AND NOT ${booked("'REC-IMED-' || s.sync_uuid || '-' || p.id")}
  ORDER BY p.id`

const forgottenPayments = `
  SELECT p.*, c.sale_id AS saleId FROM credit_payments p CROSS JOIN credit_sales c ON c.id = p.credit_sale_id
  WHERE p.id > ? AND ${standing('p.')} AND c.status <> 'cancelled' AND NOT ${booked('p.receipt_number')}
  ORDER BY p.id`

/** Sales on credit count by what comes in for them, and not as goods that were paid. */
const markSales = `
  UPDATE sales SET status = 'credit_receivable', sale_type = 'credit_origin', sale_origin = 'credit_sale', synced_at = NULL,
    payment_status = (SELECT iif(c.status = 'paid', 'approved', 'pending') FROM credit_sales c WHERE c.sale_id = sales.id),
    updated_at = @stamp
  WHERE id IN (SELECT sale_id FROM credit_sales WHERE id > @debt AND source <> 'imported' AND status <> 'cancelled')
    AND status NOT IN ('cancelled', 'refund_pending', 'imported_debt')
    AND NOT (status = 'credit_receivable' AND sale_type = 'credit_origin' AND sale_origin = 'credit_sale')`

/** Books what was forgotten and says how much that was. */
export function backfillCreditReceiptSales(): number {
  const { db } = state
  db.exec(`CREATE TABLE IF NOT EXISTS ${seenTable} (debt INTEGER NOT NULL, payment INTEGER NOT NULL)`)
  const seen = statement<Seen>(db, `SELECT * FROM ${seenTable}`).get() ?? { debt: 0, payment: 0 }
  const last = statement<Seen>(
    db,
    `SELECT COALESCE((SELECT MAX(id) FROM credit_sales), 0) AS debt,
       COALESCE((SELECT MAX(id) FROM credit_payments), 0) AS payment`,
  ).get()!
  if (last.debt === seen.debt && last.payment === seen.payment) return 0

  return db.transaction(() => {
    const downPayments = statement<DownPayment>(db, forgottenDownPayments).all(seen.debt)
    const payments = statement<CreditPaymentRow & { saleId: number }>(db, forgottenPayments).all(seen.payment)
    for (const payment of downPayments) bookDownPayment(payment)
    for (const payment of payments) bookPayment(payment)
    statement(db, markSales).run({ stamp: now(), debt: seen.debt })
    statement(db, `DELETE FROM ${seenTable}`).run()
    statement(db, `INSERT INTO ${seenTable} VALUES (@debt, @payment)`).run(last)
    return downPayments.length + payments.length
  })()
}

/** At every opening of a company's file. */
export function rebuildCreditReceipts(): void {
  try {
    const count = backfillCreditReceiptSales()
    if (count)
      appendRuntimeLog(`Reconhecimento financeiro do fiado: ${count} recebimento(s) histórico(s) reconstruído(s).`)
  } catch (error) {
    appendRuntimeLog(`Falha ao reconstruir recebimentos históricos do fiado: ${messageOf(error)}`)
    throw error
  }
}

function bookDownPayment({
  id,
  sale_id,
  creditSaleId,
  customerId,
  amount,
  method_name,
  created_at,
}: DownPayment): void {
  const sale = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(sale_id)!
  createCreditReceiptSale({
    customerId,
    sourceSaleId: sale_id,
    creditSaleId,
    amount,
    paymentMethod: textOf(method_name) || 'Não informado',
    paymentDate: textOf(sale.business_date) || sale.created_at.slice(0, 10),
    receiptNumber: downPaymentReceipt(sale.sync_uuid, id),
    approver: {
      id: sale.operator_id,
      name: textOf(sale.operator_name) || 'Operador',
      role: textOf(sale.operator_role) || 'cashier',
    },
    stamp: textOf(created_at) || sale.created_at || now(),
  })
}

function bookPayment(payment: CreditPaymentRow & { saleId: number }): void {
  createCreditReceiptSale({
    customerId: payment.customer_id,
    sourceSaleId: payment.saleId,
    creditSaleId: payment.credit_sale_id,
    // With what became the customer's credit: that is in the drawer, too.
    amount: payment.amount + payment.store_credit_generated,
    paymentMethod: textOf(payment.payment_method) || 'Não informado',
    paymentDate: textOf(payment.payment_date) || businessDate(),
    receiptNumber: payment.receipt_number,
    approver: { id: payment.authorized_by, name: textOf(payment.authorized_by_name) || 'Administrador', role: 'admin' },
    stamp: textOf(payment.created_at) || now(),
  })
}
