import type { ComponentType } from 'react'
import type { Fields } from '../../../common/fields'
import type { ReceivingOptions } from '../../pos/checkout-port'
import { type PosState, pos } from '../../pos/state'
import type { Answered } from '../../shell/later'
import type { Checkout } from '../dialog/use-checkout'
import { isKitchenEnabled } from './service-mode'

type Road =
  | 'autoparts:checkout-customer-vehicle:save'
  | 'checkout:customer-save'
  | 'credit:booklet:generate'
  | 'credit:print-agreement'
  | 'credit:whatsapp-sale'
  | 'delivery:preparation:detail'
  | 'delivery:table:detail'
  | 'pos:resolve-source-items'
  | 'printer:status'
  | 'quotes:checkout'
  | 'quotes:email'
  | 'quotes:pdf'
  | 'quotes:preview'
  | 'quotes:print'
  | 'quotes:whatsapp'
  | 'receipt:print'
  | 'sales:detail'
  | 'storefront:order-detail'
  | 'technical:orders:checkout'

/** Operations of other parts of the program that the checkout calls; where one is missing, its button is, too. */
export const offered: Answered<Road> = {
  'autoparts:checkout-customer-vehicle:save': true,
  'checkout:customer-save': true,
  'credit:booklet:generate': true,
  'credit:print-agreement': true,
  'credit:whatsapp-sale': true,
  'delivery:preparation:detail': true,
  'delivery:table:detail': true,
  'pos:resolve-source-items': true,
  'printer:status': true,
  'quotes:checkout': true,
  'quotes:email': true,
  'quotes:pdf': true,
  'quotes:preview': true,
  'quotes:print': true,
  'quotes:whatsapp': true,
  'receipt:print': true,
  'sales:detail': true,
  'storefront:order-detail': true,
  'technical:orders:checkout': true,
}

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
