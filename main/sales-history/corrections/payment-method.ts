import { idOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { calculatePaymentMethodFee } from '../../../common/pricing/method-fees'
import { isConfirmedOutside } from '../../../common/selling/confirmed-payment'
import { changeablePayments, confirmedText } from '../../../common/selling/edited-payments'
import { type CashToHand, nothingToGiveBack, type ToGiveBack } from '../../../common/selling/money-back'
import { authorizeAdminPin } from '../../access/authorize'
import { recountClosed } from '../../cash/recount'
import { renamingCash } from '../../cash/sale-cash'
import { scheduleOperationalSync } from '../../changes/schedule'
import { isCreditPayment } from '../../credit/credit-payments'
import { durably } from '../../database/durable'
import { salePayments, sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import type { PaymentMethod } from '../../payments/methods'
import { obstacleOfParts, saleParts } from '../../sale/parts'
import { feeColumns } from '../../sale/store/payment-rows'
import { netColumns } from '../../sale/store/sale-row'
import type { SaleRow } from '../../sale/store/store-sale'
import { saleAccessDescriptor } from '../access'
import { salePayments as livePayments, type SaleDetails, type SalePaymentRow, saleDetails } from '../details'
import { assertUntouched, customerCreditRefusal, debtOf, dropDebt, usedCustomerCredit } from './debt'
import { reasonOf } from './reason'

export type PaymentChange = {
  saleId?: unknown
  saleUuid?: unknown
  /** The new method: by its id, else its code, else its name as another computer calls it. */
  methodId?: unknown
  methodCode?: unknown
  methodName?: unknown
  receivedAmount?: unknown
  installments?: unknown
  externalPaymentId?: unknown
  payerName?: unknown
  reason?: unknown
  approvedBy?: { id?: number | null; name?: string } | null
  requestedBy?: string
  source?: 'local' | 'local_admin' | 'host_local' | 'host_remote_command'
}

/** The request of the sales screen. */
export type PaymentChangeRequest = Pick<PaymentChange, 'saleId' | 'methodId' | 'receivedAmount' | 'reason'> & {
  pin: string
}

export function changePaymentMethod(request: PaymentChangeRequest): SaleDetails & ToGiveBack {
  const { pin, saleId, methodId, receivedAmount, reason } = request ?? {}
  const approvedBy = authorizeAdminPin(pin, 'change_sale_payment')
  const requestedBy = state.currentOperator?.name ?? ''
  const change = { saleId, methodId, receivedAmount, reason, approvedBy, requestedBy }
  return changeSalePaymentMethodLocal({ ...change, source: 'local_admin' })
}

/**
 * Puts one payment by another method in the place of all that a sale has. Only what is written here changes: no money moves.
 * Answers with what an earlier correction had said to hand over in cash, and counts no more.
 */
export function changeSalePaymentMethodLocal(change: PaymentChange): SaleDetails & ToGiveBack {
  const { source = 'local', approvedBy = null, requestedBy = '' } = change
  const reason = reasonOf(change.reason)
  const sale = changeable(change)
  const method = newMethod(change)
  const onCredit = method.kind === 'credit'
  if (method.code === 'customer_credit' || usedCustomerCredit(sale.id))
    throw new Error(`${customerCreditRefusal} Para corrigir esta venda, cancele-a primeiro.`)
  const debt = debtOf(sale.id)
  if (onCredit && !debt)
    throw new Error(
      'Para transformar uma venda comum em fiado, use o módulo Fiados para informar cliente, vencimentos e parcelas corretamente.',
    )
  // Its debt may have been cancelled alone since.
  const wasPaidAtOnce = !onCredit && sale.status === 'credit_receivable'
  if (wasPaidAtOnce) assertUntouched(sale.id)

  const previous = livePayments(sale.id)
  const { db } = state
  const cash = durably(db, () => {
    const stamp = now()
    if (wasPaidAtOnce) dropDebt(sale.id, stamp)
    const cash = renamePayments(sale, method, change, { settled: debt?.status === 'paid', stamp })
    // The receipt of a debt is booked twice: the customer's papers and statement read it there.
    statement(db, 'UPDATE credit_payments SET payment_method = ? WHERE receipt_number = ?').run(
      method.name,
      sale.external_payment_id,
    )
    const by = approvedBy ?? { name: requestedBy }
    for (const part of saleParts) part.corrected?.(sale, { what: 'payment', settled: wasPaidAtOnce, by, reason, stamp })
    audit(approvedBy?.id, 'sale.payment_method_changed', {
      saleId: sale.id,
      saleUuid: sale.sync_uuid,
      oldMethod: sale.payment_method,
      previousPayments: previous.map(payment => ({
        methodCode: payment.method_code,
        methodName: payment.method_name,
        amount: payment.amount,
        status: payment.status,
        externalPaymentId: payment.external_payment_id,
      })),
      newMethod: method.code,
      reason,
      authorizedBy: approvedBy?.name || requestedBy,
      requestedBy,
      source,
    })
    return cash
  })
  push('commerce:changed', { source: 'sale-payment-changed', saleId: sale.id })
  const remote = source === 'host_remote_command' ? 'remota ' : ''
  scheduleOperationalSync(`da correção ${remote}da forma de pagamento`)
  return { ...saleDetails(sale.id), ...nothingToGiveBack, cash }
}

function changeable({ saleId, saleUuid }: PaymentChange): SaleRow {
  const id = idOf(saleId)
  const uuid = textOf(saleUuid)
  const find = statement<SaleRow>(
    state.db,
    `SELECT * FROM sales WHERE ${id ? 'id' : "sync_uuid <> '' AND sync_uuid"} = ?`,
  )
  const sale = find.get(id || uuid)
  if (!sale || !['completed', 'credit_receivable'].includes(sale.status))
    throw new Error('Venda não encontrada ou não pode ser alterada.')
  if (!saleAccessDescriptor(sale).canManage)
    throw new Error('Esta venda pertence a outro caixa. Use o computador Host ou abra a venda no caixa de origem.')
  const obstacle = obstacleOfParts(sale, 'correct payment')
  if (obstacle) throw new Error(obstacle)
  return sale
}

export function newMethod({ methodId, methodCode, methodName }: PaymentChange): PaymentMethod {
  const active = statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE active = 1 ORDER BY id').all()
  const name = textOf(methodName).toLowerCase()
  const found =
    active.find(({ id }) => id === idOf(methodId)) ??
    active.find(({ code }) => code === textOf(methodCode)) ??
    active.find(method => name !== '' && textOf(method.name).toLowerCase() === name)
  if (!found)
    throw new Error('Forma de pagamento não encontrada neste caixa. Sincronize as configurações e tente novamente.')
  return found
}

type PaidBefore = SalePaymentRow & { id: number; fee_amount: number }

/**
 * What was paid down for a debt is in the drawer and stays; only the rest changes its name. What guests paid ahead at their
 * table, and what a provider has confirmed, stays in any case.
 */
function paidBefore(saleId: number, onCredit: boolean): PaidBefore[] {
  const paid = statement<PaidBefore>(
    state.db,
    `SELECT * FROM sale_payments p WHERE sale_id = ? AND status = 'approved' AND NOT ${isCreditPayment('p')}`,
  ).all(saleId)
  return onCredit ? paid : changeablePayments(paid).kept
}

/**
 * What the payments besides these brought in; null where a part of it was owed, or nobody wrote payments down. Of a table's
 * bill that was paid twice it is less than the total: what guests paid ahead belongs to the other sale.
 */
function receivedBesides(saleId: number, kept: readonly PaidBefore[]): number | null {
  const received = paidBefore(saleId, true)
  const written = statement<number>(state.db, 'SELECT COUNT(*) FROM sale_payments WHERE sale_id = ?')
    .pluck()
    .get(saleId)
  if (!received.length || written !== received.length) return null
  return roundCurrency(sumOf(received) - sumOf(kept))
}

const sumOf = (payments: readonly PaidBefore[]) => payments.reduce((sum, { amount }) => sum + amount, 0)

type How = {
  /** The debt behind the sale is paid already. */
  settled: boolean
  stamp: string
}

/** Every drawer that was thought to have the sale's cash follows. */
export function renamePayments(sale: SaleRow, method: PaymentMethod, change: PaymentChange, how: How): CashToHand {
  const by = { approver: change.approvedBy, stamp: how.stamp }
  const { cash, registers } = renamingCash(sale.id, by, () => replacePayments(sale, method, change, how))
  recountClosed([sale.id], registers)
  return cash
}

function replacePayments(sale: SaleRow, method: PaymentMethod, change: PaymentChange, { settled, stamp }: How): void {
  const { db } = state
  const onCredit = method.kind === 'credit'
  const kept = paidBefore(sale.id, onCredit)
  const total = roundCurrency(sale.total)
  const rest = roundCurrency(total - sumOf(kept))
  const received = receivedBesides(sale.id, kept)
  // A sale may lack two cents.
  const amount = received !== null && toCents(rest) - toCents(received) > 2 ? received : rest
  const confirmed = kept.filter(payment => !payment.table_partial_id && isConfirmedOutside(payment))
  if (!onCredit && confirmed.length && amount <= 0)
    throw new Error(`${confirmedText(confirmed)}. Cancele a venda e refaça.`)
  if (!onCredit && kept.length && amount <= 0)
    throw new Error('Esta venda já foi paga antes por inteiro. Não há outro pagamento para trocar.')
  const handed = method.kind === 'cash' ? roundCurrency(numberOf(change.receivedAmount)) : 0
  const given = onCredit ? 0 : Math.max(amount, handed)
  const status = onCredit && !settled ? 'pending' : 'approved'
  const fee = feeColumns(calculatePaymentMethodFee(method, amount, numberOf(change.installments) || 1))

  statement(db, 'DELETE FROM sale_payments WHERE sale_id = ? AND id NOT IN (SELECT value FROM json_each(?))').run(
    sale.id,
    JSON.stringify(kept.map(({ id }) => id)),
  )
  insertRow(db, salePayments, {
    sale_id: sale.id,
    payment_method_id: method.id,
    method_code: method.code,
    method_name: method.name,
    amount,
    received_amount: given,
    change_amount: Math.max(0, roundCurrency(given - amount)),
    ...fee,
    provider: method.provider,
    external_payment_id: textOf(change.externalPaymentId) || null,
    status,
    created_at: stamp,
    payer_name: textOf(change.payerName),
  })
  const fees = roundCurrency(kept.reduce((sum, payment) => sum + payment.fee_amount, fee.fee_amount))
  updateRow(db, sales, sale.id, {
    payment_method: kept.length ? 'mixed' : method.code,
    payment_status: status,
    payment_fee_total: fees,
    ...netColumns(total, { ...sale, payment_fee_total: fees }),
    ...(!onCredit && {
      status: 'completed',
      sale_type: sale.sale_type === 'credit_origin' ? 'sale' : sale.sale_type,
      sale_origin: sale.sale_origin === 'credit_sale' ? 'pos' : sale.sale_origin,
    }),
    updated_at: stamp,
    synced_at: null,
  })
}
