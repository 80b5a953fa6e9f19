/*
 * Picks the one dialog that matches the screen's current layer, or none. Records of drivers and
 * customers bring their own data in the layer, while the other dialogs work on the order beside
 * the list.
 */
import { CustomerDialog } from '../customers/CustomerDialog'
import { DriverDialog } from '../drivers/DriverDialog'
import { AddressDialog } from '../orders/AddressDialog'
import { CancelDialog } from '../orders/CancelDialog'
import { EditDialog } from '../orders/edit/EditDialog'
import { ReceiveDialog } from '../orders/ReceiveDialog'
import type { Deliveries } from './use-deliveries'

/**
 * Keys match the layer kinds that need nothing but screen and order; 'receive' also carries
 * completes and is handled apart.
 */
const ofOrder = { cancel: CancelDialog, address: AddressDialog, edit: EditDialog }

/** The dialog that lies over the screen. */
export function Layers({ screen }: { screen: Deliveries }) {
  const { layer, order } = screen
  if (layer?.kind === 'driver') return <DriverDialog screen={screen} driver={layer.driver} onSaved={layer.onSaved} />
  if (layer?.kind === 'customer')
    return (
      <CustomerDialog screen={screen} customer={layer.customer} onSaved={layer.onSaved} onClose={screen.closeLayer} />
    )
  // Must follow the two record dialogs, which open without an order. Past this point order is
  // certain.
  if (!layer || !order) return null
  if (layer.kind === 'receive') return <ReceiveDialog screen={screen} order={order} completes={layer.completes} />
  const OfOrder = ofOrder[layer.kind]
  return <OfOrder screen={screen} order={order} />
}
