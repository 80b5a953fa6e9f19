import { hostname } from 'node:os'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { restaurantTables } from '../../database/schema/service'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tablesChanged } from '../changed'
import { type TableSums, tableSums, withBalance } from '../rows'
import type { RestaurantTable } from '../types'

export const tableGone = () => new Error('Esta mesa não existe ou foi apagada. Atualize a central de mesas.')

/** A table is given up only when nobody owes for it and nobody's money lies there. */
export const stillServed = () =>
  new Error('Esta mesa ainda possui produtos ou pagamentos parciais. Cobre ou cancele a comanda antes de liberá-la.')

/** Nobody sits there: who had opened the table is forgotten. */
export const openedByNobody = {
  ...{ opened_by_operator_id: '', opened_by_operator_name: '', opened_by_device_id: '', opened_by_device_name: '' },
  opened_source: 'windows',
} satisfies Partial<RestaurantTable>

/** Guests sit down, or leave without having had anything. */
export function changeStatus(asked: Fields = {}): TableSums {
  const id = idOf(asked.id)
  if (!id) throw new Error('Mesa/comanda inválida.')
  const [table] = tableSums('id = ?', id)
  if (!table) throw tableGone()
  const occupied = asked.status === 'occupied'
  if (!occupied && (table.items_total > 0.009 || table.partial_paid > 0.009)) throw stillServed()
  const stamp = now()
  updateRow(state.db, restaurantTables, id, {
    status: occupied ? 'occupied' : 'available',
    updated_at: stamp,
    ...(occupied
      ? {
          customer_name: textOf(asked.customerName) || table.customer_name,
          total: withBalance(table).remaining,
          ...(!table.opened_at && { opened_at: stamp, ...openedHere() }),
        }
      : {
          ...{ customer_name: '', total: 0, opened_at: '', ...openedByNobody },
          // Of a waiter's order that was taken off again: the next guests' bill begins without it.
          ...{ service_charge_amount: 0, remote_order_id: '' },
        }),
  })
  tablesChanged('delivery-table', `do estado da ${table.name || 'mesa'}`)
  return tableSums('id = ?', id)[0]!
}

function openedHere(): Partial<RestaurantTable> {
  const operator = state.currentOperator
  return {
    opened_by_operator_id: textOf(operator?.id),
    opened_by_operator_name: operator?.name || operator?.username || 'Operador',
    opened_by_device_id: getSetting('cloud_device_id'),
    opened_by_device_name: hostname(),
    opened_source: 'windows',
  }
}
