import type { ChannelName } from '../../../main/frame/channels'
import type { ReceivingOptions } from '../../pos/checkout-port'

type Offered<C extends string> = C extends ChannelName ? true : false
type Road =
  | 'autoparts:checkout-customer-vehicle:save'
  | 'checkout:customer-save'
  | 'credit:whatsapp-sale'
  | 'db:list'
  | 'fiscal:issue-and-print'
  | 'printer:status'
  | 'receipt:print'

/**
 * Operations of other parts of the program that the checkout calls. As long as one is not there, its road stays closed;
 * once it is, the type checker asks here for `true`.
 */
export const offered: { [C in Road]: Offered<C> } = {
  'autoparts:checkout-customer-vehicle:save': false,
  'checkout:customer-save': true,
  'credit:whatsapp-sale': false,
  'db:list': true,
  'fiscal:issue-and-print': false,
  'printer:status': false,
  'receipt:print': false,
}

/** What other screens do for a sale. Each fills in its own; what stays null is not part of this till. */
export type Neighbours = {
  /** Restaurant tables. */
  tables: {
    /** Stores the active table's items; false when that failed. */
    save(): Promise<boolean>
    /** The sale took the table's account over: frees it. Tells its own failure and never throws. */
    settled(tableId: string): Promise<unknown>
    openBoard(mode: 'open' | 'new'): void
  } | null
  /** Orders that are paid at the door or at the counter later on. */
  payLater: { register(): Promise<unknown> } | null
  /** Gas delivery, where this computer runs it. */
  gas: {
    /** Asks how the delivery is paid, then starts to receive again. */
    choose(methodId: number, options: ReceivingOptions): void
    openOrders(orderId?: unknown): void
  } | null
}

export const neighbours: Neighbours = { tables: null, payLater: null, gas: null }
