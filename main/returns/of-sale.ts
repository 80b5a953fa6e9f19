import { statement } from '../database/statements'
import { state } from '../frame/state'

/** Whether goods of a sale were returned or exchanged. They are back already and must not come back twice. */
export const hasActiveReturn = (saleId: number): boolean =>
  statement(state.db, "SELECT 1 FROM product_returns WHERE sale_id = ? AND status = 'active' LIMIT 1").get(saleId) !==
  undefined

/** Refuses to take a sale back while the credit that the customer paid it with would be lost. */
export function assertCustomerCreditReturns(saleId: number): void {
  // TODO(returns): it goes back to the customer then. Only sales of older versions took any.
  const used =
    "SELECT 1 FROM sale_payments WHERE sale_id = ? AND method_code = 'customer_credit' AND status = 'approved'"
  if (statement(state.db, used).get(saleId))
    throw new Error(
      'Esta venda usou crédito do cliente, que ainda não pode ser devolvido neste caixa. Nada foi cancelado.',
    )
}

/** Gives the customer back what a cancelled sale took of their credit. Part of the caller's transaction. */
export function restoreCustomerCreditOfSale(_saleId: number, _stamp: string): void {
  // TODO(returns): such sales are refused before.
}
