import { isServiceType } from '../../../../common/pricing/catalog-price'
import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { pos } from '../../../../ui/pos/state'
import { withoutPet } from './choices'
import { PetLine, PetOfLine } from './PetLine'
import { PetShelves } from './PetPanel'
import { firstPets, openPets, usePetsAtTill } from './store'

/** Brings the customer's pets and their plans to the till. */
export function bringPetsToTill(): void {
  checkoutPort.subjects.petshop = {
    Below: PetLine,
    Shelves: PetShelves,
    LineNote: PetOfLine,
    // Two dogs are bathed, and each bath is one's own.
    standsAlone: line => isServiceType(line.product_type),
    refuseOpen() {
      const { cart, petshopContext } = pos().draft
      // Whoever presses before the pets are read is asked for them all the same.
      const pets = withoutPet(cart, petshopContext).length ? firstPets() : undefined
      return pets ? pets.then(refuseMissingPet) : refuseMissingPet()
    },
  }
}

/** Where no pet of the customer is known, a bath is sold without one. */
function refuseMissingPet(): void {
  const { cart, petshopContext } = pos().draft
  if (!petshopContext && !usePetsAtTill.getState().pets.length) return
  const [service] = withoutPet(cart, petshopContext)
  if (!service) return
  openPets()
  throw new Error(`Vincule o serviço “${service.name}” ao pet correto antes de finalizar.`)
}
