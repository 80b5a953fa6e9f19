import { messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'

/** A step behind something that is stored already: it fails alone, with a line in the log. */
export function quietly<Result>(what: string, step: () => Result): Result | undefined {
  try {
    return step()
  } catch (error) {
    appendRuntimeLog(`${what}: ${messageOf(error)}`)
    return undefined
  }
}
