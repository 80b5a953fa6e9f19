/*
 * Answers a typed plate from the shop's own records first and asks the server only when no active
 * customer car has it. The plate is normalized once, and that form serves the local search, the
 * request and the answer. `lookup_source` tells the caller which of the two shapes came back.
 */
import type { Fields } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { serverRequest } from '../../../../main/server/request'
import { plateLength, plateOf } from '../../common/plate'
import type { CustomerVehicleRow } from '../records'
import { storedPlate } from './garage/stored-plate'

type OwnedVehicle = CustomerVehicleRow & { customer_name: string; customer_phone: string }

export type PlateVehicle =
  (OwnedVehicle & { lookup_source: 'customer_history' }) | (Fields & { plate: string; lookup_source: 'cloud_provider' })

/** Whose car it is, or else what kind of car: a plate that nobody knows is no failure, and neither is a dead network. */
export async function vehicleOfPlate({ plate: typed }: { plate?: unknown } = {}): Promise<PlateVehicle | null> {
  const plate = plateOf(typed)
  if (!plate) return null
  const known = customersVehicle(plate)
  if (known) return { ...known, lookup_source: 'customer_history' }
  // A shorter plate may still match a stored one above, but it isn't worth a request.
  if (plate.length < plateLength) return null
  // A failed request becomes an empty record, so `vehicle` is undefined and the result is null, as
  // for an unknown plate.
  const { vehicle } = await serverRequest(`/api/autoparts/plate?plate=${encodeURIComponent(plate)}`, {
    timeout: 25_000,
    retries: 0,
    cacheTtl: 600_000,
    priority: 'interactive',
  }).catch((): Fields => ({}))
  // `plate` comes after the spread, so the normalized one wins over whatever the server wrote.
  return isRecord(vehicle) ? { ...vehicle, plate, lookup_source: 'cloud_provider' } : null
}

/**
 * Where several active cars carry the plate, the one updated last is taken, and the higher id
 * breaks a tie.
 */
const customersVehicle = (plate: string): OwnedVehicle | undefined =>
  statement<OwnedVehicle>(
    state.db,
    `SELECT v.*, c.name AS customer_name, COALESCE(c.phone, '') AS customer_phone
     FROM autoparts_customer_vehicles v JOIN customers c ON c.id = v.customer_id
     WHERE v.active = 1 AND ${storedPlate('v.plate')} = ?
     ORDER BY v.updated_at DESC, v.id DESC LIMIT 1`,
  ).get(plate)
