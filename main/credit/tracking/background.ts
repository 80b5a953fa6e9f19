import { isWithin } from '../../../common/dates'
import { sharedRun } from '../../../common/shared-run'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { refreshCreditBookletPayments } from './refresh'
import { forgetChargeRuns } from './runs'

const everyMs = 5 * 60_000

let startedAt = 0
const run = sharedRun<void>()

/** Asks the providers in the background which booklet pages were paid, not too often. True when it began to. */
export function scheduleCreditBookletPaymentRefresh(): boolean {
  // A clock that was put back would keep everybody waiting.
  if (run.current() || isWithin(startedAt, everyMs)) return false
  startedAt = Date.now()
  void run.join(refresh)
  return true
}

async function refresh(): Promise<void> {
  try {
    const [first] = (await refreshCreditBookletPayments()).errors
    if (first) throw new Error(`parcela ${first.installmentId}: ${first.error}`)
  } catch (error) {
    appendRuntimeLog(`Consulta automática do carnê: ${messageOf(error)}`)
  }
}

/** Another company is opened: what is still asked for the last one ends by itself. */
export function forgetBookletRefresh(): void {
  run.forget()
  forgetChargeRuns()
}
