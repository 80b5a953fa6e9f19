/*
 * Lists the commands that waiters' phones send for tables and what follows each of them. Orders
 * and status changes have a run step and name the screens they concern; an order is announced and
 * perhaps printed afterwards, while the conference print is handled outside.
 */
import { type Fields, listOf, numberOf, textOf } from '../../common/fields'
import { currency } from '../../common/money'
import { printRemoteTableOrderTicket } from '../kitchen/table-order'
import { emitPdvNotification } from '../notifications/notify'
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { printTableConferenceRemoteR2510 } from './conference'
import { takeTableOrder } from './order'
import { changeTableStatus } from './status'

/**
 * The mode goes before the table's name, which counts only for orders that are neither takeaway
 * nor delivery.
 */
const placeOf = ({ mode, tableName }: Fields) =>
  mode === 'takeaway' ? 'Para viagem' : mode === 'delivery' ? 'Delivery' : textOf(tableName) || 'Mesa'

const fulfillments: Record<string, string> = { takeaway: 'pickup', delivery: 'delivery' }

async function announceOrder(order: CommandResult): Promise<CommandResult | undefined> {
  // A repeated order was announced the first time; going on would notify and print it twice.
  if (order.duplicate) return undefined
  const place = placeOf(order)
  const count = listOf(order.items).length
  emitPdvNotification({
    title: 'Novo pedido do garçom',
    body: `${place} • ${count} item(ns) • ${currency(numberOf(order.itemsTotal))}`,
    route: '/pdv',
    type: 'order',
  })
  // The notification has gone out by now, whether or not this device is the one that prints.
  if (!order.printOnThisDevice) return undefined
  const printResult = await printRemoteTableOrderTicket({
    order: {
      id: order.remoteOrderId,
      order_number: `GARÇOM ${textOf(order.tableName) || place}`,
      fulfillment: fulfillments[textOf(order.mode)] ?? 'table',
      customer_name: order.customerName,
      table_name: order.tableName,
      created_at: order.createdAt,
      notes: order.notes,
      items: order.items,
    },
    source: 'android',
  })
  // Reached only if printing didn't throw; what the printer answered is in printResult.
  return { ticketPrinted: true, printResult }
}

/**
 * The notification waits for the print, so a failed one announces nothing.
 */
async function printConference(payload: Fields): Promise<CommandResult> {
  const print = await printTableConferenceRemoteR2510(payload)
  emitPdvNotification({
    title: 'Conferência enviada à impressora',
    body: `${print.tableName} • ${print.printerName}`,
    route: '/mesas',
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
