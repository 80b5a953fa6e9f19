import { type Fields, idOf } from '../../../../../common/fields'
import { foldSearchText } from '../../../../../common/text'
import { customerVehicles } from '../../../../../main/database/schema/autoparts'
import { statement } from '../../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../../main/database/write-row'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { noteChange } from '../../audit'
import type { CustomerVehicleRow } from '../../records'
import { allFields, briefFields, customerVehicle, isNamed } from './given'
import { storedPlate } from './stored-plate'

type Saved = { ok: true; vehicle: CustomerVehicleRow }

/** A car as the garage's form has it, with every field. */
export function saveCustomerVehicle(given: Fields): Saved {
  const customer_id = idOf(given.customerId ?? given.customer_id)
  if (!customer_id) throw new Error('Selecione o cliente.')
  const fields = allFields(given)
  if (!isNamed(fields)) throw new Error('Informe a placa ou montadora e modelo.')
  const vehicle = store(idOf(given.id), { customer_id, ...fields })
  const { id, plate, make, model } = vehicle
  noteChange('autoparts.customer_vehicle.saved', { id, customerId: customer_id, plate, make, model })
  return { ok: true, vehicle }
}

/** The car goes from the lists; its orders, warranties and history stay. */
export function removeCustomerVehicle({ id }: { id?: unknown }): { ok: true } {
  const known = customerVehicle(idOf(id))
  if (known?.active) updateRow(state.db, customerVehicles, known.id, { active: 0, updated_at: now() })
  noteChange('autoparts.customer_vehicle.deleted', { id: idOf(id) })
  return { ok: true }
}

/**
 * The car that somebody named while registering its owner at the till. A car that the customer has already is brought up
 * to date by what was typed; what was left empty says nothing about it.
 */
export function saveCheckoutVehicle(given: Fields): Saved {
  const customer_id = activeCustomer(given.customerId ?? given.customer_id)
  if (!customer_id) throw new Error('Selecione um cliente válido.')
  const { year } = given
  const fields = briefFields({
    ...given,
    manufactureYear: given.manufactureYear ?? given.manufacture_year ?? year,
    modelYear: given.modelYear ?? given.model_year ?? year,
  })
  if (!isNamed(fields)) throw new Error('Informe a placa ou montadora e modelo do veículo.')
  const known = sameVehicle(customer_id, fields)
  const typed = Object.fromEntries(Object.entries(fields).filter(([, value]) => value))
  // Beside a plate alone the kind is only what the form began with.
  if (known && !fields.make && !fields.model) typed.vehicle_type = known.vehicle_type
  const vehicle = store(known?.id ?? 0, { customer_id, ...(known ? typed : fields) })
  const { id, vehicle_type, plate, make, model } = vehicle
  const details = { id, customerId: customer_id, vehicleType: vehicle_type, plate, make, model }
  noteChange('autoparts.checkout_customer_vehicle.saved', details)
  return { ok: true, vehicle }
}

/** Without an id a new one. */
function store(id: number, fields: Partial<CustomerVehicleRow>): CustomerVehicleRow {
  const stamp = now()
  if (!id) {
    const stored = insertRow(state.db, customerVehicles, { ...fields, created_at: stamp, updated_at: stamp })
    return customerVehicle(stored)!
  }
  const known = customerVehicle(id)
  if (!known) throw new Error('Veículo do cliente não encontrado.')
  const corrected = isCorrectedToAnother(known, fields) ? { catalog_vehicle_id: null } : {}
  updateRow(state.db, customerVehicles, id, { ...fields, ...corrected, updated_at: stamp })
  return customerVehicle(id)!
}

/** Another make or model than before: it no longer is the vehicle of the catalog that it was. */
function isCorrectedToAnother(known: CustomerVehicleRow, fields: Partial<CustomerVehicleRow>): boolean {
  const next = { ...known, ...fields }
  const named = ['vehicle_type', 'make', 'model', 'model_year'] as const
  return (
    next.catalog_vehicle_id === known.catalog_vehicle_id &&
    named.some(field => foldSearchText(next[field]) !== foldSearchText(known[field]))
  )
}

const activeCustomer = (id: unknown): number =>
  statement<number>(state.db, 'SELECT id FROM customers WHERE id = ? AND active = 1').pluck().get(idOf(id)) ?? 0

/** By its plate; without one by what it is. */
const sameVehicle = (
  customer: number,
  { plate, vehicle_type, make, model, model_year }: ReturnType<typeof briefFields>,
): CustomerVehicleRow | undefined =>
  statement<CustomerVehicleRow>(
    state.db,
    `SELECT * FROM autoparts_customer_vehicles WHERE customer_id = @customer AND active = 1
       AND iif(@plate <> '', ${storedPlate('plate')} = @plate,
         vehicle_type = @vehicle_type AND pdv_fold(make) = pdv_fold(@make) AND pdv_fold(model) = pdv_fold(@model)
           AND model_year = @model_year)
     ORDER BY id DESC LIMIT 1`,
  ).get({ customer, plate, vehicle_type, make, model, model_year })
