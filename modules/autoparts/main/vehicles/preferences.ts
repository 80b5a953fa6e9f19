import { storedList } from '../../../../common/json'
import { statement } from '../../../../main/database/statements'
import { getSetting, setSetting } from '../../../../main/frame/settings'
import { state } from '../../../../main/frame/state'
import { normalizeVehicleType, VEHICLE_TYPE_CODES, type VehicleType, vehicleTypeLabel } from '../../common/vehicle'
import type { CatalogState } from '../records'

type Preferences = { configured: boolean; vehicleTypes: VehicleType[]; labels: string[] }

export const typesOf = (list: unknown): VehicleType[] => [
  ...new Set((Array.isArray(list) ? list : []).map(normalizeVehicleType)),
]

/** For which kinds of vehicles the company has a catalog. Until it chose, for cars. */
export function readCatalogPreferences(): Preferences {
  const chosen = typesOf(storedList(getSetting('autoparts_vehicle_types_json')))
  const vehicleTypes: VehicleType[] = chosen.length ? chosen : ['car']
  return {
    configured: getSetting('autoparts_vehicle_types_configured') === '1',
    vehicleTypes,
    labels: vehicleTypes.map(vehicleTypeLabel),
  }
}

export const allowedCatalogTypes = (): VehicleType[] => readCatalogPreferences().vehicleTypes

/** The kind of a download; refuses one that the company has not chosen. */
export function chosenType(given: unknown): VehicleType {
  const type = normalizeVehicleType(given)
  if (allowedCatalogTypes().includes(type)) return type
  const label = vehicleTypeLabel(type).toLowerCase()
  throw new Error(`O catálogo de ${label} não está selecionado para esta empresa.`)
}

/** How the last download of each catalog went. */
export const catalogStates = (types: readonly VehicleType[] = VEHICLE_TYPE_CODES): CatalogState[] =>
  statement<CatalogState>(state.db, 'SELECT * FROM autoparts_catalog_sync ORDER BY vehicle_type')
    .all()
    .filter(({ vehicle_type }) => types.some(type => type === vehicle_type))

/** Stores a choice; answers whether it is another one than before. */
export function keepChoice(types: readonly VehicleType[]): boolean {
  const text = JSON.stringify(types)
  const known = readCatalogPreferences()
  if (known.configured && getSetting('autoparts_vehicle_types_json') === text) return false
  state.db.transaction(() => {
    setSetting('autoparts_vehicle_types_json', text)
    setSetting('autoparts_vehicle_types_configured', '1')
  })()
  return true
}
