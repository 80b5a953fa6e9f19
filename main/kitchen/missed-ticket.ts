import { onFirstUse } from '../../common/on-first-use'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { emitPdvNotification } from '../notifications/notify'
import { neverResent } from '../printing/pipeline/driver-route'
import { type KitchenItem, kitchenOrderData } from './order'
import { type KitchenPrintRequest, printKitchenOrder } from './print-order'

const amounts = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))

/**
 * Nobody at the till waits for the kitchen's paper, so a ticket that did not come out is told with all that it ordered. The
 * answer takes the failure; when another company is open by then, it does not concern anybody there.
 */
export function missedTicket(
  place: string,
  items: readonly KitchenItem[],
  route = '/comandas',
): (error: unknown) => void {
  const { db } = state
  return error => {
    if (!state.databaseOpen || state.db !== db) return
    const dishes = items.map(({ name, quantity }) => `${amounts().format(quantity)}x ${name}`).join(', ')
    emitPdvNotification({
      title: neverResent(error) ? 'Confira na cozinha se o pedido saiu' : 'A cozinha não recebeu um pedido',
      body: `${place}: ${dishes}. ${messageOf(error)}`,
      route,
      type: 'error',
    })
  }
}

/** Prints while the till goes on. `logged` says in the log what is without its ticket. */
export function printInBackground(request: KitchenPrintRequest, logged: string): void {
  const { number, items } = kitchenOrderData(request)
  const tell = missedTicket(number, items)
  void printKitchenOrder(request).catch(error => {
    appendRuntimeLog(`${logged}: ${messageOf(error)}`)
    tell(error)
  })
}
