import type { ComponentType } from 'react'
import type { Fields } from '../../../common/fields'
import type { ReceivingOptions } from '../../pos/checkout-port'
import { type PosState, pos } from '../../pos/state'
import type { Checkout } from '../dialog/use-checkout'
import { isKitchenEnabled } from './service-mode'

/** What other screens do for a sale. Each fills in its own; what stays null is not part of this till. */
export type Neighbours = {
  /** Restaurant tables. */
  tables: {
    /** Stores the active table's items; false when that failed. */
    save(): Promise<boolean>
    /** Its bill changed elsewhere. */
    reread(): Promise<void>
    /** The sale took the table's account over: frees it. Tells its own failure and never throws. */
    settled(tableId: string): Promise<unknown>
    openBoard(mode: 'open' | 'new'): void
  } | null
  /** Orders that are paid at the door or at the counter later on. */
  payLater: { register(): Promise<unknown> } | null
  /** Stores the sale as an order of the kitchen and leaves it open; false when that failed. */
  kitchen: { send(): Promise<boolean> } | null
  /** What drivers bring to the customer's door. */
  gas: {
    /** Where it goes and how it is paid there, above the payment. */
    Panel: ComponentType<{ checkout: Checkout }>
    /** The same choice among the quick ways of paying. */
    Quick: ComponentType
    /** Asks how the delivery is paid, then starts to receive again. */
    choose(methodId: number, options: ReceivingOptions): void
    openOrders(orderId?: number): void
    /** What this customer had delivered, and bought besides. */
    openHistory(customer: Fields): void
  } | null
}

export const neighbours: Neighbours = { tables: null, payLater: null, kitchen: null, gas: null }

type Sale = Pick<PosState, 'businessProfile' | 'doorMethods' | 'draft' | 'settings' | 'source'>

/**
 * Does this till deliver here? Then the sale on the screen can become an order that a driver takes along. A table's sale
 * and that of a document go their own ways; so does every order beside a kitchen, which has to hear of it.
 */
export const deliversHere = (sale: Sale = pos()): boolean =>
  sale.doorMethods !== null && !isKitchenEnabled(sale) && !sale.draft.tableId && !sale.source

/** The customer wants it brought. */
export const isGasDelivery = (sale: Sale = pos()): boolean =>
  sale.draft.fulfillmentType === 'delivery' && deliversHere(sale)
