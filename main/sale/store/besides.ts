import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import type { Checkout } from '../checkout/checkout'

/**
 * What a sale brings about besides itself. Where that fails, a sale that nobody has paid yet is refused; one that was
 * agreed is stored without it, and the log tells what to put right.
 */
export function besides<Result>({ agreed }: Checkout, what: string, step: () => Result): Result | undefined {
  if (!agreed) return step()
  try {
    return state.db.transaction(step)()
  } catch (error) {
    appendRuntimeLog(`${what}: ${messageOf(error)}`)
    return undefined
  }
}
