import { type Fields, idOf, textOf } from '../../../../common/fields'
import { plateText } from '../../common/plate'
import { typeOfVehicle, vehicleDisplayLabel } from '../vehicle/words'

/** The vehicle that a sale is for, as its tab keeps it and as the sale sends it. */
export type SaleVehicle = Record<string, unknown>

const yearOf = ({ year, year_start, model_year }: Fields) => idOf(year) || idOf(year_start) || idOf(model_year)

/** The year, where the version doesn't begin with it as those of the price table do. */
export const yearBeside = (vehicle: Fields): number | '' =>
  textOf(vehicle.version).startsWith(String(yearOf(vehicle))) ? '' : yearOf(vehicle) || ''

/** The vehicle of the catalog. A customer's car has a number of its own, and so may what the cloud tells of a plate. */
const catalogIdOf = (vehicle: Fields): number =>
  idOf(vehicle.catalog_vehicle_id) ||
  (vehicle.customer_id || vehicle.lookup_source ? 0 : idOf(vehicle.id) || idOf(vehicle.vehicle_id))

/** What the sale notes of a vehicle that somebody chose. */
export function saleVehicleOf(chosen: Fields): SaleVehicle {
  const year = yearOf(chosen)
  const named = { make: textOf(chosen.make), model: textOf(chosen.model), version: textOf(chosen.version), year }
  return {
    ...named,
    id: catalogIdOf(chosen) || null,
    customer_vehicle_id: idOf(chosen.customer_vehicle_id) || (chosen.customer_id ? idOf(chosen.id) : null),
    vehicle_type: typeOfVehicle(chosen),
    year_start: year,
    year_end: year,
    engine: textOf(chosen.engine),
    fuel: textOf(chosen.fuel),
    plate: textOf(chosen.plate),
    vin: textOf(chosen.vin),
    mileage: idOf(chosen.mileage),
    notes: chosen.customer_id ? textOf(chosen.notes) : '',
    description: vehicleDisplayLabel({ ...named, year: yearBeside(named), engine: chosen.engine }),
  }
}

const ofTheCar = ['plate', 'vin', 'mileage', 'notes', 'customer_vehicle_id'] as const

/** A car whose model had to be looked up stays that car: its plate, its owner, its mileage. */
export const withModel = (car: Fields, model: Fields): SaleVehicle => ({
  ...saleVehicleOf(model),
  ...Object.fromEntries(ofTheCar.filter(field => car[field]).map(field => [field, car[field]])),
})

/** What its parts are asked for by; the same text for the same car. By half a name it would get those of others, too. */
export function carOf(vehicle: Fields) {
  const [make, model] = [textOf(vehicle.make), textOf(vehicle.model)]
  const named = make !== '' && model !== ''
  return {
    vehicleId: catalogIdOf(vehicle),
    vehicleType: typeOfVehicle(vehicle),
    make: named ? make : '',
    model: named ? model : '',
    year: yearOf(vehicle),
  }
}

const words = (...parts: unknown[]) => parts.map(textOf).filter(Boolean).join(' ')

/** "RST-4E27 • Fiat Uno Way 2014" */
export const fullName = (vehicle: Fields): string =>
  [
    plateText(vehicle.plate),
    words(vehicle.make, vehicle.model, vehicle.version, yearBeside(vehicle)) || textOf(vehicle.description),
  ]
    .filter(Boolean)
    .join(' • ')

/** "Uno 2014" */
export const shortName = (vehicle: Fields): string =>
  words(vehicle.model, yearOf(vehicle) || '') || plateText(vehicle.plate) || 'Veículo'
