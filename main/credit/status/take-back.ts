import { roundCurrency, toCents } from '../../../common/money'
import { recountClosed } from '../../cash/recount'
import { moveStoreCredit } from '../../customers/balance/movement'
import { creditPayments, creditStatusReversals } from '../../database/schema/credit'
import { accountPayments } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { dayOf } from '../../finance/dashboard/movements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { standing } from '../receive/details'
import type { CreditPaymentRow } from '../rows'
import type { StoredCredit, StoredInstallment } from './credit-sale'
import type { StatusReason } from './set'

const method = 'Estorno administrativo'

/**
 * Takes back what was received for an installment: it leaves the drawer, and the history shows both. Money that became the
 * customer's credit goes back with it, unless it is spent already. Part of the caller's transaction.
 */
export function takeBackPayments(credit: StoredCredit, installment: StoredInstallment, how: StatusReason): void {
  const { db } = state
  const { approver, reason, stamp } = how
  const paid = roundCurrency(installment.paid_amount)
  if (paid <= 0) return
  const payments = statement<CreditPaymentRow & { id: number }>(
    db,
    `SELECT * FROM credit_payments WHERE installment_id = ? AND ${standing()} ORDER BY id`,
  ).all(installment.id)
  takeBackStoreCredit(credit, payments, how)
  for (const { id, receipt_number } of payments) {
    cancelReceiptSale(receipt_number, stamp)
    insertRow(db, creditStatusReversals, { payment_id: id, created_at: stamp, reason })
  }
  const back = {
    amount: -paid,
    payment_date: businessDate(stamp),
    payment_method: method,
    note: reason,
    authorized_by: approver.id,
    authorized_by_name: approver.name,
    created_at: stamp,
  }
  insertRow(db, creditPayments, {
    credit_sale_id: credit.id,
    installment_id: installment.id,
    customer_id: credit.customer_id,
    receipt_number: `REV-${installment.id}-${stamp.replace(/\D/g, '')}`,
    ...back,
    balance_before: roundCurrency(installment.amount - paid),
    balance_after: installment.amount,
  })
  if (!installment.account_id) return

  // Most receipts were written down at the installment alone. The ledger's own history must end at nothing, too.
  const booked = statement<number | null>(db, 'SELECT SUM(amount) FROM account_payments WHERE account_id = ?')
    .pluck()
    .get(installment.account_id)
  const missing = toCents(paid) - toCents(booked)
  const rows = [
    ...(missing
      ? [
          {
            ...back,
            amount: missing / 100,
            payment_date: dayOf(installment.paid_at || stamp),
            payment_method: 'Ajuste histórico',
            note: 'Reconciliação do recebido antes do estorno',
          },
        ]
      : []),
    back,
  ]
  for (const row of rows) insertRow(db, accountPayments, { account_id: installment.account_id, ...row })
}

function takeBackStoreCredit(
  { customer_id }: StoredCredit,
  payments: readonly (CreditPaymentRow & { id: number })[],
  { approver, reason, stamp }: StatusReason,
): void {
  for (const { id, receipt_number, store_credit_generated } of payments) {
    const cents = toCents(store_credit_generated)
    if (!cents) continue
    const note = `Estorno do recebimento ${receipt_number}: ${reason}`
    const left = moveStoreCredit(customer_id, {
      cents: -cents,
      type: 'reversal',
      paymentId: id,
      note,
      by: approver.id,
      stamp,
    })
    if (left === null || left < 0)
      throw new Error(
        'Este recebimento gerou crédito para o cliente. Ele já usou esse crédito: acerte o valor com ele antes de reabrir a parcela.',
      )
  }
}

/** Each receipt was booked as a sale of its own. */
export function cancelReceiptSale(receipt: string, stamp: string): void {
  const { db } = state
  const sale = "external_payment_id = @receipt AND sale_type IN ('credit_receipt', 'debt_payment')"
  statement(
    db,
    `UPDATE sale_payments SET status = 'cancelled' WHERE sale_id IN (SELECT id FROM sales WHERE ${sale})`,
  ).run({ receipt })
  const cancelled = statement<number>(
    db,
    `UPDATE sales SET status = 'cancelled', payment_status = 'cancelled', cancelled_at = @stamp, synced_at = NULL,
       updated_at = @stamp WHERE ${sale} RETURNING id`,
  )
    .pluck()
    .all({ receipt, stamp }) as number[]
  recountClosed(cancelled)
}
