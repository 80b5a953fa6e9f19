import { roundCurrency } from '../../../common/money'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { isCreditPayment } from '../credit-payments'
import { refreshCustomerCreditBalance } from '../customer-balance'
import { syncCreditDebtReminder } from '../debts/reminder'
import { hasLiveCharge } from '../live-charge'
import { receivedForDebts } from '../received'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'
import { cancelDebts, isWrittenDown } from './cancel-debts'

export type Debt = {
  credit: CreditSaleRow
  installments: CreditInstallmentRow[]
  /** What the customer has paid of it and nobody has written down yet to be given back. */
  received: number
}

/** What goes with a sale when it is cancelled. */
export type CreditCancellationPlan = {
  selected: SaleRow
  /** The sale that made the debt; none for a receipt of a debt that no sale here made. */
  root: SaleRow | null
  /** The selected sale only books money that came in for a debt. */
  receipt: boolean
  /** The debts that end with the sale. */
  credits: Debt[]
  /** Those that ended before it, while it was still a sale on credit. */
  endedBefore: Debt[]
  /** What was paid when the goods were sold, and for a debt that was deleted since. */
  immediate: number
  /** What was paid, by card too, is written down to be given back, and not taken back at the terminal. */
  onCredit: boolean
  refundAmount: number
  /** A bank slip or Pix of the debt can still be paid. */
  blocked: boolean
  /** The sale itself. A cancelled debt alone leaves a sale to cancel. */
  alreadyCancelled: boolean
}

export type CreditCancellationResult = {
  creditSaleId: number | null
  /** The first entry by which the money is to be given back. */
  refundAccountId: number | null
  refundAmount: number
}

export const liveChargeRefusal =
  'Há cobrança bancária ativa neste fiado. Cancele ou estorne a cobrança no provedor antes de cancelar a dívida.'

const isReceipt = ({ sale_type }: SaleRow) => ['credit_receipt', 'debt_payment'].includes(sale_type)
const isCancelled = ({ status }: { status: string }) => status.toLowerCase() === 'cancelled'

const saleOf = (id: number | null) => statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(id)

/** Changes nothing. */
export function creditCancellationPlan(saleId: number): CreditCancellationPlan {
  const selected = saleOf(saleId)
  if (!selected) throw new Error('Venda não encontrada.')
  const receipt = isReceipt(selected)
  const root = (receipt ? saleOf(selected.parent_sale_id) : selected) ?? null
  const debts = debtsBehind(selected, root)
  if (!root && !debts.length)
    throw new Error('Recebimento sem fiado vinculado. Confira a origem nos detalhes antes de cancelar.')

  const credits = debts.filter(({ credit }) => !isCancelled(credit))
  const alreadyCancelled = isCancelled(selected) || (root ? isCancelled(root) : !credits.length)
  const onCredit = credits.length > 0 || (root?.sale_type === 'credit_origin' && !alreadyCancelled)
  const endedBefore = onCredit ? debts.filter(({ credit }) => isCancelled(credit)) : []
  const immediate = onCredit && root ? paidBesides(root.id, debts) : 0
  const received = [...credits, ...endedBefore].reduce((sum, debt) => sum + debt.received, immediate)
  return {
    selected,
    root,
    receipt,
    credits,
    endedBefore,
    immediate,
    onCredit,
    refundAmount: roundCurrency(received),
    blocked: credits.some(({ installments }) => installments.some(hasLiveCharge)),
    alreadyCancelled,
  }
}

/** Those of the sale; a receipt without a sale finds its own by the payment that it books. */
function debtsBehind(selected: SaleRow, root: SaleRow | null): Debt[] {
  const debts = (condition: string, value: unknown) =>
    statement<CreditSaleRow>(state.db, `SELECT * FROM credit_sales WHERE ${condition} ORDER BY id`).all(value)
  const ofSale = root ? debts('sale_id = ?', root.id) : []
  const found =
    ofSale.length || !isReceipt(selected)
      ? ofSale
      : debts(
          'id IN (SELECT credit_sale_id FROM credit_payments WHERE receipt_number = ?)',
          selected.external_payment_id,
        )
  return found.map(debtOf)
}

function debtOf(credit: CreditSaleRow): Debt {
  const installments = statement<CreditInstallmentRow>(
    state.db,
    'SELECT * FROM credit_installments WHERE credit_sale_id = ? ORDER BY installment_number, id',
  ).all(credit.id)
  const paid = roundCurrency(installments.reduce((sum, { paid_amount }) => sum + paid_amount, 0))
  const received = Math.max(0, paid, receivedForDebts(credit.sale_id))
  return { credit, installments, received: isWrittenDown(credit.id) ? 0 : received }
}

const sumOf = (sql: string, id: number): number =>
  roundCurrency(statement<{ sum: number | null }>(state.db, sql).get(id)?.sum)

/** Credit that the customer used goes back to them by itself. */
const paidAtOnce = `
  SELECT SUM(p.amount) AS sum FROM sale_payments p
  WHERE p.sale_id = ? AND p.status IN ('approved', 'paid', 'received') AND p.method_code <> 'customer_credit'
    AND NOT ${isCreditPayment('p')}`

function paidBesides(saleId: number, debts: readonly Debt[]): number {
  if (debts.some(({ credit }) => isWrittenDown(credit.id))) return 0
  return sumOf(paidAtOnce, saleId) + (debts.length ? 0 : receivedForDebts(saleId))
}

export type LinkedCancellation = {
  saleId: number
  approver?: { id?: number | null; name?: string } | null
  reason?: string
  stamp?: string
  source?: string
}

/**
 * Ends the debt of a sale that is being cancelled and writes down what is to be given back. No money moves here. Part of
 * the caller's transaction, before the sale itself is marked. Null where there was neither debt nor money.
 */
export function cancelLinkedCreditSaleForSale({
  saleId,
  approver = null,
  reason = '',
  stamp = now(),
  source = 'sale_cancel',
}: LinkedCancellation): CreditCancellationResult | null {
  const plan = creditCancellationPlan(saleId)
  const { root, credits } = plan
  if (!credits.length && !plan.refundAmount) return null
  if (plan.blocked) throw new Error(liveChargeRefusal)
  const result = cancelDebts(plan, { reason, stamp, today: businessDate(stamp), approver })
  for (const { credit } of credits) {
    refreshCustomerCreditBalance(credit.customer_id, stamp)
    syncCreditDebtReminder(credit.id)
  }
  if (root) {
    statement(
      state.db,
      `UPDATE sale_payments SET status = 'cancelled' WHERE sale_id = ? AND ${isCreditPayment('sale_payments')}`,
    ).run(root.id)
    statement(
      state.db,
      "UPDATE service_quotes SET status = 'cancelled', cloud_synced_at = '', updated_at = ? WHERE sale_id = ?",
    ).run(stamp, root.id)
  }
  audit(approver?.id, 'credit.cancelled_with_sale', {
    saleId,
    ...result,
    creditIds: credits.map(({ credit }) => credit.id),
    reason,
    source,
    authorizedBy: approver?.name || null,
  })
  return result
}
