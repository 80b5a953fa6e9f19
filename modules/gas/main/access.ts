import { deviceRoleState } from '../../../main/computer/role'
import { statement } from '../../../main/database/statements'
import { state } from '../../../main/frame/state'

export const noRight = 'Seu operador não possui permissão para esta ação no módulo de entregas.'

/**
 * Orders, drivers and routes lie at the Host. When another computer becomes the Host, the former one still has orders that
 * no other computer knows: it brings those that are named here to their end.
 */
export function assertDeliveriesHere(...orders: readonly unknown[]): void {
  if (deviceRoleState().role !== 'terminal') return
  if (!orders.length || !orders.every(isKnownHere))
    throw new Error('As entregas são administradas no computador Host desta empresa.')
}

const isKnownHere = (id: unknown): boolean =>
  statement(state.db, 'SELECT 1 FROM gas_orders522 WHERE id = ?').get(Number(id) || 0) !== undefined
