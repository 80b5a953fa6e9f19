import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { restaurantTables } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { CommandResult } from '../../sync/commands/command'
import { openBalance } from '../open-bill'
import type { RestaurantTable } from '../types'
import { namedTable } from './named-table'
import { orderedLines, storeLines } from './order-lines'
import { openedBy } from './status'

/** Orders that no table has collect on a tab of their own. */
const tabs = {
  takeaway: { code: 'VIAGEM', name: 'Pedidos para viagem' },
  delivery: { code: 'DELIVERY', name: 'Pedidos para entrega' },
}
type Mode = 'dine_in' | keyof typeof tabs

/** Puts a waiter's order on its table, once. */
export function takeTableOrder(payload: Fields, mark: string): CommandResult {
  if (getSetting('tables_commands_enabled') === '0')
    throw new Error('A sincronização de mesas está desativada nas configurações do PDV.')
  const id = textOf(payload.remoteOrderId) || textOf(payload.commandId) || mark
  const known = statement<{ table_id: number }>(
    state.db,
    "SELECT table_id FROM restaurant_table_items WHERE remote_order_id = ? AND remote_order_id <> ''",
  ).get(id)
  if (known) return { duplicate: true, tableId: known.table_id, remoteOrderId: id }

  const stamp = now()
  const mode = modeOf(payload)
  const table = namedTable(payload) ?? tabOf(mode, stamp)
  const waiter = textOf(payload.waiterName) || textOf(payload.operatorName)
  const lines = orderedLines(listOf(payload.items))
  const printOnThisDevice = payload.printOnThisDevice === true
  const order = { id, waiter, tableId: table.id, stamp, printsHere: printOnThisDevice }
  const { ticket, total: itemsTotal } = storeLines(lines, order)

  const service = serviceCharge(payload, openBalance(table.id).consumed)
  const notes = textOf(payload.notes)
  const customerName = textOf(payload.customerName)
  updateRow(state.db, restaurantTables, table.id, {
    status: 'occupied',
    customer_name: customerName || table.customer_name,
    ...(notes && { notes, written_notes: notes }),
    total: service.total,
    updated_at: stamp,
    service_charge_enabled: service.on ? 1 : 0,
    service_charge_percent: service.percent,
    service_charge_amount: service.amount,
    order_mode: mode,
    remote_order_id: id,
    waiter_name: waiter,
    ...openedBy(table, payload, stamp),
    content_revision: table.content_revision + 1,
  })
  return {
    ...{ tableId: table.id, tableName: table.name, mode, items: ticket, itemsTotal },
    ...{ serviceChargeAmount: service.amount, total: service.total, remoteOrderId: id, waiterName: waiter },
    ...{ customerName: customerName || 'Cliente', notes, createdAt: stamp },
    sendToKitchen: payload.sendToKitchen !== false,
    printOnThisDevice,
  }
}

function modeOf(payload: Fields): Mode {
  const mode = textOf(payload.mode) || textOf(payload.serviceMode)
  return mode === 'takeaway' || mode === 'delivery' ? mode : 'dine_in'
}

function tabOf(mode: Mode, stamp: string): RestaurantTable {
  if (mode === 'dine_in') throw new Error('Selecione uma mesa válida antes de enviar o pedido.')
  const { db } = state
  const { code, name } = tabs[mode]
  const find = statement<RestaurantTable>(db, 'SELECT * FROM restaurant_tables WHERE code = ?')
  const known = find.get(code)
  if (known) {
    // Somebody archived it; the order still needs a place.
    if (known.active !== 1) updateRow(db, restaurantTables, known.id, { active: 1 })
    return known
  }
  const times = { created_at: stamp, updated_at: stamp }
  insertRow(db, restaurantTables, { code, name, capacity: 1, sort_order: 999, order_mode: mode, ...times })
  return find.get(code)!
}

function serviceCharge(payload: Fields, consumed: number) {
  const asked = payload.serviceChargeEnabled ?? getSetting('service_charge_enabled') === '1'
  const on = Boolean(asked)
  const wanted = payload.serviceChargePercent ?? payload.servicePercent ?? getSetting('service_charge_percent')
  const percent = on ? Math.min(100, Math.max(0, numberOf(wanted))) : 0
  const amount = roundCurrency((consumed * percent) / 100)
  return { on, percent, amount, total: roundCurrency(consumed + amount) }
}
