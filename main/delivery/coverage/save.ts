/*
 * Reads and saves the shop's delivery settings, for the till and for the store's form. Reading
 * answers at once from the cache and, where a store exists, has the cloud asked in the background.
 * Saving first writes the choice to the cache and to the waiting change, then tries to send it,
 * and at last reads the cache again for its answer. Till and form share one cached record and
 * differ in the defaults they read into it and in how a partial form is completed.
 */
import { type Fields, listOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { readFastRemoteCache, writeFastRemoteCache } from '../../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { flushStorefrontPending } from '../../storefront/pending'
import { storefrontOnlineReady } from '../../storefront/provisioning'
import { refreshInBackground, saysSomething } from '../answers'
import { deliverySettingsChange, zonesChange } from '../changes'
import { keepZones, keptZones } from '../lists'
import { keepWaiting, type Outcome, sendNow, waitingForStore } from '../waiting'
import {
  asFarAsAnyBand,
  type ChosenSettings,
  type DeliverySettings,
  deliverySettingsOf,
  mergedSettings,
  replacedSettings,
} from './settings'

const key = 'delivery_settings'
const known = (): Fields => recordOf(readFastRemoteCache(key, {}))

/** Kept as the cloud said it: each screen reads its own defaults into it. */
function refresh(timeout: number, routeMode?: 'direct-only'): boolean {
  const created = storefrontOnlineReady()
  if (created)
    refreshInBackground({
      ...{ key, path: 'delivery-settings', timeout, routeMode, change: deliverySettingsChange, keep: saysSomething },
    })
  return created
}

export function readDeliverySettings() {
  const refreshing = refresh(3200, 'direct-only')
  const settings = asFarAsAnyBand(deliverySettingsOf(known(), true))
  return { ...settings, localFirst: true, refreshing, offline: !refreshing }
}

export function readStoreDeliverySettings() {
  const refreshing = refresh(5500)
  return { ...deliverySettingsOf(known(), false), localFirst: true, refreshing }
}

/** The shop's own decision counts at once, for its till as well. */
export function keepDeliverySettings(settings: ChosenSettings): void {
  // Spreading the known record first keeps the fields that no form knows. Both switches are
  // written together; while undecided, both become undefined, so an old value cannot speak for the
  // shop.
  writeFastRemoteCache(key, { ...known(), ...settings, ownDeliveryEnabled: settings.enabled })
  keepWaiting(deliverySettingsChange, settings)
}

const failed = (what: string) => (message: string) => appendRuntimeLog(`${what} salva localmente: ${message}`)

export type SavedSettings = DeliverySettings & Outcome

export async function saveDeliverySettings(asked: Fields): Promise<SavedSettings> {
  // The edit is in the cache and waiting before anything is awaited, so it does not depend on the
  // sending.
  keepDeliverySettings(mergedSettings(recordOf(asked), known()))
  const outcome = storefrontOnlineReady()
    ? await sendNow([deliverySettingsChange], flushStorefrontPending, failed('Configuração de entrega'))
    : waitingForStore
  // The cache is read anew because the cloud's answer may have taken the place of what was written
  // above.
  return { ...deliverySettingsOf(known(), true), ...outcome }
}

export async function saveStoreDeliverySettings(asked: Fields): Promise<SavedSettings> {
  // Here a field that was left out goes back to its default, where the till's saving keeps the
  // known value.
  keepDeliverySettings(replacedSettings(recordOf(asked), known()))
  const outcome = await sendNow([deliverySettingsChange], flushStorefrontPending, failed('Entrega do catálogo'))
  return { ...deliverySettingsOf(known(), false), ...outcome }
}

/** Fees and areas at once. Whoever sends no areas leaves them as they are. */
export async function saveCoverage({ settings, zones }: { settings?: Fields; zones?: readonly Fields[] }) {
  // An empty array counts as sent and clears the areas; only a missing list leaves them alone.
  const sendsAreas = Array.isArray(zones)
  keepDeliverySettings(mergedSettings(recordOf(settings), known()))
  if (sendsAreas) keepZones(listOf(zones))
  const changes = [deliverySettingsChange, ...(sendsAreas ? [zonesChange] : [])]
  const outcome = storefrontOnlineReady()
    ? await sendNow(changes, flushStorefrontPending, failed('Cobertura de entrega'))
    : waitingForStore
  return { ok: true, settings: deliverySettingsOf(known(), true), rows: keptZones(), ...outcome }
}
