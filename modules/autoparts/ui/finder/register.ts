import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { OwnSearch, PartShelves } from './Finder'
import { Offer } from './parts/Offer'
import { PartDetails } from './parts/PartDetails'
import { PartOfLine } from './parts/PartOfLine'
import { SaleVehicleLine } from './SaleVehicleLine'

/** Brings the car of a sale to the till, and what fits it. */
export function bringPartsToTill(): void {
  checkoutPort.subjects.autoparts = {
    Above: SaleVehicleLine,
    Search: OwnSearch,
    Word: Offer,
    Shelves: PartShelves,
    ProductDetails: PartDetails,
    LineNote: PartOfLine,
  }
}
