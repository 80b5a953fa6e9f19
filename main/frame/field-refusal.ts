import type { FieldRefusal } from '../../common/field-refusal'
import { Failure, messageOf } from './failure'

/** Something that was sent is missing, or will not do: the page leads to its field. */
export class FieldRefused extends Failure {
  constructor(
    message: string,
    readonly field: string,
    code = 'FIELD_REFUSED',
  ) {
    super(code, message)
  }
}

/** Runs a check that knows nothing of forms: what it refuses stands in this field. */
export function checkField(field: string, check: () => void): void {
  try {
    check()
  } catch (error) {
    throw new FieldRefused(messageOf(error), field)
  }
}

function told(error: unknown): FieldRefusal {
  if (!(error instanceof FieldRefused)) throw error
  return { fieldRefusal: { message: error.message, field: error.field } }
}

type Handlers = Record<string, (payload: never) => unknown>

/** Operations whose screen leads to the refused field: it hears of it as a result, which it turns back into a failure. */
export function namingFields<Group extends Handlers>(channels: Group): Group {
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
