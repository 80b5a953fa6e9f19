import type { Fields } from '../../common/fields'
import { isRecord, recordOf } from '../../common/json'
import {
  deliverySettingsChange,
  driversChange,
  pointsChange,
  profileChange,
  storeTablesChange,
  waitersChange,
  zonesChange,
} from '../delivery/changes'
import { type Change, type Passed, sendWaiting } from '../delivery/waiting'
import { getSetting } from '../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import {
  cachedStorefrontProvisioning,
  cacheStorefrontProvisioning,
  refreshStorefrontProvisioning,
  type StorefrontProvisioning,
  storefrontOnlineReady,
  withoutAnswerMarks,
} from './provisioning'

/** The store's own settings. */
export const configChange: Change<Fields> = {
  setting: 'storefront_pending_config',
  route: '/api/storefront/config',
  name: 'Configuração da loja online',
  read: stored => (isRecord(stored) ? withoutAnswerMarks(stored) : null),
  body: config => config,
  keep(answer, sent) {
    const said = [answer.config, answer].map(recordOf).find(record => Object.keys(record).length > 0)
    const config = withoutAnswerMarks(said ?? sent)
    const publicUrl = config.publicUrl ?? config.public_url
    cacheStorefrontProvisioning({
      config,
      created: true,
      ...(config.slug !== undefined && { slug: config.slug }),
      ...(publicUrl !== undefined && { publicUrl }),
      ...(config.enabled !== undefined && { enabled: Number(config.enabled) !== 0 }),
    })
  },
}

const withoutStore = [storeTablesChange, waitersChange, profileChange]
const ofTheStore = [configChange, zonesChange, driversChange, pointsChange, deliverySettingsChange]

export type StorefrontFlush = Passed & {
  created?: boolean
  /** Nobody is logged in to the cloud. */
  offline?: boolean
  pending?: boolean
  creationPending?: boolean
  provisioning?: StorefrontProvisioning
}

let lastPass: Promise<unknown> = Promise.resolve()

/** Sends all that waits for the cloud. One pass at a time, so that nothing goes twice. */
export function flushStorefrontPending(): Promise<StorefrontFlush> {
  const context = tenantRequestContext()
  const pass = lastPass.then(() => flushOnce(context))
  lastPass = pass.catch(() => {})
  return pass
}

async function flushOnce(context: TenantRequestContext): Promise<StorefrontFlush> {
  assertTenantRequestContext(context)
  if (!getSetting('auth_token')) return { ok: false, offline: true, pending: true }
  if (!storefrontOnlineReady()) {
    // Somebody may have created it elsewhere.
    await refreshStorefrontProvisioning({ timeout: 5000 }).catch(() => {})
    assertTenantRequestContext(context)
  }
  const created = storefrontOnlineReady()
  const changes = created ? [...ofTheStore, ...withoutStore] : withoutStore
  const { refused } = await sendWaiting(changes, { timeout: 8000, routeMode: 'direct-only' })
  assertTenantRequestContext(context)
  const provisioning = cachedStorefrontProvisioning()
  if (!created)
    return { ok: true, pendingCreation: true, creationPending: provisioning.creationPending, provisioning, refused }
  return { ok: true, created, provisioning, refused }
}
