import { textOf } from '../../../common/fields'
import { stillWaits, updateCharge } from '../../pos/payments/paying'
import { pos } from '../../pos/state'
import type { PendingCharge } from '../../pos/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { backToPayment, settleCharge } from './go-on'
import { listenForLeft } from './left'
import { orderStatus } from './status'

/* An order at the card terminal that the provider knows. It waits on the screen before it is sent, so that none is lost. */

export async function followOrder(charge: PendingCharge, stopped: () => boolean): Promise<void> {
  if (!charge.orderId) return placeOrder(charge)
  const status = await orderStatus(charge)
  if (stopped() || !stillWaits(charge)) return
  if (status === 'paid') await settleCharge(charge, { externalPaymentId: charge.orderId })
  else if (status === 'ended') {
    backToPayment(charge)
    notify('A maquininha não aprovou o cartão. Tente novamente ou escolha outra forma.', 'warning', 9000)
  }
}

async function placeOrder(charge: PendingCharge): Promise<void> {
  const { payments, index, tablePartial, externalReference, offline: unheard } = charge
  const { amount, methodKind } = payments[index]!
  // Written down first: the page may be closed before the answer comes.
  updateCharge(charge, { offline: true })
  try {
    const order = await rendererApi.invoke('point:create', {
      amount,
      paymentType: methodKind,
      description: tablePartial ? `Parcial ${pos().draft.tableName || 'comanda'}` : 'Venda QuorvoOnline',
      externalReference,
    })
    const orderId = textOf(order.orderId)
    if (orderId && !stillWaits(charge)) listenForLeft({ ...charge, orderId })
    else if (orderId) updateCharge(charge, { orderId, offline: false })
  } catch (refusal) {
    // An earlier request may have reached the terminal: that this one did not says nothing of it.
    if (unheard || !stillWaits(charge)) return
    backToPayment(charge)
    notify(errorMessage(refusal, 'A maquininha não recebeu a cobrança.'), 'error', 12_000)
  }
}
