import { type Fields, idOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { normalizeVehicleType, wholeNumber } from '../../common/vehicle'
import type { VehicleRow } from '../records'
import { allowedCatalogTypes } from '../vehicles/preferences'

export type NamedCar = {
  /** The vehicle of the catalog that the car is, where somebody knows. */
  vehicleId?: unknown
  vehicleType?: unknown
  make?: unknown
  model?: unknown
  year?: unknown
}

const vehicle = (id: number) =>
  statement<VehicleRow>(state.db, 'SELECT * FROM autoparts_vehicles WHERE id = ? AND active = 1').get(id)

/**
 * The rows of the catalog that hold for a car: itself, and those that say less, such as its model in all years. Plates
 * and people write make and model in their own way, so case and accents don't matter.
 */
export function vehiclesOf(car: NamedCar): VehicleRow[] {
  const known = vehicle(idOf(car.vehicleId))
  const { vehicle_type, make, model } = known ?? {
    vehicle_type: normalizeVehicleType(car.vehicleType),
    make: textOf(car.make),
    model: textOf(car.model),
  }
  if (!allowedCatalogTypes().includes(normalizeVehicleType(vehicle_type))) return []
  const year = known?.year_start || wholeNumber(car.year)
  const rows = written('make', [vehicle_type], make).flatMap(ownMake =>
    written('model', [vehicle_type, ownMake], model).flatMap(ownModel =>
      statement<VehicleRow>(
        state.db,
        `SELECT * FROM autoparts_vehicles
         WHERE vehicle_type = @type AND make = @make AND model = @model AND active = 1
           AND (@year = 0 OR year_start = 0 OR year_start <= @year AND (year_end = 0 OR year_end >= @year))`,
      ).all({ type: vehicle_type, make: ownMake, model: ownModel, year }),
    ),
  )
  return known ? rows.filter(row => row.id === known.id || saysLess(row, known)) : rows
}

/** How the catalog writes a name; the index is read from name to name, not row by row. */
function written(column: 'make' | 'model', within: readonly string[], name: string): string[] {
  const sought = foldSearchText(name)
  if (!sought) return []
  const of = ['vehicle_type = ?', 'make = ?'].slice(0, within.length).join(' AND ')
  const names = statement<string>(
    state.db,
    `WITH RECURSIVE names(name) AS (
       SELECT min(${column}) FROM autoparts_vehicles WHERE ${of}
       UNION ALL
       SELECT (SELECT min(${column}) FROM autoparts_vehicles WHERE ${of} AND ${column} > name) FROM names
       WHERE name IS NOT NULL)
     SELECT name FROM names WHERE name IS NOT NULL`,
  )
    .pluck()
    .all(...within, ...within)
  return names.filter(known => foldSearchText(known) === sought)
}

const details = ['version', 'engine', 'fuel', 'transmission', 'traction'] as const

/** Another row of the same model that contradicts nothing that is known of this car. */
const saysLess = (row: VehicleRow, car: VehicleRow): boolean =>
  details.every(detail => !row[detail] || foldSearchText(row[detail]) === foldSearchText(car[detail]))

/** How closely a row describes a car: what is said of the closest one holds. */
export const closeness = (row: VehicleRow): number =>
  Number(row.year_start > 0) + details.filter(detail => row[detail]).length

export const namesCar = ({ vehicleId, make, model }: NamedCar & Fields): boolean =>
  idOf(vehicleId) > 0 || (textOf(make) !== '' && textOf(model) !== '')
