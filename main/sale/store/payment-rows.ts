/*
 * Turns the payments of a checkout into rows for a sale, and handles what hangs on them: fees,
 * outside confirmations, card-terminal transactions and the debt of a credit sale. What guests
 * paid ahead comes first in the rows, then the checkout's own payments. The ids given to the
 * stored rows must reach storeCredit in that same order, since it pairs the two by index.
 */
import { type Fields, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { calculatePaymentMethodFee, type PaymentMethodFee } from '../../../common/pricing/method-fees'
import { createCreditReceiptSale, downPaymentReceipt } from '../../credit/receipt-sale'
import { storeCreditSale } from '../../credit/sale/records'
import { assertWithinCreditLimit, type CreditPlan } from '../../credit/sale/terms'
import type { CustomerRow } from '../../customers/save'
import type { salePayments } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { Payment } from '../checkout/balance'
import type { Checkout } from '../checkout/checkout'
import type { PaidAhead } from '../parts'

/**
 * table_partial_id is set only on rows made from money paid ahead.
 */
export type PaymentRow = Omit<RowOf<typeof salePayments>, 'id' | 'sale_id' | 'table_partial_id'> & {
  table_partial_id?: number
}

/** What the method keeps of a payment. */
export const feeColumns = (fee: PaymentMethodFee) => ({
  fee_percent: fee.feePercent,
  fee_fixed: fee.feeFixed,
  fee_amount: fee.feeAmount,
  net_amount: fee.netAmount,
  installments: fee.installments,
  fee_mode: fee.feeMode,
})

export function paymentRows(
  { payments, document, payload }: Checkout,
  customer: CustomerRow | null,
  stamp: string,
): PaymentRow[] {
  // The name on the customer's record goes before the one typed into the sale.
  const payer = textOf(customer?.name) || textOf(payload.customerName)
  const own = payments.map((payment): PaymentRow => {
    const { method, amount } = payment
    const onCredit = method.kind === 'credit'
    // Credit brings in nothing yet, cash counts as handed over, and other methods bring exactly
    // their amount. For 30 paid with a 50 note, received is 50 and the change 20.
    const received = onCredit ? 0 : method.kind === 'cash' ? payment.received : amount
    // Both the method's code and the start of the token must match. Only the name shown changes;
    // the code stays that of the method.
    const fromBalance = method.code === 'customer_credit' && payment.creditToken.startsWith('SC530-')
    return {
      payment_method_id: method.id,
      method_code: method.code,
      method_name: fromBalance ? 'Saldo do cliente' : method.name,
      amount,
      received_amount: received,
      change_amount: method.kind === 'cash' ? roundCurrency(received - amount) : 0,
      ...feeColumns(calculatePaymentMethodFee(method, amount, payment.installments)),
      provider: payment.provider || 'manual',
      external_payment_id: payment.externalId || null,
      status: onCredit ? 'pending' : 'approved',
      created_at: stamp,
      payer_name: payer,
    }
  })
  return [...(document?.paidAhead ?? []).map(partial => partialRow(partial, stamp)), ...own]
}

/**
 * The fee is worked out anew from the method as it stands now, in one installment; where the
 * method's row is gone, no fee mode applies. The row carries the stamp of the sale, not the time
 * when the guest paid. Without an outside reference, partial 7 gets "table-partial-7".
 */
export function partialRow(partial: PaidAhead, stamp: string): PaymentRow {
  const method = statement<Fields>(state.db, 'SELECT * FROM payment_methods WHERE id = ?').get(
    partial.payment_method_id,
  )
  return {
    payment_method_id: partial.payment_method_id,
    method_code: textOf(partial.method_code) || 'custom',
    method_name: textOf(partial.method_name) || 'Pagamento parcial',
    amount: partial.amount,
    received_amount: partial.received_amount,
    change_amount: partial.change_amount,
    ...feeColumns(calculatePaymentMethodFee(method ?? { fee_mode: 'none' }, partial.amount, 1)),
    provider: textOf(partial.provider) || 'manual',
    external_payment_id: textOf(partial.external_payment_id) || `table-partial-${partial.id}`,
    status: 'approved',
    created_at: stamp,
    payer_name: textOf(partial.payer_name),
    table_partial_id: partial.id,
  }
}

/** Money that came in from outside pays one sale: the same confirmation must not be shown twice. */
export function assertUnusedCharges(payments: readonly Pick<Payment, 'externalId'>[], requestId: string): void {
  // Payments without an external id are skipped. A sale with the same requestId doesn't count as a
  // use, so a repeated request isn't stopped by its own sale; with an empty requestId every sale
  // counts. IS NOT also catches sales whose request_id is null, which a plain comparison would
  // drop.
  for (const { externalId } of payments) {
    const used = externalId
      ? statement<{ number: string | null }>(
          state.db,
          `SELECT s.number FROM sale_payments p JOIN sales s ON s.id = p.sale_id
           WHERE p.external_payment_id = @externalId AND COALESCE(p.external_payment_id, '') <> ''
             AND (@requestId = '' OR s.request_id IS NOT @requestId)
           UNION ALL SELECT NULL FROM table_partial_payments
           WHERE external_payment_id = @externalId AND TRIM(COALESCE(external_payment_id, '')) <> ''
           LIMIT 1`,
        ).get({ externalId, requestId })
      : undefined
    if (!used) continue
    // The half of the query that reads table payments selects NULL as the number, so a hit without
    // one is told as a table's partial bill.
    const where = used.number ? `a venda ${used.number}` : 'a conta parcial de uma mesa'
    throw new Error(`Este pagamento confirmado já pagou ${where}. Confira a cobrança antes de concluir esta venda.`)
  }
}

/** Card-terminal transactions were approved before there was a sale to name. */
export function linkCardTerminal(
  payments: readonly Pick<Payment, 'provider' | 'externalId'>[],
  saleId: number,
  stamp: string,
): void {
  // Transactions in any other state stay untouched, and a reference that matches no row changes
  // nothing and raises no error.
  for (const { provider, externalId } of payments)
    if (provider === 'tef' && externalId)
      statement(
        state.db,
        `UPDATE tef_transactions SET sale_id = ?, updated_at = ?
         WHERE provider_reference = ? AND status IN ('approved', 'pending_confirmation')`,
      ).run(saleId, stamp, externalId)
}

type OnCredit = Pick<Checkout, 'credit' | 'agreed'> & { operator: CreditPlan['approver'] }

/** The debt, and as receipts of their own the money that was paid down at once. */
export function storeCredit(
  { credit, operator, agreed }: OnCredit,
  sale: { id: number; number: string; business_date: string },
  customer: CustomerRow,
  payments: readonly PaymentRow[],
  paymentIds: readonly number[],
  stamp: string,
): number {
  // The customer may have turned out to be somebody with a limit only when the record was saved.
  if (!agreed) assertWithinCreditLimit(customer, credit!.totalDue)
  // The debt is stored first because each receipt below refers to its id. The caller must pass a
  // checkout that has credit.
  const creditSaleId = storeCreditSale(credit!, sale, customer, stamp)
  const uuid = statement<{ sync_uuid: string }>(state.db, 'SELECT sync_uuid FROM sales WHERE id = ?').get(
    sale.id,
  )!.sync_uuid
  // A pending row is the debt itself and gets no receipt. With 30 in cash and 70 on credit, one
  // receipt of 30 is made. Skipping inside the loop, rather than filtering beforehand, keeps index
  // in step with paymentIds.
  payments.forEach((payment, index) => {
    if (payment.status === 'pending') return
    createCreditReceiptSale({
      customerId: customer.id,
      sourceSaleId: sale.id,
      creditSaleId,
      amount: payment.amount,
      paymentMethod: payment.method_name,
      paymentDate: sale.business_date,
      receiptNumber: downPaymentReceipt(uuid, paymentIds[index]!),
      tablePartialId: payment.table_partial_id,
      approver: { id: operator.id, name: operator.name, role: operator.role },
      stamp,
    })
  })
  return creditSaleId
}
