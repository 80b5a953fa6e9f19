import { PawPrint } from 'lucide-react'
import { useEffect } from 'react'
import { idOf } from '../../../../common/fields'
import type { CartLine } from '../../../../common/selling/sale'
import { usePos } from '../../../../ui/pos/state'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { usePush } from '../../../../ui/shell/layout/live/use-push'
import { choicesOf, isService } from './choices'
import { backToGoods } from './PetPanel'
import { closePets, openPets, readPets, usePetsAtTill } from './store'

/** Above the sums: how many services have their pet. It opens the choices where the goods stand. */
export function PetLine() {
  const customerId = usePos(state => idOf(state.draft.customer.id))
  const cart = usePos(state => state.draft.cart)
  const context = usePos(state => state.draft.petshopContext)
  const open = usePetsAtTill(state => state.open)
  const paying = usePos(state => state.checkoutOpen)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lists are the customer's, and credits go while one pays.
  useEffect(() => void readPets(), [customerId, paying])
  usePush('petshop:changed', readPets)
  const tabId = usePos(state => (customerId && state.draft.cart.length ? state.activeTabId : ''))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sale begins with the goods.
  useEffect(closePets, [tabId])
  if (!tabId) return null
  const services = choicesOf(cart, context).filter((_, at) => isService(cart[at]!))
  const linked = services.filter(({ petId }) => petId).length
  return (
    <div className="about">
      <Button look="ghost" icon={PawPrint} aria-expanded={open} onClick={open ? backToGoods : openPets}>
        Atendimento Pet
        <small className="quiet">
          {linked}/{services.length} serviço(s)
        </small>
      </Button>
    </div>
  )
}

/** "Rex • ", for whom a line of the cart is. */
export function PetOfLine({ line }: { line: CartLine }) {
  const context = usePos(state => state.draft.petshopContext)
  const cart = usePos(state => state.draft.cart)
  const pets = usePetsAtTill(state => state.pets)
  if (!context) return null
  const petId = idOf(choicesOf(cart, context)[cart.indexOf(line)]?.petId)
  const name = pets.find(({ id }) => id === petId)?.name
  return name ? <b>{name} • </b> : null
}
