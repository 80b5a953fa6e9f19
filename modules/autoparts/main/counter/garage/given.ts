import { type Fields, idOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { plateOf } from '../../../common/plate'
import { shortText, wholeNumber } from '../../../common/values'
import { normalizeVehicleType } from '../../../common/vehicle'
import type { CustomerVehicleRow } from '../../records'

/** Forms name a field in their own way; a row that comes back names it as it is stored. */
const either = (given: Fields, name: string, column: string): unknown => given[name] ?? given[column]

/** The vehicle of the catalog that a customer's car is, if this computer has it. */
function catalogVehicle(given: Fields): number | null {
  const id = idOf(either(given, 'catalogVehicleId', 'catalog_vehicle_id'))
  return statement<number>(state.db, 'SELECT id FROM autoparts_vehicles WHERE id = ?').pluck().get(id) ?? null
}

/** What the till asks about a car. */
export const briefFields = (given: Fields) => ({
  catalog_vehicle_id: catalogVehicle(given),
  vehicle_type: normalizeVehicleType(either(given, 'vehicleType', 'vehicle_type')),
  plate: plateOf(given.plate),
  make: shortText(given.make, 100),
  model: shortText(given.model, 140),
  version: shortText(given.version),
  manufacture_year: wholeNumber(either(given, 'manufactureYear', 'manufacture_year')),
  model_year: wholeNumber(either(given, 'modelYear', 'model_year')),
  notes: shortText(given.notes, 1500),
})

/** All that the garage knows of one. */
export const allFields = (given: Fields) => ({
  ...briefFields(given),
  renavam: shortText(given.renavam, 20),
  vin: shortText(given.vin, 32).toUpperCase(),
  engine: shortText(given.engine, 80),
  fuel: shortText(given.fuel, 80),
  transmission: shortText(given.transmission, 80),
  mileage: wholeNumber(given.mileage),
  color: shortText(given.color, 60),
  photo_path: shortText(either(given, 'photoPath', 'photo_path'), 800),
})

/** A plate says which car it is, and so do make and model together. */
export const isNamed = ({ plate, make, model }: ReturnType<typeof briefFields>): boolean =>
  plate !== '' || (make !== '' && model !== '')

export const customerVehicle = (id: number): CustomerVehicleRow | undefined =>
  statement<CustomerVehicleRow>(state.db, 'SELECT * FROM autoparts_customer_vehicles WHERE id = ?').get(id)
