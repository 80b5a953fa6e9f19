import type { PinRefusal } from '../../common/people/pin-refusal'
import { Failure } from '../frame/failure'

/** Somebody's PIN is missing, or the one that was typed does not do. */
export class PinRefused extends Failure {
  constructor(
    message: string,
    readonly field = 'pin',
  ) {
    super('PIN_REFUSED', message)
  }
}

/** Nobody here has this PIN. Saying that it lacks a right would send people to look for one. */
export const wrongPin = (field?: string): PinRefused =>
  new PinRefused('PIN incorreto. Confira os números e digite novamente.', field)

function told(error: unknown): PinRefusal {
  if (!(error instanceof PinRefused)) throw error
  return { pinRefusal: { message: error.message, field: error.field } }
}

type Handlers = Record<string, (payload: never) => unknown>

/** Operations whose screen asks for a PIN once it is told to: it hears that as a result, which it turns back into a failure. */
export function askingForPins<Group extends Handlers>(channels: Group): Group {
  const handlers = Object.entries(channels).map(([channel, handler]) => {
    const telling = (payload: never) => {
      try {
        const answer = handler(payload)
        return answer instanceof Promise ? answer.catch(told) : answer
      } catch (error) {
        return told(error)
      }
    }
    // Who may ask is named beside the handler.
    return [channel, Object.assign(telling, handler)]
  })
  return Object.fromEntries(handlers)
}
