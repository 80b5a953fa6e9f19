import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { creditSaleCancellations } from '../../database/schema/credit'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { cancelInstallmentsOf } from '../installment'
import type { CreditCancellationPlan, CreditCancellationResult } from './cancellation'

type Cancellation = { reason: string; stamp: string; today: string; approver: { id?: number | null } | null }

/** Whether a debt's money was written down already when it was cancelled with its sale. */
export const isWrittenDown = (creditSaleId: number): boolean =>
  statement(state.db, 'SELECT 1 FROM credit_sale_cancellations WHERE credit_sale_id = ?').get(creditSaleId) !==
  undefined

/** Ends the debts of a plan. What was paid of them stays in the history and is to be given back, each once. */
export function cancelDebts(plan: CreditCancellationPlan, how: Cancellation): CreditCancellationResult {
  const { db } = state
  const refunds: { id: number; amount: number }[] = []
  const giveBack = (amount: number, customerId: number | null, creditSaleId?: number) => {
    if (amount <= 0) return null
    const id = writeRefund(plan, how, { amount, customerId, creditSaleId })
    refunds.push({ id, amount })
    return id
  }
  // The first debt carries what was paid besides.
  let besides = plan.immediate
  for (const { credit, received } of [...plan.credits, ...plan.endedBefore]) {
    if (isWrittenDown(credit.id)) continue
    const amount = roundCurrency(received + besides)
    besides = 0
    const refundAccountId = giveBack(amount, credit.customer_id, credit.id)
    if (credit.status !== 'cancelled') endDebt(credit.id, how)
    insertRow(db, creditSaleCancellations, {
      credit_sale_id: credit.id,
      sale_id: plan.root?.id ?? null,
      refund_account_id: refundAccountId,
      refund_amount: amount,
      reason: how.reason,
      authorized_by: how.approver?.id ?? null,
      created_at: how.stamp,
    })
  }
  giveBack(besides, plan.root?.customer_id ?? null)
  return {
    creditSaleId: plan.credits[0]?.credit.id ?? null,
    refundAccountId: refunds[0]?.id ?? null,
    refundAmount: roundCurrency(refunds.reduce((sum, { amount }) => sum + amount, 0)),
  }
}

type Refund = { amount: number; customerId: number | null; creditSaleId?: number | undefined }

/** By this the result knows money that is the customer's. */
export const refundCategory = 'Devolução de fiado'

/** The shop pays it when it gives the money back: at the counter, or by the bank. */
function writeRefund(
  { root }: CreditCancellationPlan,
  { reason, stamp, today }: Cancellation,
  { amount, customerId, creditSaleId }: Refund,
): number {
  const customer = statement<{ name: string }>(state.db, 'SELECT name FROM customers WHERE id = ?').get(customerId)
  return insertRow(state.db, accounts, {
    type: 'payable',
    description: `Devolver recebimentos • fiado ${root?.number ?? creditSaleId}`,
    person: textOf(customer?.name) || textOf(root?.customer_name),
    customer_id: customerId,
    amount,
    due_date: today,
    category: refundCategory,
    note: `Fiado cancelado: ${reason}. Recebimentos preservados. Devolução bancária/dinheiro ainda não confirmada.`,
    created_at: stamp,
    updated_at: stamp,
  })
}

/** With its installments and the receivables that mirror them. Who paid what, and when, stays written. */
function endDebt(creditSaleId: number, { reason, stamp }: Cancellation): void {
  const { db } = state
  statement(
    db,
    `UPDATE accounts SET status = 'cancelled', updated_at = @stamp,
       note = trim(COALESCE(note, '') || char(10) || '[FIADO CANCELADO] ' || @reason, char(10) || ' ')
     WHERE type = 'receivable' AND id IN (SELECT account_id FROM credit_installments WHERE credit_sale_id = @id)`,
  ).run({ id: creditSaleId, reason, stamp })
  cancelInstallmentsOf(creditSaleId, stamp)
  statement(db, "UPDATE credit_sales SET status = 'cancelled', updated_at = ? WHERE id = ?").run(stamp, creditSaleId)
}
