/*
 * Carries out a quoted plan for a return and stores what became of its money. The refund comes
 * first, then the installments, the financial row with its lines, and the voucher; the other parts
 * of the sale are told last. Any error must undo all of it, so the caller holds the transaction.
 * The result is read back from the database, not put together from the plan.
 */
import type { RefundStatus } from '../../../common/selling/returns'
import { localRegisterCode } from '../../computer/register-code'
import { moveStoreCredit } from '../../customers/balance/movement'
import { creditVouchers, saleReturnFinancials, saleReturnLines } from '../../database/schema/returns'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { saleParts } from '../../sale/parts'
import type { ReturnRequest } from '../goods/types'
import { reduceDebt } from './debt'
import { returnMoneyReceipt } from './receipt'
import { recordRefund } from './refund'
import type { ReturnFinancialPlan, ReturnFinancialReceipt } from './types'
import { newVoucherCode } from './vouchers/code'
import { creditOperator } from './vouchers/voucher'

/** Settles what was quoted: debt, refund, voucher. Part of the transaction in which the plan was made and is stored. */
export function recordReturnMoney(
  returnId: number,
  request: ReturnRequest,
  stamp: string,
  plan: ReturnFinancialPlan,
): ReturnFinancialReceipt {
  // A return that is already settled gives its stored receipt, before any check, so a repeated
  // call moves no money twice.
  const known = returnMoneyReceipt(returnId)
  if (known) return known
  const { db } = state
  if (!db.inTransaction || !plan) throw new Error('A devolução precisa ser confirmada em uma única transação.')
  // The comparison is made only when the request brings a hash.
  if (request.quoteHash && request.quoteHash !== plan.quoteHash)
    throw new Error('A venda ou o saldo mudou. Confira novamente a devolução.')
  creditOperator()
  const { sale, customer, disposition, amountCents } = plan

  // The product_returns row must exist by now, because a refund reads the return's number from it.
  recordRefund(returnId, plan, request, stamp)
  reduceDebt(plan.debt, customer.id, stamp)
  // debt_cents also holds what was never paid, while debt_json lists only the installments, so the
  // two sums can differ. neverPaid reads this row for later returns of the same sale.
  insertRow(db, saleReturnFinancials, {
    return_id: returnId,
    sale_id: sale.id,
    customer_id: customer.id,
    amount_cents: amountCents,
    debt_cents: plan.debtCents,
    disposition,
    debt_json: JSON.stringify(plan.debt),
    created_at: stamp,
  })
  for (const line of plan.lines)
    insertRow(db, saleReturnLines, {
      return_id: returnId,
      sale_item_id: line.saleItemId,
      quantity: line.quantity,
      amount_cents: line.amountCents,
      financial_only: line.financialOnly ? 1 : 0,
    })
  if (plan.creditCents > 0) issueVoucher(returnId, plan, stamp)
  statement(db, 'UPDATE product_returns SET refund_status = ? WHERE id = ?').run(refundStatusOf(plan), returnId)
  const returned = { returnId, cents: amountCents, disposition, cancelled: false, stamp }
  for (const part of saleParts) part.returned?.(sale.id, returned)
  return returnMoneyReceipt(returnId)!
}

function issueVoucher(returnId: number, { customer, creditCents }: ReturnFinancialPlan, stamp: string): void {
  insertRow(state.db, creditVouchers, {
    code: newVoucherCode(),
    return_id: returnId,
    customer_id: customer.id,
    issued_cents: creditCents,
    balance_cents: creditCents,
    origin_device: deviceFingerprint(),
    origin_register: localRegisterCode(),
    created_at: stamp,
  })
  // The customer's credit balance rises by the same cents as the voucher holds; changing one
  // without the other would set them apart.
  moveStoreCredit(customer.id, {
    cents: creditCents,
    type: 'credit',
    note: `Crédito da devolução ${returnId}`,
    by: creditOperator().id,
    stamp,
  })
}

const settled = {
  credit: 'customer_credit',
  cash: 'refunded_cash',
  pix: 'refunded_pix',
  none: 'manual_pending',
} as const

/**
 * With nothing left to hand over, the chosen disposition no longer counts: a cash return wholly
 * taken by debt is stored as debt_reduced.
 */
const refundStatusOf = ({ availableSettlementCents, disposition }: ReturnFinancialPlan): RefundStatus =>
  availableSettlementCents > 0 ? settled[disposition] : 'debt_reduced'
