/*
 * Sends the kitchen the dishes it still lacks and picks the rows for that by bill or by waiter's
 * order. The caller gets no promise back: printing runs on, and a failed ticket ends in the
 * runtime log. How much each printer lacks is worked out in the kitchen book, so calling this
 * again for the same rows doesn't repeat what is already noted or on its way.
 */
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { printKitchenOrder } from '../../kitchen/print-order'
import { openItems } from '../open-bill'
import type { RestaurantTable, TableItem } from '../types'
import { sendToKitchen } from './kitchen-book'

type About = { tableName?: string; customerName?: string; operatorName?: string; paid?: boolean }

/** Brings the kitchen what it lacks of a table's dishes, while the till goes on. */
export function sendMissingToKitchen(
  tableId: number,
  { tableName, customerName, operatorName, paid = false }: About = {},
  rows: readonly TableItem[] = openItems(tableId),
): void {
  const table = statement<RestaurantTable>(state.db, 'SELECT * FROM restaurant_tables WHERE id = ?').get(tableId)
  if (!table) return
  const name = textOf(tableName) || table.name
  // Built once and shared by the printers' tickets, which differ just in their items and slot.
  // Names passed by the caller win over those stored with the table.
  const order = {
    id: `TABLE-${tableId}-${Date.now()}`,
    order_number: name || `Mesa ${tableId}`,
    customer_name: textOf(customerName) || table.customer_name,
    fulfillment: 'table',
    table_number: table.code || tableId,
    created_at: now(),
    notes: `NOVOS ITENS • Origem: PDV • Operador: ${textOf(operatorName) || 'Operador'}`,
    payment_status: paid ? 'paid' : 'pending',
  }
  // One promise for each printer that lacks something; where none does, the list is empty and
  // nothing prints.
  const tickets = sendToKitchen(rows, order.order_number, (items, printerSlot) =>
    printKitchenOrder({ order: { ...order, items }, source: 'table', printerSlot }),
  )
  // Each ticket needs its own catch: nobody awaits them, so a failure would otherwise be an
  // unhandled rejection, and one printer's error must not hide the other's.
  for (const ticket of tickets)
    ticket.catch(error =>
      appendRuntimeLog(`Mesa ${name || tableId} salva sem impressão da cozinha: ${messageOf(error)}`),
    )
}

/** The dishes of a bill that was just paid. Its table may be taken again. */
export const billedItems = (ids: readonly number[]): TableItem[] =>
  statement<TableItem>(
    state.db,
    'SELECT * FROM restaurant_table_items WHERE id IN (SELECT value FROM json_each(?)) ORDER BY created_at, id',
  ).all(JSON.stringify(ids))

/** The dishes of a waiter's order that somebody still waits for. */
export const orderedItems = (remoteOrderId: string): TableItem[] =>
  statement<TableItem>(
    state.db,
    `SELECT * FROM restaurant_table_items
     WHERE remote_order_id = ? AND remote_order_id <> '' AND status <> 'cancelled' ORDER BY id`,
  ).all(remoteOrderId)
