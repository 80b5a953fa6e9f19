import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { OwnSearch, PartShelves } from './Finder'
import { Offer } from './Offer'
import { PartDetails } from './PartDetails'
import { SaleVehicleLine } from './SaleVehicleLine'

/** Brings the car of a sale to the till, and what fits it. */
export function bringPartsToTill(): void {
  checkoutPort.subjects.autoparts = {
    Above: SaleVehicleLine,
    Search: OwnSearch,
    Word: Offer,
    Shelves: PartShelves,
    ProductDetails: PartDetails,
  }
}
