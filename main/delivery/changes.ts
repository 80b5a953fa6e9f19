/*
 * Describes each thing the shop decides about its delivery as a `Change`: the setting in which an
 * unsent edit waits, the route it goes to, how the stored value is read back, what body is sent
 * and which cache entries the answer replaces. Lists share one builder because they travel whole
 * as `rows`; settings and profile are single records with rules of their own. Waiters and tables
 * can also be sent by themselves, which asks for nothing but a login.
 */
import { type Fields, listOf } from '../../common/fields'
import { isRecord } from '../../common/json'
import { writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { getSetting, type SettingKey } from '../frame/settings'
import { settingsToSend } from './coverage/settings'
import { dedupeDeliveryDrivers } from './driver'
import { normalizeOperationProfile, type OperationProfile } from './profile'
import { type Change, type Passed, sendWaiting } from './waiting'

/* What the shop decides about its delivery, and where the cloud keeps it. */

type List = {
  setting: SettingKey
  route: string
  name: string
  prepare?(rows: Fields[]): Fields[]
  keep(rows: Fields[], answer: Fields): void
}

/** A list goes whole, and the cloud's copy of it, with its own ids, takes its place here. */
const list = ({ prepare = rows => rows, keep, ...change }: List): Change<Fields[]> => ({
  ...change,
  // Anything but an array reads as null. An empty array is still a list, so a shop that removed
  // its last row can say so.
  read: stored => (Array.isArray(stored) ? prepare(listOf(stored)) : null),
  body: rows => ({ rows }),
  // An answer without `rows` keeps what was sent, so a bare `{}` does not empty the cache. The
  // cloud's rows go through `prepare` as well.
  keep: (answer, sent) => keep(prepare(Array.isArray(answer.rows) ? listOf(answer.rows) : sent), answer),
})

const recordAlone = (stored: unknown): Fields | null => (isRecord(stored) ? stored : null)

export const pointsChange = list({
  setting: 'delivery_points_pending',
  route: '/api/storefront/delivery-points',
  name: 'Pontos de entrega',
  // `rows` comes after the spread, so the prepared list wins over the one inside the answer.
  keep: (rows, answer) => writeFastRemoteCache('delivery_points', { ...answer, rows }),
})

export const zonesChange = list({
  setting: 'storefront_pending_delivery_zones',
  route: '/api/storefront/delivery-zones',
  name: 'Áreas de entrega por CEP',
  keep: rows => writeFastRemoteCache('storefront_delivery_zones', rows),
})

export const storeTablesChange = list({
  setting: 'storefront_pending_tables',
  route: '/api/storefront/tables',
  name: 'Mesas da loja online',
  keep: rows => writeFastRemoteCache('storefront_tables', rows),
})

export const driversChange = list({
  setting: 'storefront_pending_delivery_drivers',
  route: '/api/storefront/delivery-drivers',
  name: 'Entregadores',
  prepare: dedupeDeliveryDrivers,
  // One answer fills two entries, the bare rows and the record with `driverAppUrl`. Writing both
  // here keeps them from showing different lists.
  keep(rows, answer) {
    writeFastRemoteCache('storefront_delivery_drivers', rows)
    writeFastRemoteCache('delivery_drivers', driversOf({ ...answer, rows }))
  },
})

/** The cloud has two names for the address at which drivers sign in. */
export const driversOf = (answer: Fields) => ({
  ...answer,
  rows: dedupeDeliveryDrivers(listOf(answer.rows)),
  driverAppUrl: String(answer.appUrl || answer.driverAppUrl || ''),
})

export const waitersChange = list({
  setting: 'storefront_pending_waiters',
  route: '/api/storefront/waiters',
  name: 'Garçons',
  keep: (rows, answer) => writeFastRemoteCache('delivery_waiters', { ...answer, rows }),
})

export const deliverySettingsChange: Change<Fields> = {
  setting: 'storefront_pending_delivery_settings',
  route: '/api/storefront/delivery-settings',
  name: 'Taxas e alcance da entrega',
  read: recordAlone,
  body: settingsToSend,
  // An empty answer says nothing about the settings, so the ones that were sent stay in the cache.
  keep: (answer, sent) => writeFastRemoteCache('delivery_settings', Object.keys(answer).length ? answer : sent),
}

export const profileChange: Change<OperationProfile> = {
  setting: 'operation_profile_pending',
  route: '/api/storefront/operation-profile',
  name: 'Forma de operação do Delivery',
  read: stored => (isRecord(stored) ? normalizeOperationProfile(stored) : null),
  body: profile => profile,
  keep: (answer, sent) =>
    writeFastRemoteCache('operation_profile', Object.keys(answer).length ? normalizeOperationProfile(answer) : sent),
}

/** Waiters and tables are for a shop without an online store, too. */
export async function flushDeliveryPdvPending(): Promise<Passed & { skipped?: true; synced?: number }> {
  // Without a login nothing is tried, and that is no failure: what waits stays where it is.
  if (!getSetting('auth_token')) return { ok: true, skipped: true }
  return { ok: true, ...(await sendWaiting([waitersChange, storeTablesChange], { timeout: 12_000 })) }
}
