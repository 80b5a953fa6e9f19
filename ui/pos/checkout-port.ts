import type { ComponentType, ReactNode } from 'react'
import type { Fields } from '../../common/fields'
import type { CartLine } from '../../common/selling/sale'
import { usePos } from './state'

export type ReceivingOptions = {
  express?: boolean
  autoProcess?: boolean
  methodPicker?: boolean
  deliveryChoice524?: boolean
}

/** Whom or what a sale is for, in shops that ask: the pet that is served, the car that the parts are for. */
export type SaleSubject = {
  /** A quiet line in the sale, above its goods. It opens what belongs to it where the goods stand. */
  Above?: ComponentType
  /** The same, right above the sums. */
  Below?: ComponentType
  /** Where the goods stand: its own things while it is open, else the `children`. */
  Shelves?: ComponentType<{ children: ReactNode }>
  /** The till's search, the `children`; nothing while the shelves bring a field of their own. */
  Search?: ComponentType<{ children: ReactNode }>
  /** Beside the search: what it has to say, else the till's own words, the `children`. */
  Word?: ComponentType<{ children: ReactNode }>
  /** What the shop knows of a product besides, where one looks it up. */
  ProductDetails?: ComponentType<{ product: Fields }>
  /** What a line of the sale says of itself besides, with a dot behind it. */
  LineNote?: ComponentType<{ line: CartLine }>
  /** Whether it is a line of its own, however equal the one beside it. */
  standsAlone?(line: CartLine): boolean
  /** Refuses to be charged while something of it is open, and leads to where that is chosen. */
  refuseOpen?(): void | Promise<void>
}

/**
 * What the selling screen asks of the checkout. The checkout fills it when it is loaded (`Object.assign(checkoutPort,
 * { … })` in its entry file); what nobody filled is not shown.
 */
export type CheckoutPort = {
  /** Opens the payment of the active sale. */
  startReceiving: ((methodId?: number | null, invoice?: boolean, options?: ReceivingOptions) => unknown) | null
  /** Payment, over the catalogue; drawn while `checkoutOpen`. */
  Panel: ComponentType | null
  /** The PIX charges that go on in the background, at the foot of the catalogue. */
  Dock: ComponentType | null
  /** In the head, beside the open sales: what became of a paper whose window was left. */
  LeftPaper: ComponentType | null
  /** Beside the search: the document that the sale was loaded from. Without one, what stands there otherwise. */
  Document: ComponentType<{ children: ReactNode }> | null
  /** Dialogs that may open without the payment: customer, tax number, clearing the sale, a loaded document. */
  Dialogs: ComponentType | null
  /** The keys of the till ("finish_sale", "select_customer" …). True when the checkout took it. */
  runAction: ((actionId: string) => boolean) | null
  /** The first goods of a sale are in: whoever stands on its note may be asked now. */
  askRecipient: (() => void) | null
  /** Shows the charge that a waiting tab is parked on. */
  openParkedCharge: ((id: string) => void) | null
  /** A restaurant's tables, among the buttons of the till. */
  Tables: ComponentType | null
  /** What is on its way to customers, beside them. */
  Deliveries: ComponentType | null
  /** Whose bill the sale is, at its head. */
  TableHead: ComponentType | null
  /** A table's tab is in front again: others may have served it. */
  rereadTable: (() => void) | null
  /** By the shop's business profile. */
  subjects: Partial<Record<string, SaleSubject>>
}

export const checkoutPort: CheckoutPort = {
  startReceiving: null,
  Panel: null,
  Dock: null,
  LeftPaper: null,
  Document: null,
  Dialogs: null,
  runAction: null,
  askRecipient: null,
  openParkedCharge: null,
  Tables: null,
  Deliveries: null,
  TableHead: null,
  rereadTable: null,
  subjects: {},
}

const none: SaleSubject = {}

export const useSaleSubject = (): SaleSubject =>
  usePos(({ businessProfile }) => checkoutPort.subjects[businessProfile] ?? none)
