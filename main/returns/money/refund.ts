/*
 * Pays a refund out of the open cash session and takes it back when the return is cancelled. Each
 * direction writes a cash movement and ties it to the return's one refund row. That row also
 * guards against doing things twice: if it exists nothing more is paid out, and once reversed_at
 * is set nothing more is recovered. Both directions need an administrator's PIN, an explicit
 * confirmation and an open session.
 */
import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { CashSession } from '../../../common/selling/cash'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import type { UserRow } from '../../access/operators/pin-hash'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { cashSessionSummary } from '../../cash/summary'
import { saleReturnRefunds } from '../../database/schema/returns'
import { cashMovements } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { ReturnCancellation, ReturnRequest } from '../goods/types'
import type { ProductReturn } from '../records'
import type { ReturnFinancialPlan } from './types'

/*
 * Money that went back to a customer from the drawer, or as a PIX that somebody has made at the bank. It is written down
 * here; nothing is asked of a bank.
 */

export type Refund = RowOf<typeof saleReturnRefunds>

/**
 * A recovered refund is found here too, since its row is marked and not deleted.
 */
export const refundOf = (returnId: number): Refund | undefined =>
  statement<Refund>(state.db, 'SELECT * FROM sale_return_refunds457 WHERE return_id = ?').get(returnId)

const administrator = (pin: unknown): UserRow =>
  authorizeOwnerAdminPin(pin, 'devolver dinheiro ou PIX ao cliente', 'refundAdminPin')

/** Hands over what is left after the debt. The PIN is asked for even when that is nothing. */
export function recordRefund(returnId: number, plan: ReturnFinancialPlan, request: ReturnRequest, stamp: string): void {
  const { disposition: method, availableSettlementCents: cents, sale } = plan
  // Credit and none hand over no money, so they pass without a PIN.
  if (refundOf(returnId) || (method !== 'cash' && method !== 'pix')) return
  const approver = administrator(request.refundAdminPin)
  if (!cents) return
  // Only a real true counts; a text or a 1 is refused.
  if (request.refundConfirmed !== true) throw new Error('Confirme a entrega do dinheiro ou o PIX realizado ao cliente.')
  // Asked again although the quote did so, because the drawer may have paid out money in between.
  const session = payingSession(method, cents)
  const reference = textOf(request.refundReference).slice(0, 180)
  const { return_number } = returnById(returnId)
  const order = sale.technicalOrderNumber && ` • OS ${sale.technicalOrderNumber}`
  const movementId = moveMoney({
    sessionId: session.id,
    type: 'withdrawal',
    cents,
    method,
    returnId,
    approver,
    note: `Devolução ${return_number} • venda ${sale.number}${order} • autorizado por ${approver.name || approver.id}${reference && ` • ${reference}`}`,
    stamp,
  })
  // Keeps the approver's name next to the id, so the slip can print it without looking the user
  // up. The amount stays in cents here, while the movement holds reais.
  insertRow(state.db, saleReturnRefunds, {
    return_id: returnId,
    method,
    amount_cents: cents,
    cash_session_id: session.id,
    movement_id: movementId,
    approved_by: approver.id!,
    approved_by_name: approver.name ?? '',
    reference,
    created_at: stamp,
  })
}

/** The drawer that pays. Asked with the quote already: whoever reads what goes back takes it out and hands it over. */
export function payingSession(method: 'cash' | 'pix', cents: number): CashSession {
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Abra o caixa para registrar o reembolso.')
  // Only cash is measured against the drawer; PIX needs an open session and nothing more. A refund
  // equal to the expected cash is allowed.
  if (method === 'cash' && cents > toCents(cashSessionSummary(session.id)?.expected))
    throw new Error('Dinheiro insuficiente na gaveta para este reembolso.')
  return session
}

/** The customer has given the money back. It goes into the session that is open now, whichever paid it out. */
export function recoverRefund(returnId: number, request: ReturnCancellation, stamp: string): void {
  const refund = refundOf(returnId)
  // A return without a refund, or with one already recovered, can be cancelled without the refund
  // PIN or confirmation.
  if (!refund || refund.reversed_at) return
  // Falls back to the PIN given for the cancellation itself when there is none for the refund.
  const approver = administrator(request.refundAdminPin || request.pin)
  if (request.refundReversalConfirmed !== true)
    throw new Error('Confirme que o dinheiro ou PIX do reembolso foi recuperado antes de cancelar.')
  // Not payingSession, because money comes in and the cash in the drawer sets no limit.
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Abra o caixa para registrar o valor recuperado.')
  const movementId = moveMoney({
    sessionId: session.id,
    type: 'supply',
    cents: refund.amount_cents,
    method: refund.method,
    returnId,
    approver,
    note: `Recuperação do reembolso ${returnById(returnId).return_number} • autorizado por ${approver.name || approver.id}`,
    stamp,
  })
  // The first movement stays as it is. The row then points to both, the withdrawal and the supply
  // that balances it.
  statement(
    state.db,
    'UPDATE sale_return_refunds457 SET reversal_movement_id = ?, reversed_at = ? WHERE return_id = ?',
  ).run(movementId, stamp, returnId)
}

/**
 * Expects the return to exist; an unknown id would fail at the first field that is read.
 */
const returnById = (id: number): ProductReturn =>
  statement<ProductReturn>(state.db, 'SELECT * FROM product_returns WHERE id = ?').get(id)!

/**
 * cents is given without a sign in both directions; type alone tells whether money leaves or
 * enters.
 */
type Moved = {
  sessionId: number
  type: 'withdrawal' | 'supply'
  cents: number
  method: string
  returnId: number
  approver: UserRow
  note: string
  stamp: string
}

/**
 * Writes the amount in reais, 5000 cents as 50, and gives back the movement's id for the refund
 * row. The signed-in operator and the approver are stored apart, as they may be two people;
 * without an operator the id is null and the name empty.
 */
function moveMoney({ sessionId, type, cents, method, returnId, approver, note, stamp }: Moved): number {
  const operator = state.currentOperator
  return insertRow(state.db, cashMovements, {
    cash_session_id: sessionId,
    type,
    amount: cents / 100,
    payment_method: method,
    purpose_code: type === 'withdrawal' ? 'customer_refund' : 'customer_refund_reversal',
    counterparty_name: returnById(returnId).customer_name ?? '',
    created_by_id: operator?.id ?? null,
    created_by_name: operator?.name ?? '',
    authorized_by_id: approver.id,
    authorized_by_name: approver.name ?? '',
    note,
    created_at: stamp,
  })
}
