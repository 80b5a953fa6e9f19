/*
 * Keeps the delivery lists and the operation profile in the local cache and passes changes on to
 * the cloud. Drivers, zones, waiters and tables are answered from the cache at once, while a
 * refresh runs in the background; points and the profile wait for cloudFirst. A save writes the
 * cache, hands the same data to keepWaiting under a change object, and after that may call
 * sendNow. Its result is read from the cache again, so reading and saving must use the same key.
 */
import { type Fields, listOf, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { readFastRemoteCache, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../frame/runtime-log'
import { flushStorefrontPending } from '../storefront/pending'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { cloudFirst, isLoggedIn, refreshInBackground, rowsOf, saysSomething } from './answers'
import {
  driversChange,
  driversOf,
  flushDeliveryPdvPending,
  pointsChange,
  profileChange,
  storeTablesChange,
  waitersChange,
  zonesChange,
} from './changes'
import { type DeliveryDriver, dedupeDeliveryDrivers } from './driver'
import { normalizeOperationProfile, type OperationProfile } from './profile'
import {
  type AnyChange,
  keepWaiting,
  type Outcome,
  type Passed,
  sendNow,
  sendWaiting,
  waitingForStore,
} from './waiting'

/* Who brings the goods, from where and where to: shown from what lies here, saved here first. */

const cachedRecord = (key: string, nothing: Fields = {}): Fields => recordOf(readFastRemoteCache(key, nothing))
const cachedList = (key: string): Fields[] => listOf(readFastRemoteCache(key, []))
/**
 * Puts the subject in front once, so that sendNow and cloudFirst get a function that takes just
 * the message.
 */
const logged = (what: string) => (message: string) => appendRuntimeLog(`${what}: ${message}`)

type Listed<Row = Fields> = { rows: readonly Row[] }

/** An empty list takes all away; without a list nobody has said so. */
function listedRows(request: Listed): Fields[] {
  // Saves that take rows come through here before their first cache write, so a throw leaves both
  // the cache and the waiting change as they were.
  if (!Array.isArray(request.rows)) throw new Error('A lista não chegou completa. Nada foi alterado; tente de novo.')
  return listOf(request.rows)
}

/**
 * Builds the sender that points and the profile hand to sendNow: it sends this one change with its
 * own timeout instead of flushing the shared pending work. An ok in the result of sendWaiting
 * would win over the one set here, as it is spread later.
 */
const alone = (change: AnyChange, timeout: number) => async (): Promise<Passed> => ({
  ok: true,
  ...(await sendWaiting([change], { timeout })),
})

const quick = { timeout: 4200, routeMode: 'direct-only' } as const

export type Drivers = Fields & { rows: DeliveryDriver[]; driverAppUrl: string }

/** A driver is known by the shop's own place: an earlier program sent one along with each. */
const baseFields = ['address', 'zip', 'latitude', 'longitude'].flatMap(name => [
  `base_${name}`,
  `base${name[0]!.toUpperCase()}${name.slice(1)}`,
])
/**
 * Returns a new object without the eight base fields: each of the four names is dropped in two
 * spellings, so zip takes away base_zip and baseZip.
 */
const withoutBase = (driver: DeliveryDriver): DeliveryDriver =>
  Object.fromEntries(Object.entries(driver).filter(([field]) => !baseFields.includes(field)))

/**
 * The refresh isn't awaited, so the rows returned are those that were cached before it.
 */
export function listDrivers() {
  const created = storefrontOnlineReady()
  if (created)
    refreshInBackground({
      ...{ key: 'delivery_drivers', path: 'delivery-drivers', ...quick, change: driversChange },
      keep: answer => driversOf({ ...answer, rows: rowsOf(answer) }),
    })
  const drivers: Drivers = driversOf(cachedRecord('delivery_drivers'))
  // One check sets all these flags: without a created store, offline and pendingCreation are true
  // and refreshing is false. They stand after the spread, so flags from the cached record can't
  // win.
  return { ...drivers, localFirst: true, refreshing: created, offline: !created, pendingCreation: !created }
}

export async function saveDrivers(request: Listed<DeliveryDriver>): Promise<Drivers & Partial<Outcome>> {
  // The fingerprint compares phones by their digits and takes a missing vehicle as moto, so 99-1
  // and 991 under one name and plate are one driver, and the first row stays. It reads no base
  // fields, so removing those afterwards doesn't change who counts as a duplicate.
  const rows = dedupeDeliveryDrivers(listedRows(request)).map(withoutBase)
  // Kept before the check for a store, so drivers entered without one still lie in the cache and
  // among the waiting changes.
  keepDrivers(rows)
  if (!storefrontOnlineReady()) return { ...driversOf(cachedRecord('delivery_drivers')), ...waitingForStore }
  const outcome = await sendNow([driversChange], flushStorefrontPending, logged('Motoboys salvos localmente'))
  return { ...driversOf(cachedRecord('delivery_drivers')), ...outcome }
}

/** Two screens read them, each from a copy of its own. */
function keepDrivers(rows: DeliveryDriver[]): void {
  // The saved rows bring no driverAppUrl. It has to be read before the write below replaces the
  // whole record, or it would be lost.
  const driverAppUrl = textOf(cachedRecord('delivery_drivers').driverAppUrl)
  // The shapes differ: listDrivers reads a record with the rows inside, listStoreDrivers a bare
  // list. Both are written together, or one screen would go on showing the old drivers.
  writeFastRemoteCache('delivery_drivers', { rows, driverAppUrl })
  writeFastRemoteCache('storefront_delivery_drivers', rows)
  keepWaiting(driversChange, rows)
}

/**
 * Asks the same cloud path as listDrivers and names the same change, but under its own cache key.
 */
export function listStoreDrivers(): DeliveryDriver[] {
  const key = 'storefront_delivery_drivers'
  if (storefrontOnlineReady())
    refreshInBackground({
      ...{ key, path: 'delivery-drivers', ...quick, change: driversChange },
      keep: answer => dedupeDeliveryDrivers(rowsOf(answer)),
    })
  return dedupeDeliveryDrivers(cachedList(key))
}

/**
 * Gives back bare rows, so the result doesn't tell whether the change was sent or still waits.
 */
export async function saveStoreDrivers(request: Listed<DeliveryDriver>): Promise<DeliveryDriver[]> {
  keepDrivers(dedupeDeliveryDrivers(listedRows(request)))
  await sendNow([driversChange], flushStorefrontPending)
  return cachedList('storefront_delivery_drivers')
}

export const keptZones = (): Fields[] => cachedList('storefront_delivery_zones')

export function listZones(): Fields[] {
  const key = 'storefront_delivery_zones'
  if (storefrontOnlineReady())
    refreshInBackground({ key, path: 'delivery-zones', timeout: 5500, change: zonesChange, keep: rowsOf })
  return keptZones()
}

/**
 * Keeps and queues zones without sending them; saveZones adds the sending.
 */
export function keepZones(rows: readonly Fields[]): void {
  writeFastRemoteCache('storefront_delivery_zones', rows)
  keepWaiting(zonesChange, [...rows])
}

export async function saveZones(request: Listed): Promise<Fields[]> {
  keepZones(listedRows(request))
  await sendNow([zonesChange], flushStorefrontPending, logged('Áreas de entrega salvas localmente'))
  return keptZones()
}

/**
 * Waiters and tables depend on a login, drivers and zones on a created store. The saves follow the
 * same split: flushDeliveryPdvPending for the former, flushStorefrontPending for the latter.
 */
export function listWaiters() {
  const ready = isLoggedIn()
  if (ready)
    refreshInBackground({
      ...{ key: 'delivery_waiters', path: 'waiters', ...quick, change: waitersChange },
      keep: answer => ({ ...answer, rows: rowsOf(answer) }),
    })
  const known = cachedRecord('delivery_waiters')
  return { ...known, rows: listOf(known.rows), localFirst: true, refreshing: ready, offline: !ready }
}

export async function saveWaiters(request: Listed) {
  const rows = listedRows(request)
  // Only rows is replaced; whatever else the cached record holds beside them survives the save.
  writeFastRemoteCache('delivery_waiters', { ...cachedRecord('delivery_waiters'), rows })
  keepWaiting(waitersChange, rows)
  const outcome = await sendNow([waitersChange], flushDeliveryPdvPending, logged('Garçons salvos localmente'))
  const known = cachedRecord('delivery_waiters')
  return { ...known, rows: listOf(known.rows), ...outcome }
}

export function listStoreTables(): Fields[] {
  const key = 'storefront_tables'
  if (isLoggedIn()) refreshInBackground({ key, path: 'tables', ...quick, change: storeTablesChange, keep: rowsOf })
  return cachedList(key)
}

export async function saveStoreTables(request: Listed): Promise<Fields[]> {
  const rows = listedRows(request)
  writeFastRemoteCache('storefront_tables', rows)
  keepWaiting(storeTablesChange, rows)
  await sendNow([storeTablesChange], flushDeliveryPdvPending, logged('Mesas salvas localmente'))
  return cachedList('storefront_tables')
}

export async function listPoints() {
  const answer = await cloudFirst({
    ...{ key: 'delivery_points', path: 'delivery-points', timeout: 6500, change: pointsChange, changeTimeout: 12_000 },
    ...{ nothing: { rows: [] }, ready: storefrontOnlineReady(), failed: logged('Pontos de entrega') },
    keep: answer => ({ ...answer, rows: rowsOf(answer) }),
  })
  // localFirst is true only for an answer marked offline; a missing mark gives false.
  return { ...answer, rows: listOf(answer.rows), localFirst: answer.offline === true }
}

const mostPoints = 20

export async function savePoints(request: Listed) {
  // Further points are cut off without an error: of 25 rows the first 20 are kept and the last
  // five dropped.
  const rows = listedRows(request).slice(0, mostPoints)
  writeFastRemoteCache('delivery_points', { ok: true, rows })
  keepWaiting(pointsChange, rows)
  // Without a store nothing is sent now. The change was handed to keepWaiting just before, which
  // is what queued reports.
  const outcome: Outcome = storefrontOnlineReady()
    ? await sendNow([pointsChange], alone(pointsChange, 15_000), logged('Pontos salvos localmente'))
    : { queued: true, offline: true }
  const known = cachedRecord('delivery_points')
  return { ...known, rows: listOf(known.rows), ...outcome }
}

const firstProfile = { mode: 'delivery_only', reviewsEnabled: true, notificationSoundEnabled: true }

export async function readProfile(): Promise<OperationProfile> {
  const answer = await cloudFirst({
    ...{ key: 'operation_profile', path: 'operation-profile', timeout: 6000 },
    ...{ change: profileChange, changeTimeout: 10_000, nothing: firstProfile, ready: isLoggedIn() },
    // An answer that says nothing yields a falsy value here, so it isn't normalized into something
    // that looks like a real profile.
    keep: answer => saysSomething(answer) && normalizeOperationProfile(answer),
  })
  // Spreading false adds nothing, so localFirst is absent, not false, when the answer isn't
  // offline.
  return { ...normalizeOperationProfile(answer), ...(answer.offline === true && { localFirst: true }) }
}

export async function saveProfile(asked: Fields): Promise<OperationProfile & Partial<Outcome>> {
  // Normalized before both writes, so the cache and the waiting change hold the same profile.
  const profile = normalizeOperationProfile(recordOf(asked))
  writeFastRemoteCache('operation_profile', profile)
  keepWaiting(profileChange, profile)
  const outcome: Outcome = isLoggedIn()
    ? await sendNow([profileChange], alone(profileChange, 12_000))
    : { queued: true, offline: true }
  return {
    ...normalizeOperationProfile(cachedRecord('operation_profile')),
    ...(outcome.queued && { localFirst: true }),
    ...outcome,
  }
}
