import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { refreshCreditBookletPayments } from './refresh'
import { forgetChargeRuns } from './runs'

const everyMs = 5 * 60_000

let startedAt = 0
let running: Promise<void> | null = null

/** Asks the providers in the background which booklet pages were paid, not too often. True when it began to. */
export function scheduleCreditBookletPaymentRefresh(): boolean {
  // A clock that was put back would keep everybody waiting.
  if (running || Math.abs(Date.now() - startedAt) < everyMs) return false
  startedAt = Date.now()
  const run = refreshCreditBookletPayments()
    .then(({ errors: [first] }) => {
      if (first) throw new Error(`parcela ${first.installmentId}: ${first.error}`)
    })
    .catch(error => appendRuntimeLog(`Consulta automática do carnê: ${messageOf(error)}`))
    .finally(() => {
      if (running === run) running = null
    })
  running = run
  return true
}

/** Another company is opened: what is still asked for the last one ends by itself. */
export function forgetBookletRefresh(): void {
  running = null
  forgetChargeRuns()
}
