import { parentPort } from 'node:worker_threads'
import { failureCode } from '../../frame/failure'
import { state } from '../../frame/state'
import { carryOut } from './carry-out'
import type { Order, Reply } from './threads'
import { wholeFailure } from './whole-failure'

/* Where reports are read while the till sells: `main/program/reading-thread.ts` is the thread's program. Of the main
   process it knows only what comes with an order. */

/** Carries out what the main process orders, until that ends the thread. */
export function answerOrders(): void {
  const port = parentPort!
  port.on('message', async ({ id, who, task }: Order) => {
    try {
      Object.assign(state, who)
      // A copy that can be given away: what is remembered stays here.
      const bytes = new Uint8Array(await carryOut(task))
      port.postMessage({ id, bytes } satisfies Reply, [bytes.buffer])
    } catch (error) {
      port.postMessage({ id, error: wholeFailure(error), code: failureCode(error) } satisfies Reply)
    }
  })
  port.postMessage('ready' satisfies Reply)
}
