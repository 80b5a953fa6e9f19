import { type Answered, askerOf } from '../../shell/later'
import type { ReceiptRef } from './props'

export type Recipient = { id: number; name: string; phone: string }

/** Operations that are still to come, as these dialogs will ask for them. */
type LaterChannels = {
  /** Opens the conversation with the customer; somebody sends it. */
  'credit:whatsapp'(request: { installmentId: number }): unknown
  'credit:whatsapp-payment'(request: { paymentId: number }): unknown
  /** Without an action it tells who is named on the receipt. */
  'credit:financial-receipt'(request: {
    ref: ReceiptRef
    action?: 'print' | 'pdf' | 'whatsapp'
    customerId?: number
    phone?: string
  }): { recipients?: Recipient[]; cancelled?: boolean; canceled?: boolean }
}

export const answers: Answered<keyof LaterChannels> = {
  'credit:whatsapp': false,
  'credit:whatsapp-payment': false,
  'credit:financial-receipt': false,
}

export const askLater = askerOf<LaterChannels>()
