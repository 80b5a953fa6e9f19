import { create } from 'zustand'
import { idOf, textOf } from '../../../common/fields'
import { isKitchenEnabled } from '../../checkout/sale/service-mode'
import { usePos } from '../../pos/state'
import { rendererApi } from '../../shell/client'

type Offer = {
  /** The shop brings the goods itself. */
  ownDelivery: boolean
  /** Orders can wait in "Delivery" for their money: that takes an online store. */
  paidLater: boolean
  drivers: { id: number; name: string }[]
}

/** What a till offers for an order that leaves the shop. */
export const useOffer = create<Offer>(() => ({ ownDelivery: false, paidLater: false, drivers: [] }))

async function readOffer(): Promise<void> {
  const [settings, drivers] = await Promise.all([
    rendererApi.invoke('delivery:settings'),
    rendererApi.invoke('delivery:drivers:list'),
  ])
  const named = drivers.rows.map(({ id, name }) => ({ id: idOf(id), name: textOf(name) }))
  useOffer.setState({
    ownDelivery: settings.ownDeliveryEnabled,
    paidLater: !drivers.pendingCreation,
    drivers: named.filter(({ id, name }) => id && name),
  })
}

/** Known before anybody looks: it is read while the customer says how they pay. */
export function keepOfferKnown(): void {
  // What was known before is offered; the cloud refuses what it no longer does.
  const read = () => void readOffer().catch(() => {})
  usePos.subscribe((now, before) => {
    if (now.checkoutOpen && !before.checkoutOpen && isKitchenEnabled(now)) read()
  })
  rendererApi.on('fast-remote:updated', ({ key }) => {
    if (usePos.getState().checkoutOpen && ['delivery_settings', 'delivery_drivers'].includes(key)) read()
  })
}
