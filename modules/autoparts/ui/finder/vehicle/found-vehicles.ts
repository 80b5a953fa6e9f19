import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { plateText } from '../../../common/plate'
import { typeOfVehicle, vehicleTypeName } from '../../vehicle/words'
import { yearBeside } from '../sale-vehicle'

export type VehicleAnswers = {
  /** The customer's own cars. */
  saved: readonly Fields[]
  /** What is known of a typed plate. */
  plate: Fields | null
  catalog: readonly Fields[]
}

export type FoundVehicle = { key: string; kind: 'saved' | 'plate' | 'catalog'; vehicle: Fields }

const most = 180

/** All that was found in one list: whose car it is before what kind of car it may be, and each once. */
export function foundVehicles({ saved, plate, catalog }: VehicleAnswers): FoundVehicle[] {
  const entries = new Map<string, FoundVehicle>()
  const add = (kind: FoundVehicle['kind'], vehicle: Fields) => {
    const key = keyOf(kind, vehicle)
    if (!entries.has(key)) entries.set(key, { key, kind, vehicle })
  }
  for (const car of saved) add('saved', car)
  if (plate) add('plate', plate)
  for (const vehicle of catalog) add('catalog', vehicle)
  return [...entries.values()].slice(0, most)
}

function keyOf(kind: FoundVehicle['kind'], vehicle: Fields): string {
  const { make, model, year_start } = vehicle
  if (kind === 'catalog') return `catalog:${idOf(vehicle.id)}`
  if (vehicle.customer_id) return `customer:${idOf(vehicle.id)}`
  const named = [typeOfVehicle(vehicle), make, model, idOf(year_start)].map(textOf).join(':')
  return `named:${named.toLowerCase()}`
}

/** A model of the price table whose years may still have to be asked for. */
export const isModelOfAllYears = ({ source, year_start }: Fields): boolean => source === 'fipe' && !idOf(year_start)

const joined = (...parts: unknown[]) =>
  parts
    .map(part => part && textOf(part))
    .filter(Boolean)
    .join(' • ')

export const titleOf = ({ vehicle: { plate, make, model } }: FoundVehicle): string =>
  joined(plateText(plate), `${textOf(make)} ${textOf(model)}`)

export function detailOf({ kind, vehicle }: FoundVehicle): string {
  const type = vehicleTypeName(typeOfVehicle(vehicle))
  const years = idOf(vehicle.year_start) || idOf(vehicle.model_year)
  if (kind === 'saved')
    return joined('Cadastro deste cliente', type, years || '', `${idOf(vehicle.mileage).toLocaleString('pt-BR')} km`)
  if (vehicle.lookup_source === 'customer_history')
    return joined(`Veículo salvo de ${textOf(vehicle.customer_name) || 'cliente'}`, type, years || '')
  if (isModelOfAllYears(vehicle)) return 'Enter para escolher o ano'
  const { version, fuel, engine } = vehicle
  const written = textOf(version)
  return joined(
    type,
    written,
    years ? yearBeside(vehicle) : 'Todos os anos',
    engine,
    !written.includes(textOf(fuel)) && fuel,
  )
}

/** How many parts are noted for it. A single year has those of its model besides, so its own number says nothing. */
export function badgeOf({ kind, vehicle }: FoundVehicle): string | undefined {
  if (kind !== 'catalog') return 'Vinculado'
  const parts = idOf(vehicle.fitment_count)
  if (isModelOfAllYears(vehicle) && !parts) return '+'
  return vehicle.source === 'fipe' && idOf(vehicle.year_start)
    ? undefined
    : `${parts} ${parts === 1 ? 'peça' : 'peças'}`
}
