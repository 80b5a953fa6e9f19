/*
 * Opens the deliveries screen in a window over the till, passing what it should start with through
 * a small store, because openWindow takes just a name.
 */
import { useEffect } from 'react'
import { create } from 'zustand'
import { closeWindow, openWindow } from '../../../../ui/pos/windows'
import { openScreen } from '../../../../ui/shell/boot/open-screen'
import { Modal } from '../../../../ui/shell/kit/dialogs/Modal'
import { firePageEvent } from '../../../../ui/shell/page-events'
import type { DeliveriesScreenProps } from '../DeliveriesScreen'
import { openDeliverySale } from './open-sale'

type Shown = Pick<DeliveriesScreenProps, 'initialTab' | 'initialOrderId' | 'initialCustomer'>

const useShown = create<Shown>(() => ({}))

/** All deliveries, over the sale that goes on afterwards. */
export function openDeliveries(shown: Shown = {}): void {
  // Passing true replaces the state instead of merging: otherwise an initialOrderId from an
  // earlier opening would still be there when the window is opened with nothing.
  useShown.setState(shown, true)
  openWindow('deliveries')
}

const Deliveries = openScreen(async () => {
  const { DeliveriesScreen } = await import('../DeliveriesScreen')
  return () => <DeliveriesScreen {...useShown()} embedded onNewOrder={openDeliverySale} />
})

export function DeliveriesWindow() {
  // Fires on unmount, however the window was closed, and makes DeliveriesButton count again.
  useEffect(() => () => firePageEvent('quorvo:deliveries-changed'), [])
  return (
    <Modal title="Central de entregas" className="deliveries-window" topLayer onClose={closeWindow}>
      <Deliveries />
    </Modal>
  )
}
