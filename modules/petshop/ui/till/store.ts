import { create } from 'zustand'
import { idOf } from '../../../../common/fields'
import { pos } from '../../../../ui/pos/state'
import { rendererApi } from '../../../../ui/shell/client'
import { withClientTimeout } from '../../../../ui/shell/with-timeout'
import type { PetshopAtTill } from '../../main/sale/at-till'

type Offered = Pick<PetshopAtTill, 'pets' | 'plans' | 'professionals'>

const nothing: Offered = { pets: [], plans: [], professionals: [] }

/** What the till can choose among for the customer of the sale on the screen. */
export const usePetsAtTill = create<Offered & { customerId: number; open: boolean; opened: number }>(() => ({
  ...nothing,
  customerId: 0,
  open: false,
  /** How often somebody asked for them: each time the next pet to choose has the focus. */
  opened: 0,
}))

const customerOnScreen = () => idOf(pos().draft.customer.id)

let coming: Promise<void> | undefined

/** Reads the lists of this customer. An answer that comes after another one was chosen is dropped. */
export async function readPets(): Promise<void> {
  const mine = read()
  coming = mine
  await mine
  if (coming === mine) coming = undefined
}

/** While nothing is known of the customer's pets, their first lists. Nobody waits long for them. */
export const firstPets = (): Promise<void> | undefined =>
  usePetsAtTill.getState().pets.length || !coming ? undefined : withClientTimeout(coming, 2500, '').catch(() => {})

async function read(): Promise<void> {
  const customerId = customerOnScreen()
  if (usePetsAtTill.getState().customerId !== customerId) usePetsAtTill.setState({ ...nothing, customerId })
  if (!customerId) return
  // Without an answer the lists stay as they were: goods are sold all the same.
  const offered = await rendererApi.invoke('petshop:pos:context', { customerId }).catch(() => null)
  if (!offered || customerOnScreen() !== customerId) return
  const { pets, plans, professionals } = offered
  usePetsAtTill.setState({ pets, plans, professionals })
}

export function openPets(): void {
  usePetsAtTill.setState(({ opened }) => ({ open: true, opened: opened + 1 }))
  // Another tab may have used credits meanwhile.
  readPets()
}

export function closePets(): void {
  if (usePetsAtTill.getState().open) usePetsAtTill.setState({ open: false })
}
