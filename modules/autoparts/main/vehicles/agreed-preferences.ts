/*
 * Keeps the chosen vehicle catalogs alike between this computer and the cloud. Saving stores a new
 * choice here with a flag that it waits, then sends it; asking for the preferences first sends a
 * waiting choice or takes over the cloud's. The flag is cleared when the choice that was sent is
 * still the one kept.
 */
import { messageOf } from '../../../../main/frame/failure'
import { getSetting, setSetting } from '../../../../main/frame/settings'
import { state } from '../../../../main/frame/state'
import { confirmed } from '../../../../main/server/outcome'
import { type CloudRequest, serverRequest } from '../../../../main/server/request'
import { VEHICLE_TYPE_CODES, VEHICLE_TYPES, vehicleTypeLabel } from '../../common/vehicle'
import { noteChange } from '../audit'
import { allowedCatalogTypes, catalogStates, keepChoice, readCatalogPreferences, typesOf } from './preferences'

/* All computers of the company have the same catalogs: the cloud holds the choice for them. */

const route = '/api/autoparts/preferences'
const asking: CloudRequest = { timeout: 15_000, retries: 0, priority: 'interactive' }

const isWaiting = () => getSetting('autoparts_vehicle_types_waiting') === '1'

async function sendChoice(): Promise<void> {
  // Held from before the request to compare afterwards: if car was sent and car,truck is kept by
  // then, the texts differ and the flag stays.
  const selectedTypes = allowedCatalogTypes()
  // A throw here skips the clearing below, so a waiting choice goes on waiting.
  confirmed(await serverRequest(route, { ...asking, method: 'POST', body: { selectedTypes } }))
  // Somebody may have chosen anew meanwhile: that one still waits.
  if (String(allowedCatalogTypes()) === String(selectedTypes)) setSetting('autoparts_vehicle_types_waiting', '')
}

/** A choice that was saved without a network is newer than the cloud's; else the cloud's holds for all computers. */
async function agreeWithCloud(): Promise<void> {
  if (isWaiting()) return sendChoice()
  const before = getSetting('autoparts_vehicle_types_json')
  const answer = await serverRequest(route, { ...asking, cacheTtl: 0 })
  const lists = answer.configured === true ? [answer.selectedTypes, answer.vehicleTypes].map(typesOf) : []
  const types = lists.find(list => list.length)
  if (types) {
    // The flag alone isn't enough: a choice made during the request may already have been sent and
    // its flag cleared, which only the changed text shows.
    if (!isWaiting() && getSetting('autoparts_vehicle_types_json') === before) keepChoice(types)
  } else if (readCatalogPreferences().configured) await sendChoice()
}

export async function catalogPreferences() {
  // Without the cloud the choice of this computer holds.
  const cloudSynced = await agreeWithCloud().then(
    () => true,
    () => false,
  )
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
  const { db } = state
  // Choice and flag go in together; a choice stored without its flag could be overwritten by the
  // cloud's at the next asking.
  const changed = db.transaction(() => {
    const changed = keepChoice(vehicleTypes)
    if (changed) setSetting('autoparts_vehicle_types_waiting', '1')
    return changed
  })()
  if (changed) noteChange('autoparts.catalog_preferences.saved', { vehicleTypes })
  let warning = ''
  try {
    await sendChoice()
  } catch (error) {
    // The database may have been closed or swapped during the request, and the flag belongs to the
    // one that holds the choice.
    if (state.databaseOpen && state.db === db) setSetting('autoparts_vehicle_types_waiting', '1')
    warning = `A escolha foi salva neste Host e será reenviada ao Cloud quando a conexão voltar: ${messageOf(error)}`
  }
  const labels = vehicleTypes.map(vehicleTypeLabel)
  return { ok: true, configured: true, vehicleTypes, labels, cloudSynced: !warning, warning }
}
