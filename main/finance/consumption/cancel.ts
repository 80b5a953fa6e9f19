/*
 * Undoes a recorded consumption: the PIN is checked, the record is looked up, and its goods go
 * back while it is marked as cancelled. Goods, record and audit entry are written in one
 * transaction, so they stand or fall together.
 */
import { idOf, textOf } from '../../../common/fields'
import { internalConsumptions } from '../../database/schema/stock'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { authorizeInternalConsumptionPin } from './authority'
import { afterConsumption } from './create'
import { consumptionById } from './list'
import { giveBackGoods } from './stock'

/** The goods were not used up after all: all of them come back, and the record stays as a cancelled one. */
export function cancelInternalConsumption(request: { id: number; adminPin: string; reason?: string }): { ok: true } {
  const { id: userId } = authorizeInternalConsumptionPin(request.adminPin, 'cancelar um consumo interno')
  const consumption = consumptionById(idOf(request.id))
  // A missing record and a cancelled one are refused alike, so goods can't come back twice.
  if (consumption?.status !== 'active') throw new Error('Consumo não encontrado ou já cancelado.')
  const { id, reference, items } = consumption
  const { db } = state
  const productIds = db
    .transaction(() => {
      // One stamp for the returned goods and the record, so their times agree.
      const stamp = now()
      const productIds = items.flatMap(item => giveBackGoods(item, { reference, userId, stamp }))
      updateRow(db, internalConsumptions, id, {
        status: 'cancelled',
        cancelled_at: stamp,
        cancelled_by_user_id: userId,
        updated_at: stamp,
      })
      audit(userId, 'consumption.cancelled', { consumptionId: id, reference, reason: textOf(request.reason) })
      return productIds
    })
    .immediate()
  // Runs only after the commit: a cancellation that was rolled back goes no further.
  afterConsumption(productIds, 'do estorno de consumo interno')
  return { ok: true }
}
