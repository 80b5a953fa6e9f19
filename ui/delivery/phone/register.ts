import { neighbours } from '../../checkout/sale/neighbours'
import { keepOfferKnown } from './offer'
import { registerPayLaterDeliveryOrder } from './order'

/** Brings orders that are paid at the door, or when they are fetched, to the till. */
export function bringPhoneOrdersToTill(): void {
  neighbours.payLater = { register: registerPayLaterDeliveryOrder }
  keepOfferKnown()
}
