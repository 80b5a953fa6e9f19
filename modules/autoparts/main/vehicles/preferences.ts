import { textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import type { vehicleCatalogs } from '../../../../main/database/schema/autoparts'
import type { RowOf } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { messageOf } from '../../../../main/frame/failure'
import { getSetting, setSetting } from '../../../../main/frame/settings'
import { state } from '../../../../main/frame/state'
import { confirmed } from '../../../../main/server/outcome'
import { type CloudRequest, serverRequest } from '../../../../main/server/request'
import {
  normalizeVehicleType,
  VEHICLE_TYPE_CODES,
  VEHICLE_TYPES,
  type VehicleType,
  vehicleTypeLabel,
} from '../../common/vehicle'
import { noteChange } from '../audit'

type Preferences = { configured: boolean; vehicleTypes: VehicleType[]; labels: string[] }

const route = '/api/autoparts/preferences'
const asking: CloudRequest = { timeout: 15_000, retries: 0, priority: 'interactive' }

const typesOf = (list: unknown): VehicleType[] => [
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

type CatalogState = RowOf<typeof vehicleCatalogs>

/** How the last download of each catalog went. */
export const catalogStates = (types: readonly VehicleType[] = VEHICLE_TYPE_CODES): CatalogState[] =>
  statement<CatalogState>(state.db, 'SELECT * FROM autoparts_catalog_sync ORDER BY vehicle_type')
    .all()
    .filter(({ vehicle_type }) => types.some(type => type === vehicle_type))

/** Whether that changed anything. */
function keepChoice(types: readonly VehicleType[]): boolean {
  const text = JSON.stringify(types)
  const known = readCatalogPreferences()
  if (known.configured && getSetting('autoparts_vehicle_types_json') === text) return false
  state.db.transaction(() => {
    setSetting('autoparts_vehicle_types_json', text)
    setSetting('autoparts_vehicle_types_configured', '1')
  })()
  return true
}

const isWaiting = () => getSetting('autoparts_vehicle_types_waiting') === '1'

async function sendChoice(): Promise<void> {
  const selectedTypes = allowedCatalogTypes()
  confirmed(await serverRequest(route, { ...asking, method: 'POST', body: { selectedTypes } }))
  // Somebody may have chosen anew meanwhile: that one still waits.
  if (String(allowedCatalogTypes()) === String(selectedTypes)) setSetting('autoparts_vehicle_types_waiting', '')
}

/** A choice that was saved without a network is newer than the cloud's; else the cloud's holds for all computers. */
async function agreeWithCloud(): Promise<boolean> {
  try {
    if (isWaiting()) {
      await sendChoice()
      return true
    }
    const before = getSetting('autoparts_vehicle_types_json')
    const answer = await serverRequest(route, { ...asking, cacheTtl: 0 })
    const lists = answer.configured === true ? [answer.selectedTypes, answer.vehicleTypes].map(typesOf) : []
    const types = lists.find(list => list.length)
    if (!types) {
      if (readCatalogPreferences().configured) await sendChoice()
    } else if (!isWaiting() && getSetting('autoparts_vehicle_types_json') === before) keepChoice(types)
    return true
  } catch {
    return false
  }
}

export async function catalogPreferences() {
  const cloudSynced = await agreeWithCloud()
  return {
    ...readCatalogPreferences(),
    cloudSynced,
    availableTypes: VEHICLE_TYPE_CODES.map(code => ({ code, label: VEHICLE_TYPES[code] })),
    sync: catalogStates(),
  }
}

export async function saveCatalogPreferences({ vehicleTypes: given }: { vehicleTypes?: unknown } = {}) {
  const vehicleTypes = typesOf(given)
  if (!vehicleTypes.length) throw new Error('Escolha pelo menos um catálogo: carro, moto ou caminhão.')
  const changed = state.db.transaction(() => {
    const changed = keepChoice(vehicleTypes)
    if (changed) setSetting('autoparts_vehicle_types_waiting', '1')
    return changed
  })()
  if (changed) noteChange('autoparts.catalog_preferences.saved', { vehicleTypes })
  let warning = ''
  const { db } = state
  try {
    await sendChoice()
  } catch (error) {
    if (state.databaseOpen && state.db === db) setSetting('autoparts_vehicle_types_waiting', '1')
    warning = `A escolha foi salva neste Host e será reenviada ao Cloud quando a conexão voltar: ${textOf(messageOf(error))}`
  }
  const labels = vehicleTypes.map(vehicleTypeLabel)
  return { ok: true, configured: true, vehicleTypes, labels, cloudSynced: !warning, warning }
}
