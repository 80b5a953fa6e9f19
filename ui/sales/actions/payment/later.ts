import { type Answered, askerOf } from '../../../shell/later'

/** The Host hands a command to the register that made the sale, which carries it out. */
type LaterChannels = {
  'host:sale-action'(request: {
    action: 'change_payment'
    saleUuid: string
    methodId: number
    pin: string
    reason: string
  }): unknown
}

export const answers: Answered<keyof LaterChannels> = { 'host:sale-action': false }

export const askLater = askerOf<LaterChannels>()
