import { type Answered, askerOf } from '../shell/later'

/** Operations of subsystems that are still to come, as the sales screen will ask for them. */
type LaterChannels = {
  'credit:booklet:refresh-payments'(request: { creditSaleId: number; consultOnly: true }): unknown
}

export const answers: Answered<keyof LaterChannels> = {
  'credit:booklet:refresh-payments': true,
}

export const askLater = askerOf<LaterChannels>()
