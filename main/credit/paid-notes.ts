import { processFiscalRetryQueue } from '../fiscal/queue/run'
import { activatePaidFiscalRequests497 } from '../fiscal/settlement/activate'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'

let waiting = false

/** Some customers get their note once everything is paid. It is issued as soon as the payment is stored. */
export function releasePaidNotes(): void {
  if (waiting) return
  waiting = true
  setImmediate(async () => {
    waiting = false
    try {
      const released = activatePaidFiscalRequests497().find(({ state }) => state === 'queued')
      if (released && 'saleId' in released) await processFiscalRetryQueue({ saleId: released.saleId })
    } catch (error) {
      appendRuntimeLog(`Agendamento fiscal após quitação preservado: ${messageOf(error)}`)
    }
  })
}
