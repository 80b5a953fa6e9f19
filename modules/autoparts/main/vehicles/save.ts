import { type Fields, idOf } from '../../../../common/fields'
import { partVehicles } from '../../../../main/database/schema/autoparts'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { normalizeVehicle } from '../../common/vehicle'
import type { ListedVehicle } from '../records'
import { vehicleList } from './list'

/** Stores a vehicle that somebody typed, or changes one. One from the price table stays what it is there. */
export function saveVehicle(given: Fields = {}): ListedVehicle[] {
  const typed = normalizeVehicle(given)
  const { id, vehicleType, make, model } = typed
  if (!make || !model) throw new Error('Informe montadora e modelo.')
  const { db } = state
  const stamp = now()
  const row = {
    vehicle_type: vehicleType,
    make,
    model,
    version: typed.version,
    year_start: typed.yearStart,
    year_end: typed.yearEnd,
    engine: typed.engine,
    fuel: typed.fuel,
    transmission: typed.transmission,
    doors: typed.doors,
    traction: typed.traction,
    chassis_start: typed.chassisStart,
    chassis_end: typed.chassisEnd,
    features_json: typed.featuresJson,
    notes: typed.notes,
    updated_at: stamp,
  }
  if (!id) insertRow(db, partVehicles, { ...row, source: 'manual', active: 1, created_at: stamp })
  else {
    if (!statement(db, 'SELECT 1 FROM autoparts_vehicles WHERE id = ?').get(id))
      throw new Error('Veículo não encontrado.')
    updateRow(db, partVehicles, id, { ...row, active: typed.active })
  }
  return vehicleList({ vehicleType, query: `${make} ${model}` })
}

/** Takes a vehicle out of the catalog. What fits it is kept, for the day on which it comes back. */
export function deleteVehicle({ id }: { id?: unknown } = {}): { ok: true } {
  statement(state.db, 'UPDATE autoparts_vehicles SET active = 0, updated_at = ? WHERE id = ? AND active = 1').run(
    now(),
    idOf(id),
  )
  return { ok: true }
}
