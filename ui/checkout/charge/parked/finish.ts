import { textOf } from '../../../../common/fields'
import type { ParkedCharge } from '../../../pos/types'
import { errorMessage } from '../../../shell/error-message'
import type { Authorization } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { finalizeSale } from '../../sale/finalize'
import { authorizedNotice, authorizePix } from '../confirm'
import { charges, hideParkedCharge, setCharges } from '../state'
import { parkedById, removeParked, updateParked } from './list'

/**
 * Stores the sale of a parked charge that is paid, from what it was when it was parked and under the id that it had then.
 * A sale that cannot be stored stays in sight, with its payment, until it is.
 */
export async function completeParkedCharge(
  { id }: Pick<ParkedCharge, 'id'>,
  paidId?: string,
  manualOverride = false,
): Promise<boolean> {
  const charge = parkedById(id)
  // The background, a confirmation and a second try may all come at once.
  if (!charge || charge.status === 'processing') return false
  const { context, agreement, index, tabId, tabLabel } = charge
  const paymentId = paidId || charge.approvedExternalId || charge.paymentId || `pix-manual-${Date.now()}`
  updateParked(id, { status: 'processing', approvedExternalId: paymentId, error: '' })
  const payments = charge.payments.with(index, {
    ...charge.payments[index]!,
    externalPaymentId: paymentId,
    status: 'approved',
    manualOverride,
  })
  try {
    await finalizeSale(payments, null, { ...context, tabId, tabLabel, agreement, parked: true })
    removeParked(id)
    hideParkedCharge(id)
    return true
  } catch (failure) {
    const error = errorMessage(failure, 'O pagamento foi aprovado, mas a venda precisa ser concluída novamente.')
    updateParked(id, { status: 'error', paymentApproved: true, error })
    notify(`Pagamento confirmado, mas a venda ainda não foi concluída: ${error}`, 'error', 12_000)
    return false
  }
}

/** A PIX to the shop's own key: the operator has seen the money. */
export async function confirmParkedManualPix({ id, type, paymentId }: ParkedCharge): Promise<void> {
  if (type !== 'pix-manual' || parkedById(id)?.status !== 'waiting') return
  await completeParkedCharge({ id }, paymentId || `pix-manual-${Date.now()}`)
}

export async function confirmPendingPixWithAuthorization(authorization: Authorization): Promise<void> {
  const charge = parkedById(charges().confirmingId)
  if (charge?.type !== 'pix') return
  await authorizePix(charge.paymentId, authorization)
  setCharges({ confirmingId: '' })
  // It may have been paid, and its sale stored, while somebody typed the PIN.
  if (!parkedById(charge.id)) return
  const done = await completeParkedCharge(charge, `mp-manual-${charge.paymentId || Date.now()}`, true)
  if (done) notify(authorizedNotice, 'warning')
}

/** "Tentar concluir novamente": the payment is known, only its sale is missing. */
export const retryParkedSale = (charge: ParkedCharge): Promise<boolean> =>
  completeParkedCharge(charge, textOf(charge.approvedExternalId) || charge.paymentId)
