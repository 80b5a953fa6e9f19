import { idOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { wholeNumber } from '../../common/values'
import { normalizeVehicleType } from '../../common/vehicle'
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

export const namesCar = ({ vehicleId, make, model }: NamedCar): boolean =>
  idOf(vehicleId) > 0 || textOf(make) !== '' || textOf(model) !== ''

const catalogVehicle = (id: number) =>
  statement<VehicleRow>(state.db, 'SELECT * FROM autoparts_vehicles WHERE id = ? AND active = 1').get(id)

/**
 * The rows of the catalog that hold for a car: itself, and those that say less, such as its model in all years. Plates
 * and people write make and model in their own way, so case and accents don't matter.
 */
export function vehiclesOf(car: NamedCar): VehicleRow[] {
  const known = catalogVehicle(idOf(car.vehicleId))
  const { vehicle_type, make, model } = known ?? {
    vehicle_type: normalizeVehicleType(car.vehicleType),
    make: textOf(car.make),
    model: textOf(car.model),
  }
  if (!make && !model) return []
  if (!allowedCatalogTypes().includes(normalizeVehicleType(vehicle_type))) return []
  // Two generations may share a year: only a row that covers all years of the known one holds for it.
  const { year_start, year_end } = known?.year_start ? known : { year_start: wholeNumber(car.year), year_end: 0 }
  const rows = written('make', [vehicle_type], make).flatMap(ownMake =>
    written('model', [vehicle_type, ownMake], model).flatMap(ownModel =>
      statement<VehicleRow>(
        state.db,
        `SELECT * FROM autoparts_vehicles
         WHERE vehicle_type = @type AND make = @make AND model = @model AND active = 1
           AND (@from = 0 OR year_start = 0 OR year_start <= @from AND (year_end = 0 OR year_end >= @to))`,
      ).all({
        type: vehicle_type,
        make: ownMake,
        model: ownModel,
        from: year_start,
        to: Math.max(year_start, year_end),
      }),
    ),
  )
  return known ? rows.filter(row => row.id === known.id || saysLess(row, known)) : rows
}

/** How the catalog writes a name, or all names where none was said; the index is read from name to name, not row by row. */
function written(column: 'make' | 'model', within: readonly string[], name: string): string[] {
  const sought = foldSearchText(name)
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
  return sought ? names.filter(known => foldSearchText(known) === sought) : names
}

const details = ['version', 'engine', 'fuel', 'transmission', 'traction'] as const

/** Another row of the same model that contradicts nothing that is known of this car. */
const saysLess = (row: VehicleRow, car: VehicleRow): boolean =>
  details.every(detail => !row[detail] || foldSearchText(row[detail]) === foldSearchText(car[detail]))

/** How closely a row describes a car: what is said of the closest one holds. */
export const closeness = (row: VehicleRow): number =>
  Number(row.year_start > 0) + details.filter(detail => row[detail]).length
