import { currency } from '../../../common/money'
import { chargeOf, stillWaits } from '../../pos/payments/paying'
import { pos } from '../../pos/state'
import { closeWindow } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import type { Authorization } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../shell/kit/notices/notify'
import { settleCharge } from './go-on'
import { inParts, isByHand } from './steps'

/* What the operator confirms: money on the counter, a slip of the card terminal, the bank's statement. */

const handMarks: Record<string, string> = { 'manual-terminal': 'terminal-manual', 'manual-cash': 'cash-confirmed' }

export async function confirmManualCharge(): Promise<void> {
  const { paying } = pos()
  if (paying.at !== 'waiting' || !isByHand(paying.charge)) return
  const { charge } = paying
  const { type, index, deferredCredit, remainingAfter, tablePartial } = charge
  const { methodId, amount } = charge.payments[index]!
  const confirmed = await settleCharge(
    charge,
    deferredCredit
      ? {
          externalPaymentId: null,
          deferredConfirmed529: { methodId, amount },
          status: 'pending',
          receivedAmount: 0,
        }
      : {
          externalPaymentId: `${handMarks[type] ?? 'manual-confirmed'}-${Date.now()}-${index}`,
          deferredConfirmed529: null,
        },
  )
  // A sale that is stored has told its number: nothing takes the place of that.
  if (!confirmed || tablePartial || !pos().checkoutOpen) return
  const next = inParts(charge) && remainingAfter > 0 ? `Agora cobre ${currency(remainingAfter)} na próxima forma.` : ''
  notify(`${charge.methodName || 'Pagamento'} confirmado. ${next}`.trim())
}

/** A PIX that no provider confirms: the operator has seen the money in the shop's account. */
export async function confirmManualPixReceived(): Promise<void> {
  const { paying } = pos()
  if (paying.at !== 'waiting' || !['pix-manual', 'pix-unavailable'].includes(paying.charge.type)) return
  const { charge } = paying
  if (charge.reconnecting) return
  const unavailable = charge.type === 'pix-unavailable'
  const confirmed = await settleCharge(charge, {
    externalPaymentId: charge.paymentId || `pix-recebido-manual-${Date.now()}`,
    ...(unavailable && { manualOverride: true }),
  })
  if (confirmed && !charge.tablePartial && pos().checkoutOpen)
    notify(unavailable ? 'PIX marcado como recebido manualmente.' : 'PIX recebido.')
}

/** Who answers for a PIX that the provider has not confirmed. The operator's own rights do not count. */
export const authorizePix = (paymentId: string | undefined, { pin, reason }: Authorization) =>
  rendererApi.invoke('operator:authorize', {
    permission: 'finance',
    message: `Confirmação manual do PIX Checkout ${paymentId ?? ''}. ${reason || 'Falha de internet ou retorno automático.'}`,
    pin,
    strict: true,
  })

export const authorizedNotice = 'PIX Checkout confirmado manualmente com autorização administrativa.'

export async function confirmPixWithAuthorization(authorization: Authorization): Promise<void> {
  const charge = chargeOf()
  if (charge?.type !== 'pix' || !stillWaits(charge)) return
  await authorizePix(charge.paymentId, authorization)
  if (!stillWaits(charge)) return
  closeWindow()
  const confirmed = await settleCharge(charge, {
    externalPaymentId: `mp-manual-${charge.paymentId || Date.now()}`,
    manualOverride: true,
  })
  if (confirmed && !charge.tablePartial) notify(authorizedNotice, 'warning')
}
