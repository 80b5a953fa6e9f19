import { idOf, textOf } from '../../../../common/fields'
import { type DoorRefusal, doorRefusal } from '../../../../common/selling/door'
import type { CheckoutCustomer } from '../../../../common/selling/sale'
import { digitsOf } from '../../../../common/text'
import { type PosState, pos } from '../../../pos/state'
import type { DoorMethod, PosPaymentMethod } from '../../../pos/types'
import { deliveryRecord } from '../payload'

type Sale = Pick<PosState, 'doorMethods' | 'draft'>

/** What the customer will pay the driver with: as they said, else in cash. */
export function doorMethod({ doorMethods, draft }: Sale = pos()): DoorMethod | undefined {
  const said = textOf(draft.customer.deliveryMethod524) || 'cash'
  return doorMethods?.find(({ code }) => code === said) ?? doorMethods?.[0]
}

/** The same among the till's own ways of paying: its discount is a part of what is agreed. */
export const agreedMethod = (state: PosState = pos()): PosPaymentMethod | undefined =>
  state.paymentMethods.find(({ code }) => code === doorMethod(state)?.code)

/** What the driver would miss; the customer themselves, as long as nobody was chosen. */
export const missingAtDoor = (customer: CheckoutCustomer): 'customer' | DoorRefusal['field'] | null =>
  idOf(customer.id) ? (doorRefusal(deliveryRecord({ customer }).customer)?.field ?? null) : 'customer'

/** What the shop's own delivery still has to know; nobody has to be named for it. */
export function missingInAddress({ zipCode, address, number }: CheckoutCustomer) {
  if (digitsOf(zipCode).length !== 8) return 'zipCode'
  return textOf(address) ? (textOf(number) ? null : 'number') : 'address'
}
