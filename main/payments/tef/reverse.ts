/*
 * Returns money that was taken at the card terminal: an undo for a payment whose second phase is
 * still open, a cancellation for one that was confirmed. Both find the row, answer at once when
 * the work is already done, and otherwise hand their fields to giveBack, which runs the bridge and
 * changes the row after an accepted answer. reverseCardPaymentsOfSale picks between the two by the
 * stored status.
 */
import { textOf } from '../../../common/fields'
import { durably } from '../../database/durable'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { TefResult } from './answer'
import { tefBridgeInvoke } from './invoke'
import { paymentFields, recordOf, type Settled } from './settle'
import {
  companyAtTerminal,
  type TefReference,
  type TefRow,
  tefFindTransaction,
  tefTransactionPublic,
  updateTransaction,
} from './transactions'

export type Cancelled = Partial<TefResult> & { ok: true; transactionId: number; status: 'cancelled'; reused?: true }

/** Gives up a payment whose sale was not stored. */
export async function tefReversePending(request: TefReference = {}): Promise<Settled> {
  const row = tefFindTransaction(request)
  if (row.status === 'reversed') return { ...tefTransactionPublic(row), ok: true, reused: true }
  const { originalRequestUuid, providerReference, ...payment } = paymentFields(row)
  const pendingKey = row.pending_key ?? ''
  const fields = { originalRequestUuid, providerReference, pendingKey, ...payment, confirm: false }
  // 'approved' is accepted here as the bridge's approval of the undo, not of the payment.
  await giveBack('undo', row, fields, ['approved', 'reversed', 'cancelled'], 'O SiTef não confirmou o desfazimento.')
  return { ...recordOf(row.id), ok: true }
}

/** Gives back a payment that was confirmed. */
export async function tefCancel({ transactionId, providerReference }: TefReference = {}): Promise<Cancelled> {
  const row = tefFindTransaction({ transactionId, providerReference })
  const done = { ok: true, transactionId: row.id, status: 'cancelled' } as const
  if (row.status === 'cancelled') return { ...done, reused: true }
  const { originalRequestUuid, providerReference: reference, ...payment } = paymentFields(row)
  const fields = { providerReference: reference, originalRequestUuid, ...payment }
  const accepted = ['cancelled', 'approved']
  const result = await giveBack('cancel', row, fields, accepted, 'O TEF não confirmou o cancelamento.')
  // `done` comes last: the bridge may answer 'approved', meaning the cancellation, and the caller
  // still gets 'cancelled'.
  return { ...result, ...done }
}

async function giveBack(
  action: 'undo' | 'cancel',
  row: TefRow,
  fields: Record<string, unknown>,
  accepted: readonly string[],
  refusal: string,
): Promise<TefResult> {
  const assertCompany = companyAtTerminal()
  // Kept from before the wait, so the audit entry names whoever began it even if the operator
  // changes meanwhile.
  const operatorId = state.currentOperator?.id ?? null
  const { result } = await tefBridgeInvoke(action, fields)
  assertCompany()
  // A refusal leaves the row untouched, so the call can be repeated.
  if (!accepted.includes(result.status)) throw new Error(result.message || refusal)
  const at = now()
  // A cancellation leaves confirmation_status alone; an undo overwrites it, which also ends an
  // 'unknown'.
  const changed =
    action === 'undo'
      ? { status: 'reversed', confirmation_status: 'reversed', reversed_at: at }
      : { status: 'cancelled', cancelled_at: at }
  durably(state.db, () => {
    updateTransaction(row.id, {
      ...changed,
      message: result.message || (action === 'undo' ? 'Desfeita no TEF' : 'Cancelada no TEF'),
      response_json: JSON.stringify(result),
      updated_at: at,
    })
    audit(operatorId, action === 'undo' ? 'tef.reversed' : 'tef.cancelled', {
      transactionId: row.id,
      providerReference: textOf(row.provider_reference),
    })
  })
  return result
}

/**
 * Gives back all that a sale took on the card terminal, oldest first. The first failure ends it; what was given back by
 * then stays so, and a second call goes on from there.
 */
export async function reverseCardPaymentsOfSale(saleId: number): Promise<(Settled | Cancelled)[]> {
  // Rows given back earlier are 'reversed' or 'cancelled' by now and drop out of this list; that
  // is what lets a second call go on.
  const rows = statement<Pick<TefRow, 'id' | 'status'>>(
    state.db,
    `SELECT id, status FROM tef_transactions
     WHERE sale_id = ? AND status IN ('approved', 'pending_confirmation') ORDER BY id`,
  ).all(saleId)
  const given: (Settled | Cancelled)[] = []
  // With payment 4 'approved' and 6 'pending_confirmation', 4 is cancelled and then 6 is undone; a
  // failure at 4 leaves 6 unasked.
  for (const { id, status } of rows)
    given.push(await (status === 'pending_confirmation' ? tefReversePending : tefCancel)({ transactionId: id }))
  return given
}
