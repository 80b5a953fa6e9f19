import {
  deliverySettingsChange,
  driversChange,
  pointsChange,
  profileChange,
  storeTablesChange,
  waitersChange,
  zonesChange,
} from '../delivery/changes'
import { type Passed, sendWaiting, waits } from '../delivery/waiting'
import { getSetting } from '../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { isAnswered, isRefused } from '../server/outcome'
import { creationWaits, sendCreation } from './creation'
import {
  cachedStorefrontProvisioning,
  refreshStorefrontProvisioning,
  type StorefrontProvisioning,
  storefrontOnlineReady,
} from './provisioning'
import { configChange, hearStoreConfig } from './settings/config-change'

const withoutStore = [storeTablesChange, waitersChange, profileChange]
const ofTheStore = [zonesChange, driversChange, pointsChange, deliverySettingsChange]

export type StorefrontFlush = Passed & {
  created?: boolean
  /** Nobody is logged in to the cloud. */
  offline?: boolean
  pending?: boolean
  creationPending?: boolean
  creationError?: string
  provisioning?: StorefrontProvisioning
}

let lastPass: Promise<unknown> = Promise.resolve()

/** What waits is sent by one piece of work at a time, so that nothing goes twice. */
export function inTurn<Result>(work: (context: TenantRequestContext) => Promise<Result>): Promise<Result> {
  const context = tenantRequestContext()
  const pass = lastPass.then(() => {
    assertTenantRequestContext(context)
    return work(context)
  })
  lastPass = pass.catch(() => {})
  return pass
}

/** Sends all that waits for the cloud. */
export const flushStorefrontPending = (): Promise<StorefrontFlush> => inTurn(flushOnce)

async function flushOnce(context: TenantRequestContext): Promise<StorefrontFlush> {
  if (!getSetting('auth_token')) return { ok: false, offline: true, pending: true }
  let notYet: unknown
  if (!storefrontOnlineReady()) {
    // Somebody may have created it elsewhere, or this shop itself, unheard.
    await refreshStorefrontProvisioning({ timeout: 5000 }).catch(() => {})
    assertTenantRequestContext(context)
    if (creationWaits()) notYet = await createWaiting()
  }
  const created = storefrontOnlineReady()
  const edited = created && waits(configChange)
  if (edited) notYet = await hearStoreConfig()
  const changes = [...(edited && !notYet ? [configChange] : []), ...(created ? ofTheStore : []), ...withoutStore]
  const { refused } = await sendWaiting(changes, { timeout: 8000, routeMode: 'direct-only' })
  assertTenantRequestContext(context)
  if (notYet) throw Object.assign(notYet, { refused })
  const provisioning = cachedStorefrontProvisioning()
  if (created) return { ok: true, created, provisioning, refused }
  const { creationPending, creationError } = provisioning
  return { ok: !creationError, pendingCreation: true, creationPending, creationError, provisioning, refused }
}

/** Why the store could not be asked for yet. A refusal is told by its record, and what waits besides goes on. */
async function createWaiting(): Promise<unknown> {
  try {
    await sendCreation(7500)
  } catch (error) {
    if (isRefused(error)) return
    if (!isAnswered(error)) throw error
    return error
  }
}
