import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { plateText } from '../../../common/plate'
import type { ListedVehicle } from '../../../main/records'
import { kilometers } from '../../garage/words'
import { isBaseModel } from '../../vehicle/find'
import { typeOfVehicle, vehicleDetails, vehicleTypeName } from '../../vehicle/words'
import { yearBeside } from '../sale-vehicle'

export type VehicleAnswers = {
  /** The customer's own cars. */
  saved: readonly Fields[]
  /** What is known of a typed plate. */
  plate: Fields | null
  catalog: readonly ListedVehicle[]
}

export type FoundVehicle = {
  key: string
  /** A `model` is one of the catalog, too: its year is asked before it is chosen. */
  kind: 'saved' | 'plate' | 'catalog' | 'model'
  vehicle: Fields
}

const most = 180

/** All that was found in one list: whose car it is before what kind of car it may be, and each once. */
export function foundVehicles({ saved, plate, catalog }: VehicleAnswers): FoundVehicle[] {
  const entries = new Map<string, FoundVehicle>()
  const add = (kind: FoundVehicle['kind'], vehicle: Fields, key = keyOf(vehicle)) => {
    if (!entries.has(key)) entries.set(key, { key, kind, vehicle })
  }
  for (const car of saved) add('saved', car)
  if (plate) add('plate', plate)
  for (const row of catalog) add(isBaseModel(row) ? 'model' : 'catalog', row, `catalog:${row.id}`)
  return [...entries.values()].slice(0, most)
}

/** Of a car; what the cloud tells of a plate has no number. */
function keyOf(car: Fields): string {
  if (car.customer_id) return `customer:${idOf(car.id)}`
  return ['named', typeOfVehicle(car), car.make, car.model].map(textOf).join(':').toLowerCase()
}

const joined = (...parts: unknown[]) =>
  parts
    .map(part => part && textOf(part))
    .filter(Boolean)
    .join(' • ')

export const titleOf = ({ vehicle: { plate, make, model } }: FoundVehicle): string =>
  joined(plateText(plate), `${textOf(make)} ${textOf(model)}`)

export function detailOf({ kind, vehicle }: FoundVehicle): string {
  if (kind === 'model') return 'Enter para carregar os anos FIPE'
  const type = vehicleTypeName(typeOfVehicle(vehicle))
  const year = idOf(vehicle.year_start) || idOf(vehicle.model_year)
  if (kind === 'saved') return joined('Cadastro deste cliente', type, year, kilometers(vehicle.mileage))
  if (vehicle.lookup_source === 'customer_history')
    return joined(`Veículo salvo de ${textOf(vehicle.customer_name) || 'cliente'}`, type, year)
  return vehicleDetails(vehicle, year ? yearBeside(vehicle) : 'Todos os anos')
}

/** How many parts are noted for it. A single year has those of its model besides, so its own number says nothing. */
export function badgeOf({ kind, vehicle }: FoundVehicle): string | undefined {
  if (kind === 'saved' || kind === 'plate') return 'Vinculado'
  const parts = idOf(vehicle.fitment_count)
  if (kind === 'model' && !parts) return '+'
  if (vehicle.source === 'fipe' && idOf(vehicle.year_start)) return undefined
  return `${parts} ${parts === 1 ? 'peça' : 'peças'}`
}
