import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { cancelLinkedCreditSaleForSale, creditCancellationPlan, liveChargeRefusal } from './cancellation'

type Forgotten = { saleId: number; number: string; reason: string | null }

const forgottenDebts = `
  SELECT s.id AS saleId, s.number, s.cancellation_reason AS reason
  FROM credit_sales c JOIN sales s ON s.id = c.sale_id AND s.status = 'cancelled'
  WHERE c.status <> 'cancelled' AND c.id NOT IN (SELECT credit_sale_id FROM credit_payments)
    AND c.id NOT IN (SELECT credit_sale_id FROM credit_sale_cancellations)
  ORDER BY c.id`

/**
 * Older versions left debts open when their sale was cancelled. One whose bank slip can still be paid waits for the next
 * opening, and so does the mark that all are closed.
 */
export function repairCancelledSaleCreditLinks(): void {
  const blocked: string[] = []
  for (const { saleId, number, reason } of statement<Forgotten>(state.db, forgottenDebts).all()) {
    if (creditCancellationPlan(saleId).blocked) {
      blocked.push(number)
      continue
    }
    state.db.transaction(cancelLinkedCreditSaleForSale)({
      saleId,
      reason: textOf(reason) || 'Reparo automático de fiado vinculado a venda já cancelada.',
      source: 'startup_repair',
    })
  }
  if (blocked.length) throw new Error(`${blocked.join(', ')}: ${liveChargeRefusal}`)
}
