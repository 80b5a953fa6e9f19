import { liveChargeRefusal } from '../../credit/cancellation/cancellation'
import { refreshCustomerCreditBalance } from '../../credit/customer-balance'
import { syncCreditDebtReminder } from '../../credit/debts/reminder'
import { cancelInstallmentsOf } from '../../credit/installment'
import { hasLiveCharge } from '../../credit/live-charge'
import { receivedForDebts } from '../../credit/received'
import type { creditInstallments, creditSales } from '../../database/schema/credit'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { hasReturnedDebt } from '../../returns/of-sale'
import { cancelImmediateReceipts } from '../cancel/receipt-sales'

export type Debt = RowOf<typeof creditSales>

/** What the customer was to pay later for a sale; a cancelled debt is none. */
export const debtOf = (saleId: number): Debt | undefined =>
  statement<Debt>(state.db, "SELECT * FROM credit_sales WHERE sale_id = ? AND status <> 'cancelled'").get(saleId)

/** Whoever wants to pay by it must show its code. */
export const customerCreditRefusal =
  'O crédito do cliente só pode ser utilizado pelo checkout, com código ou PIN do administrador.'

export const usedCustomerCredit = (saleId: number): boolean =>
  statement(
    state.db,
    "SELECT 1 FROM sale_payments WHERE sale_id = ? AND method_code = 'customer_credit' AND status <> 'cancelled'",
  ).get(saleId) !== undefined

/**
 * Refuses to turn a debt into money that was paid at once, where the customer has paid of it or still can. Cancelled or
 * deleted since, it leaves what was paid.
 */
export function assertUntouched(saleId: number): void {
  if (receivedForDebts(saleId) > 0)
    throw new Error(
      'Esta dívida já possui recebimentos. Estorne os pagamentos do fiado antes de corrigir a forma original da venda.',
    )
  // The drawer would count money for goods that came back.
  if (hasReturnedDebt(saleId))
    throw new Error(
      'Uma devolução ou troca já foi abatida desta dívida. Cancele a devolução antes de corrigir a forma original da venda.',
    )
  const installments = statement<RowOf<typeof creditInstallments>>(
    state.db,
    'SELECT i.* FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id WHERE c.sale_id = ?',
  ).all(saleId)
  if (installments.some(hasLiveCharge)) throw new Error(liveChargeRefusal)
}

/** The sale turned out to be paid: its debt goes, and so do the receipts of what was paid down. */
export function dropDebt(saleId: number, stamp: string): void {
  const { db } = state
  const debt = debtOf(saleId)
  if (debt) {
    const at = { id: debt.id, stamp }
    statement(
      db,
      `UPDATE accounts SET status = 'cancelled', paid_at = NULL, updated_at = @stamp
       WHERE status <> 'paid' AND id IN (SELECT account_id FROM credit_installments WHERE credit_sale_id = @id)`,
    ).run(at)
    cancelInstallmentsOf(debt.id, stamp)
    statement(db, "UPDATE credit_sales SET status = 'cancelled', updated_at = @stamp WHERE id = @id").run(at)
    refreshCustomerCreditBalance(debt.customer_id, stamp)
    syncCreditDebtReminder(debt.id)
  }
  cancelImmediateReceipts(saleId, stamp)
}
