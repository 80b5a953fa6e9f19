import { type Answered, askerOf } from '../../shell/later'

/** Operations that are still to come, as these dialogs will ask for them. */
type LaterChannels = {
  /** Opens the conversation with the customer; somebody sends it. */
  'credit:whatsapp'(request: { installmentId: number }): unknown
  'credit:whatsapp-payment'(request: { paymentId: number }): unknown
}

export const answers: Answered<keyof LaterChannels> = {
  'credit:whatsapp': false,
  'credit:whatsapp-payment': false,
}

export const askLater = askerOf<LaterChannels>()
