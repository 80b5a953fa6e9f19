import { isServiceType } from '../../../../common/pricing/catalog-price'
import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { PetLine, PetOfLine } from './PetLine'
import { PetShelves } from './PetPanel'

/** Brings the customer's pets and their plans to the till. */
export function bringPetsToTill(): void {
  checkoutPort.subjects.petshop = {
    Below: PetLine,
    Shelves: PetShelves,
    LineNote: PetOfLine,
    // Two dogs are bathed, and each bath is one's own.
    standsAlone: line => isServiceType(line.product_type),
  }
}
