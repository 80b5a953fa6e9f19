import type { ComponentType, ReactNode } from 'react'

export type ReceivingOptions = {
  express?: boolean
  autoProcess?: boolean
  methodPicker?: boolean
  deliveryChoice524?: boolean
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
}

export const checkoutPort: CheckoutPort = {
  startReceiving: null,
  Panel: null,
  Dock: null,
  Document: null,
  Dialogs: null,
  runAction: null,
  askRecipient: null,
  openParkedCharge: null,
  Tables: null,
  Deliveries: null,
  TableHead: null,
  rereadTable: null,
}
