import { currency, roundCurrency } from '../../../common/money'
import { accountPayments, accounts } from '../../database/schema/finance'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { momentOf, payInstallment } from '../installment'
import { isStoreCredit } from '../loose-receivables'
import { openBalance, owedStatus } from '../open-balance'
import { addAccountNote } from '../receive/carry'
import { chargeReceived } from '../tracking/by-hand'
import type { CustomerDebtRow, DebtAllocation } from './types'

/** How the money came in. */
export type Tender = {
  group: string
  date: string
  method: string
  note: string
  approver: { id: number; name: string; role: string }
  stamp: string
}

export type Share = { row: CustomerDebtRow; applied: number }

/** Money that pays for goods is a sale of its own. What somebody else owes the shop is no goods. */
export const isForGoods = ({ row }: Share): boolean => row.kind === 'credit' || isStoreCredit(row)

/** What each debt gets of an amount, in their order. */
export function sharesOf(rows: readonly CustomerDebtRow[], amount: number): Share[] {
  let left = amount
  const shares: Share[] = []
  for (const row of rows) {
    const applied = Math.min(left, openBalance(row))
    if (applied <= 0) break
    shares.push({ row, applied })
    left = roundCurrency(left - applied)
  }
  return shares
}

/**
 * Writes down what one debt got. A debt that is paid in part stays as it is, with less to pay: its dates were agreed with
 * the customer.
 */
export function allocate(share: Share, customer: { id: number; name: string }, tender: Tender, receiptNumber: string) {
  const { row, applied } = share
  const { db } = state
  const { group, date, method, note, approver, stamp } = tender
  const balanceBefore = openBalance(row)
  const balanceAfter = roundCurrency(balanceBefore - applied)
  const settled = balanceAfter === 0
  const chargeId = row.kind === 'credit' ? chargeReceived(row, method, applied) : ''
  const accountId = row.account_id ?? ''
  let accountPaymentId: number | '' = ''
  if (row.kind === 'credit') {
    // Its receivable follows when the debt is summed up.
    payInstallment(row.id, applied, date, stamp)
  } else {
    updateRow(db, accounts, row.id, {
      paid_amount: settled ? row.amount : roundCurrency(row.paid_amount + applied),
      status: settled ? 'paid' : owedStatus(row.due_date || '9999'),
      paid_at: settled ? momentOf(date) : null,
      updated_at: stamp,
    })
    accountPaymentId = insertRow(db, accountPayments, {
      account_id: row.id,
      amount: applied,
      payment_date: date,
      payment_method: method,
      note,
      authorized_by: approver.id,
      authorized_by_name: approver.name,
      receipt_number: isForGoods(share) ? receiptNumber : '',
      created_at: stamp,
    })
  }
  if (accountId) {
    updateRow(db, accounts, accountId, { payment_method: method })
    const line = [`[${group}] ${date}`, method, `aplicado ${currency(applied)}`, note]
    addAccountNote(accountId, line.filter(Boolean).join(' • '))
  }
  const ofCredit = row.kind === 'credit'
  const allocation: DebtAllocation = {
    kind: row.kind,
    accountId,
    accountPaymentId,
    description: row.description,
    customerId: customer.id,
    customerName: customer.name,
    installmentId: ofCredit ? row.id : '',
    creditSaleId: ofCredit ? row.credit_sale_id : '',
    saleId: ofCredit ? row.sale_id : '',
    saleNumber: row.sale_number,
    source: row.source,
    bookletEnabled: ofCredit && row.booklet_enabled === 1,
    installmentNumber: row.installment_number,
    installments: row.installments,
    dueDate: row.due_date,
    amountApplied: applied,
    balanceBefore,
    balanceAfter,
    settled,
    ...(chargeId && { chargeId }),
  }
  return allocation
}
