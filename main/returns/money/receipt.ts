import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { orderOfSale } from '../../sale/parts'
import { refundOf } from './refund'
import type { ReturnFinancialReceipt } from './types'

/** What became of the money of a return; null where only goods came back. */
export function returnMoneyReceipt(returnId: number): ReturnFinancialReceipt | null {
  const { db } = state
  const stored = statement<Omit<ReturnFinancialReceipt, 'technicalOrder' | 'refund' | 'items'>>(
    db,
    `SELECT f.*, r.return_number, r.customer_name, r.status, r.operator_name, s.number AS sale_number,
       v.id AS voucher_id, v.code, v.balance_cents, v.issued_cents, v.origin_register
     FROM sale_return_financials447 f JOIN product_returns r ON r.id = f.return_id
       LEFT JOIN sales s ON s.id = f.sale_id LEFT JOIN customer_credit_vouchers447 v ON v.return_id = f.return_id
     WHERE f.return_id = ?`,
  ).get(returnId)
  if (!stored) return null
  return {
    ...stored,
    technicalOrder: orderOfSale(stored.sale_id),
    refund: refundOf(returnId) ?? null,
    items: statement<ReturnFinancialReceipt['items'][number]>(
      db,
      `SELECT l.*, i.description AS name FROM sale_return_lines447 l JOIN sale_items i ON i.id = l.sale_item_id
       WHERE l.return_id = ? ORDER BY i.id`,
    ).all(returnId),
  }
}

/** The same for lists and records: a voucher's code is money, and belongs to the customer alone. */
export function returnMoney(returnId: number): ReturnFinancialReceipt | null {
  const receipt = returnMoneyReceipt(returnId)
  return receipt && { ...receipt, code: null }
}
