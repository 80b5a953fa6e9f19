import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { missedTicket } from '../../kitchen/missed-ticket'
import type { KitchenItem } from '../../kitchen/order'
import { printRemoteTableOrderTicket } from '../../kitchen/table-order'
import { emitPdvNotification } from '../../notifications/notify'
import type { CommandHandlers, CommandResult } from '../../sync/commands/command'
import { printTableConferenceRemoteR2510 } from '../conference/remote'
import { kitchenSlots, sendToKitchen } from '../tab/kitchen-book'
import { orderedItems } from '../tab/missing'
import { takeTableOrder } from './order'
import { changeTableStatus } from './status'

const placeOf = ({ mode, tableName }: Fields) =>
  mode === 'takeaway' ? 'Para viagem' : mode === 'delivery' ? 'Delivery' : textOf(tableName) || 'Mesa'

const fulfillments: Record<string, string> = { takeaway: 'pickup', delivery: 'delivery' }

async function announceOrder(order: CommandResult): Promise<CommandResult | undefined> {
  if (order.duplicate) return undefined
  const place = placeOf(order)
  const count = listOf(order.items).length
  emitPdvNotification({
    title: 'Novo pedido do garçom',
    body: `${place} • ${count} item(ns) • ${currency(numberOf(order.itemsTotal))}`,
    route: '/pdv',
    type: 'order',
  })
  if (!order.printOnThisDevice) return undefined
  return { ticketPrinted: true, printResult: await printTicket(order, place) }
}

/** The kitchen gets what it lacks of the order; without a printer of its own, the till's prints all of it. */
async function printTicket(order: CommandResult, place: string) {
  const ticket = {
    id: order.remoteOrderId,
    order_number: `GARÇOM ${textOf(order.tableName) || place}`,
    fulfillment: fulfillments[textOf(order.mode)] ?? 'table',
    customer_name: order.customerName,
    table_name: order.tableName,
    created_at: order.createdAt,
    notes: order.notes,
  }
  const print = (items: Fields[], printerSlot?: string) =>
    printRemoteTableOrderTicket({ order: { ...ticket, items }, source: 'android', printerSlot })
  if (!kitchenSlots().length) {
    const items = listOf(order.items)
    const tell = missedTicket(place, items as KitchenItem[])
    return print(items).catch(error => {
      tell(error)
      throw error
    })
  }
  const tickets = await Promise.allSettled(sendToKitchen(orderedItems(textOf(order.remoteOrderId)), place, print))
  const printed = tickets.map(one => {
    if (one.status === 'rejected') throw one.reason
    return one.value
  })
  return {
    ...{ ok: true, skipped: false, acceptedByWindows: true, route: 'kitchen' },
    printers: printed.flatMap(({ printers }) => printers),
    results: printed.flatMap(({ results }) => results),
  }
}

async function printConference(payload: Fields): Promise<CommandResult> {
  const print = await printTableConferenceRemoteR2510(payload)
  emitPdvNotification({
    title: 'Conferência enviada à impressora',
    body: `${print.tableName} • ${print.printerName}`,
    route: '/comandas',
    type: 'print',
  })
  return print
}

const screens = ['tables', 'orders', 'restaurant']

/** What waiters do with the restaurant's tables on their phones. */
export const tableCommands: CommandHandlers = {
  'restaurant.table_order.create': {
    freshCatalog: true,
    run: takeTableOrder,
    afterwards: announceOrder,
    exchange: 'phone',
    screens,
  },
  'table.status': { run: changeTableStatus, exchange: 'phone', screens },
  'restaurant.table.conference.print': { outside: printConference },
}
