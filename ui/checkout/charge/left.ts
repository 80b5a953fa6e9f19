import { currency } from '../../../common/money'
import { pos } from '../../pos/state'
import type { PendingCharge } from '../../pos/types'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { repeat } from './repeat'
import { chargeStatus, orderStatus } from './status'
import { chargeAmount } from './steps'

const everyMs = 30_000
const dayMs = 86_400_000

/**
 * A charge was let go that the customer can still pay. It is asked about until that is over: by then the sale may have been
 * paid in another way, and only whoever is at the till can give money back.
 */
export function listenForLeft(charge: PendingCharge): void {
  const { type, paymentId, orderId } = charge
  const isCard = type === 'point'
  if (isCard ? !orderId : type !== 'pix' || !paymentId) return
  const { companyScope } = pos()
  const until = Date.now() + dayMs
  const work = repeat(
    async () => {
      if (pos().companyScope !== companyScope || Date.now() > until) return work.stop()
      const status = isCard
        ? await orderStatus(charge)
        : chargeStatus(await rendererApi.invoke('pix:status', { paymentId }))
      if (status === 'waiting') return
      work.stop()
      if (status !== 'paid') return
      const amount = currency(chargeAmount(charge))
      const paid = isCard
        ? `Cartão de ${amount} aprovado depois da espera.`
        : `PIX de ${amount} pago depois de cancelado aqui.`
      notify(`${paid} Se a venda foi paga de outra forma, devolva.`, 'error', 30_000)
    },
    () => everyMs,
  )
}
