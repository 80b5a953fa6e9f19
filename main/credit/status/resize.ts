import { roundCurrency, splitCurrency, toCents } from '../../../common/money'
import { creditInstallments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { hasLiveCharge } from '../live-charge'
import { owedStatus } from '../open-balance'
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
  for (const [index, installment] of open.entries()) resize(installment, shares[index]!, stamp)
  recalculateCreditSaleState(credit.id!, credit.customer_id, stamp)
}

function resize(installment: CreditInstallmentRow & { id: number }, left: number, stamp: string): void {
  const amount = roundCurrency(installment.paid_amount + left)
  const interest = Math.min(installment.interest_amount, amount)
  updateRow(state.db, creditInstallments, installment.id, {
    amount,
    interest_amount: interest,
    late_interest_amount: Math.min(installment.late_interest_amount, interest),
    principal_amount: roundCurrency(amount - interest),
    ...(left
      ? { status: owedStatus(installment.due_date), paid_at: null }
      : { status: 'paid', paid_at: installment.paid_at || stamp }),
    updated_at: stamp,
  })
}
