/*
 * Carries out the second phase: tells the terminal to keep the payment, then brings the payment's
 * row, its sale payments and the sale itself to their new status. tefConfirm ties the sale to the
 * row before it runs the bridge. On success approveInSales settles the sale; on failure
 * noteFailedConfirmation counts the attempt and marks the sale as waiting, and the error still
 * reaches the caller. paymentFields also serves the undo, the cancellation and the reprint.
 */
import { idOf } from '../../../common/fields'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { tefBridgeInvoke } from './invoke'
import {
  companyAtTerminal,
  storedTransaction,
  type TefReference,
  type TefRow,
  type TefTransaction,
  tefFindTransaction,
  tefTransactionPublic,
  updateTransaction,
} from './transactions'

export type Settled = TefTransaction & { ok: true; reused?: true }

/** What the bridge needs to find a payment again. An action's own fields stand between them, as bridges expect. */
export const paymentFields = (row: TefRow) => ({
  originalRequestUuid: row.request_uuid,
  providerReference: row.provider_reference ?? '',
  paymentType: row.payment_type,
  amountCents: row.amount_cents,
  saleRef: row.sale_ref,
})

/**
 * The id must belong to a stored row; the `!` takes that for granted.
 */
export const recordOf = (id: number): TefTransaction => tefTransactionPublic(storedTransaction(id)!)

/** The second phase: the sale is stored, so the terminal may keep the money. */
export async function tefConfirm(request: TefReference & { saleId?: number | null } = {}): Promise<Settled> {
  const row = tefFindTransaction(request)
  if (row.status === 'approved' && row.confirmation_status === 'confirmed')
    return { ...tefTransactionPublic(row), ok: true, reused: true }
  // An 'approved' row that was not marked 'confirmed' passes too, for instance one stored with
  // 'not_required'.
  if (row.status !== 'pending_confirmation' && row.status !== 'approved')
    throw new Error('Esta transação não está aguardando confirmação.')
  // The caller's sale wins over the stored one; with neither it is null and the confirmation goes
  // on without a sale.
  const saleId = idOf(request.saleId) || row.sale_id || null
  // Stored before the bridge runs, so that reverseCardPaymentsOfSale finds the payment by its sale
  // even if the confirmation fails.
  if (saleId !== row.sale_id) updateTransaction(row.id, { sale_id: saleId })
  const assertCompany = companyAtTerminal()
  const operatorId = state.currentOperator?.id ?? null
  try {
    const { originalRequestUuid, providerReference, ...payment } = paymentFields(row)
    const { result } = await tefBridgeInvoke('confirm', {
      originalRequestUuid,
      providerReference,
      pendingKey: row.pending_key ?? '',
      ...payment,
      saleId,
      confirm: true,
    })
    assertCompany()
    if (result.status !== 'approved' && result.status !== 'pending_confirmation')
      throw new Error(result.message || 'O SiTef não confirmou a transação.')
    durably(state.db, () => {
      const at = now()
      updateTransaction(row.id, {
        status: 'approved',
        confirmation_status: 'confirmed',
        confirmation_attempts: attemptsAfter(row),
        last_confirmation_error: '',
        message: result.message || 'Confirmada no TEF',
        response_json: JSON.stringify(result),
        confirmed_at: at,
        updated_at: at,
      })
      approveInSales(providerReference, saleId, at)
      audit(operatorId, 'tef.confirmed', { transactionId: row.id, saleId, providerReference })
    })
    return { ...recordOf(row.id), ok: true }
  } catch (error) {
    // With another company open this throws, and the failure is not noted in the wrong database.
    assertCompany()
    durably(state.db, () => noteFailedConfirmation(row, saleId, messageOf(error).slice(0, 500)))
    throw error
  }
}

/**
 * Counts from the stored row, not from the one read before the bridge ran; an empty count gives 0
 * + 1 = 1.
 */
const attemptsAfter = ({ id }: TefRow) => (storedTransaction(id)?.confirmation_attempts ?? 0) + 1

function noteFailedConfirmation(row: TefRow, saleId: number | null, reason: string): void {
  const at = now()
  // `status` is left as it is, so a payment that waits for confirmation can be confirmed again or
  // undone.
  updateTransaction(row.id, {
    confirmation_attempts: attemptsAfter(row),
    last_confirmation_error: reason,
    message: reason,
    // Nobody approved it yet, and a failure does not change that.
    confirmation_status: row.confirmation_status === 'unknown' ? 'unknown' : 'pending',
    updated_at: at,
  })
  if (!saleId) return
  if (row.provider_reference)
    statement(
      state.db,
      "UPDATE sale_payments SET status = 'pending_confirmation' WHERE external_payment_id = ? AND sale_id = ?",
    ).run(row.provider_reference, saleId)
  statement(
    state.db,
    "UPDATE sales SET payment_status = 'pending_confirmation', synced_at = NULL, updated_at = ? WHERE id = ?",
  ).run(at, saleId)
}

/** The payment counts again, and with the last one its sale: as paid, or as owed where a part was sold on credit. */
function approveInSales(reference: string, saleId: number | null, at: string): void {
  // With a sale known, just its payments change; without one the reference alone decides, and
  // RETURNING tells which sales are touched.
  const ofPayment = reference
    ? statement<{ sale_id: number }>(
        state.db,
        `UPDATE sale_payments SET status = 'approved' WHERE external_payment_id = ? AND (? IS NULL OR sale_id = ?)
         RETURNING sale_id`,
      ).all(reference, saleId, saleId)
    : []
  // The known sale is included even if no payment row carried the reference, and the set keeps it
  // from being updated twice. With two cards, confirming the first leaves the sale at
  // 'pending_confirmation' because the second still waits; confirming the second makes it
  // 'approved', or 'pending' where a part is owed.
  for (const id of new Set([...ofPayment.map(payment => payment.sale_id), ...(saleId ? [saleId] : [])]))
    statement(
      state.db,
      `UPDATE sales SET synced_at = NULL, updated_at = @at, payment_status =
         CASE WHEN EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = @id AND status = 'pending')
              THEN 'pending' ELSE 'approved' END
       WHERE id = @id AND payment_status = 'pending_confirmation'
         AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = @id AND status = 'pending_confirmation')`,
    ).run({ id, at })
}
