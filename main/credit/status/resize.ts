import { roundCurrency, splitCurrency, toCents } from '../../../common/money'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { resizeInstallment } from '../installment'
import { hasLiveCharge } from '../live-charge'
import { recalculateCreditSaleState } from '../recalculate'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'

export const belowReceived =
  'O novo total é menor que o valor já recebido. Estorne o recebimento antes de reduzir a venda.'

/**
 * A sale came to cost more or less: what is still owed for it is levelled out over the installments that are not paid yet,
 * or stands on the last one where all are. Part of the caller's transaction.
 */
export function resizeCredit(credit: Pick<CreditSaleRow, 'id' | 'customer_id'>, change: number, stamp = now()): void {
  if (!toCents(change)) return
  const installments = statement<CreditInstallmentRow & { id: number }>(
    state.db,
    `SELECT * FROM credit_installments WHERE credit_sale_id = ? AND status <> 'cancelled'
     ORDER BY installment_number, id`,
  ).all(credit.id)
  if (!installments.length) throw new Error('Reative o carnê antes de alterar o total da venda.')
  const unpaid = installments.filter(({ amount, paid_amount }) => toCents(amount) > toCents(paid_amount))
  const open = unpaid.length ? unpaid : installments.slice(-1)
  if (open.some(hasLiveCharge))
    throw new Error('Cancele a cobrança emitida no provedor antes de alterar o valor da venda.')

  const owed = open.reduce((sum, { amount, paid_amount }) => sum + amount - paid_amount, change)
  if (toCents(owed) < 0) throw new Error(belowReceived)
  const shares = splitCurrency(owed, open.length)
  for (const [index, { id, paid_amount, interest_amount }] of open.entries())
    resizeInstallment(id, { amount: roundCurrency(paid_amount + shares[index]!), interest_amount }, stamp)
  recalculateCreditSaleState(credit.id!, credit.customer_id, stamp)
}
