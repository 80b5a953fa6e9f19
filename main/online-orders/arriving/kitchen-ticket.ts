import { randomUUID } from 'node:crypto'
import type { Fields } from '../../../common/fields'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { missedTicket } from '../../kitchen/missed-ticket'
import { kitchenOrderData } from '../../kitchen/order'
import { printKitchenOrder } from '../../kitchen/print-order'
import { kitchenSettings } from '../../kitchen/settings'
import type { InboxRow } from '../inbox'

/** This run of the program: it answers for a ticket until the paper is out, and tells by itself of one that failed. */
const run = randomUUID()

/** Prints an order for the kitchen. `id` is that of its stored copy, which remembers that the ticket is on its way. */
export async function sendToKitchen(order: Fields, id: number): Promise<{ printed: boolean; printError: string }> {
  if (!kitchenSettings().autoPrintOnline) return { printed: false, printError: '' }
  const ticket = { order, source: 'online' }
  const { number, items } = kitchenOrderData(ticket)
  const tellMissed = missedTicket(number, items, '/delivery')
  const { db } = state
  keepRun(id, run)
  try {
    const { skipped } = await printKitchenOrder(ticket)
    if (state.databaseOpen && state.db === db) keepRun(id, null)
    return { printed: !skipped, printError: '' }
  } catch (error) {
    const printError = messageOf(error)
    appendRuntimeLog(`Pedido online sem impressão automática: ${printError}`)
    tellMissed(error)
    return { printed: false, printError }
  }
}

const keepRun = (id: number, run: string | null) =>
  statement(state.db, 'UPDATE online_order_inbox SET ticket_run = ? WHERE remote_id = ?').run(run, id)

/**
 * A word about an order whose ticket an earlier run left without its paper, as when the program ended meanwhile. Nobody
 * knows whether the kitchen has it, and a second ticket may be a second dinner.
 */
export const ticketDoubt = ({ ticket_run }: Pick<InboxRow, 'ticket_run'>): string =>
  ticket_run && ticket_run !== run ? 'Confira se a cozinha recebeu' : ''
