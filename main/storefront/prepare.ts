import { recordOf } from '../../common/json'
import { businessModule } from '../business/profile'
import { deviceRoleState } from '../computer/role'
import { createCompanyGate } from '../frame/company-gate'
import { failureCode, messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { serverRequest } from '../server/request'
import { syncStorefront } from './catalog/publish'
import { askForStore, creationWaits } from './creation'
import { flushStorefrontPending } from './pending'
import { attendPreparation } from './prepare-soon'
import { cachedStorefrontProvisioning, refreshStorefrontProvisioning, storefrontOnlineReady } from './provisioning'

export type Preparation = {
  ok: true
  skipped?: true
  reason?: 'host-only'
  ready?: true
  created?: true
  /** There is no store yet. */
  pendingCreation?: true
}

const oneAtATime = createCompanyGate()
/** Companies whose store the cloud leaves to their owner. It is asked once, not with each look at the account. */
const leftToOwner = new Set<string>()

/** Some subscriptions come with a store: it is there, with the goods of this shop, before anybody has asked for it. */
export function ensureStorefrontEntitlementReady(): Promise<Preparation> {
  const company = tenantRequestContext()
  return oneAtATime(() => prepare(company))
}

export const prepareStoreWithAccount = (): void => attendPreparation(ensureStorefrontEntitlementReady)

async function prepare(company: TenantRequestContext): Promise<Preparation> {
  if (!getSetting('auth_token')) return { ok: true, skipped: true }
  // It alone publishes. A till that has just signed in has to know of the store, too: it hears of the orders.
  if (!deviceRoleState().isHost) {
    if (!storefrontOnlineReady()) await refreshStorefrontProvisioning({ timeout: 5000 }).catch(() => {})
    return { ok: true, skipped: true, reason: 'host-only' }
  }
  const owner = getSetting('tenant_id') || getSetting('company_code') || 'local'
  const key = `${owner}:${businessModule()}:v1540`
  if (getSetting('storefront_entitlement_bootstrap') === key) return { ok: true, skipped: true, ready: true }
  if (!storefrontOnlineReady() && leftToOwner.has(key)) return { ok: true, pendingCreation: true }

  await refreshStorefrontProvisioning({ timeout: 5000 }).catch(() => {})
  assertTenantRequestContext(company)
  if (!storefrontOnlineReady()) {
    // A store that the owner asked for is the one that she gets.
    if (!creationWaits()) askForStore(storeOfSubscription())
    await flushStorefrontPending()
    if (!storefrontOnlineReady()) {
      if (!creationWaits()) leftToOwner.add(key)
      return { ok: true, pendingCreation: true }
    }
  }
  await provisionWhatsapp()
  assertTenantRequestContext(company)
  const { ok } = await syncStorefront({ includeImages: false })
  assertTenantRequestContext(company)
  if (ok) setSetting('storefront_entitlement_bootstrap', key)
  return { ok: true, created: true }
}

const storeOfSubscription = () => ({
  ...{ vertical: 'retail' as const, source: 'entitlement_auto' as const, slug: '' },
  templateKey:
    businessModule() === 'fashion' ? 'retail-fashion-v1' : cachedStorefrontProvisioning().selectedTemplateKey,
})

/** The store's customers are answered from the company's own number. */
async function provisionWhatsapp(): Promise<void> {
  const route = '/api/whatsapp.php'
  try {
    const answer = await serverRequest(route, { timeout: 12_000, retries: 0, cacheTtl: 0 })
    if (recordOf(answer.status ?? answer).configured) return
    await serverRequest(route, { method: 'POST', body: { action: 'provision' }, timeout: 60_000, retries: 0 })
  } catch (error) {
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    appendRuntimeLog(messageOf(error))
  }
}
