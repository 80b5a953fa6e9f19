/*
 * Puts up tables by the number: the first thirty of a restaurant, and later batches on request.
 * Both go through putUp inside a transaction that also holds the audit entry, and other screens
 * are told only after it has ended. The first furnishing is remembered in a setting, so it happens
 * once; a batch is refused while any table is still out of service.
 */
import { textOf } from '../../../common/fields'
import { restaurantTables } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tablesChanged } from '../changed'
import { inService, openTableRows, tableSums } from '../rows'
import type { OpenTableRow, RestaurantTable } from '../types'
import { freeNumbers, wholeBetween } from './numbers'

const usualCount = 30
const usualSeats = 4
const seeded = 'restaurant_tables_default_seeded_r2121'

/** A table at which nobody has sat yet, also where it was archived before. */
export const untouched = {
  ...{ status: 'available', customer_name: '', total: 0, opened_at: '', notes: '', active: 1 },
  ...{ service_charge_enabled: 0, service_charge_percent: 0, service_charge_amount: 0 },
  ...{ order_mode: 'dine_in', remote_order_id: '', waiter_name: '' },
} satisfies Partial<RestaurantTable>

/**
 * Finds archived tables too, which putUp relies on to bring them back.
 */
export const tableOfCode = (code: string): RestaurantTable | undefined =>
  statement<RestaurantTable>(state.db, 'SELECT * FROM restaurant_tables WHERE code = ?').get(code)

/** Puts up tables under the next free numbers. One that was archived comes back with its history. */
function putUp(count: number, prefix: string, capacity: number): { createdIds: number[]; restoredIds: number[] } {
  const stamp = now()
  const createdIds: number[] = []
  const restoredIds: number[] = []
  // One generator serves the whole loop, so each turn takes the number after the last one given.
  const numbers = freeNumbers()
  for (let put = 0; put < count; put++) {
    const number = numbers.next().value
    const code = String(number)
    const table = { ...untouched, name: `${prefix} ${number}`, capacity, sort_order: number, updated_at: stamp }
    const archived = tableOfCode(code)
    // A number can be free while an archived row still has it as its code. That row is reset and
    // made active, and keeps its id and created_at.
    if (archived) {
      updateRow(state.db, restaurantTables, archived.id, table)
      restoredIds.push(archived.id)
    } else createdIds.push(insertRow(state.db, restaurantTables, { ...table, code, created_at: stamp }))
  }
  return { createdIds, restoredIds }
}

/** A restaurant begins with thirty tables, once: whoever archives some of them keeps fewer. */
export function ensureDefaultRestaurantTablesR2121(): { created: number; restored: number; seeded: boolean } {
  if (getSetting(seeded) === '1') return { created: 0, restored: 0, seeded: false }
  const { db } = state
  const activeBefore = statement<number>(db, 'SELECT COUNT(*) FROM restaurant_tables WHERE active = 1')
    .pluck()
    .get() as number
  // One active table leaves 29 to put up; thirty or more leave none.
  const missing = Math.max(0, usualCount - activeBefore)
  const made = db.transaction(() => {
    // The mark is set even where no table is missing, so that archiving some later doesn't bring
    // new ones.
    setSetting(seeded, '1')
    if (!missing) return null
    const ids = putUp(missing, 'Mesa', usualSeats)
    audit(state.currentOperator?.id, 'restaurant_tables.default_seeded', { target: usualCount, activeBefore, ...ids })
    return ids
  })()
  if (made) tablesChanged('delivery-tables-default-30', 'das 30 mesas padrao')
  // Here seeded says that this very call did the furnishing; on later calls it is false.
  return { created: made?.createdIds.length ?? 0, restored: made?.restoredIds.length ?? 0, seeded: true }
}

type Batch = { prefix?: unknown; capacity?: unknown; quantity?: unknown }
type BatchMade = { ok: true; quantity: number; created: number; restored: number; rows: OpenTableRow[] }

/** More tables of one kind, once all that there are have guests. */
export function createTableBatch(batch: Batch = {}): BatchMade {
  // Without a usable quantity a batch has thirty tables, and never more than fifty.
  const quantity = wholeBetween(1, 50, batch.quantity, usualCount)
  const capacity = wholeBetween(1, 100, batch.capacity, usualSeats)
  // Trimmed after the cut, since the fortieth character may be a space. A blank prefix becomes
  // Mesa.
  const prefix = textOf(batch.prefix).replace(/\s+/g, ' ').slice(0, 40).trim() || 'Mesa'
  // A room without any table has no free one either, so a first batch passes.
  const free = tableSums().filter(table => !inService(table)).length
  if (free)
    throw new Error(`Ainda existem ${free} mesas vazias. Use todas antes de liberar o próximo lote de ${quantity}.`)
  const { createdIds, restoredIds } = state.db.transaction(() => {
    const ids = putUp(quantity, prefix, capacity)
    audit(state.currentOperator?.id, 'restaurant_tables.batch_created', { quantity, capacity, prefix, ...ids })
    return ids
  })()
  tablesChanged('delivery-tables-batch', 'do cadastro organizado de mesas')
  return { ok: true, quantity, created: createdIds.length, restored: restoredIds.length, rows: openTableRows() }
}
