import type { Fields } from '../../../../common/fields'
import { neighbours } from '../../../../ui/checkout/sale/neighbours'
import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { guestWindows } from '../../../../ui/pos/windows'
import { ChoiceWindow, QuickDelivery } from './ChoiceWindow'
import { DeliveriesButton } from './DeliveriesButton'
import { DeliveriesWindow, openDeliveries } from './DeliveriesWindow'
import { askWhenPaid } from './mode'
import { SaleDelivery } from './SaleDelivery'

/** Brings drivers and what they take along to the till. */
export function bringDeliveriesToTill(): void {
  neighbours.gas = {
    Panel: SaleDelivery,
    Quick: QuickDelivery,
    choose: askWhenPaid,
    openOrders: initialOrderId => openDeliveries({ initialOrderId }),
    openHistory: (initialCustomer: Fields) => openDeliveries({ initialTab: 'customers', initialCustomer }),
  }
  checkoutPort.Deliveries = DeliveriesButton
  Object.assign(guestWindows, { deliveries: DeliveriesWindow, 'delivery-choice': ChoiceWindow } satisfies Partial<
    typeof guestWindows
  >)
}
