/*
 * Asks the cloud for one snapshot of the signed-in company and spreads it locally: the company's
 * record first, then its completion status, then the fiscal set-up. The tenant context is taken
 * before the first request and checked again after each answer, so an answer that comes in after a
 * change of company is not stored. Failed requests end as a result with `ok: false`, and their
 * status is kept in the settings.
 */
import { isRecord, recordOf } from '../../common/json'
import { applyFiscalCloudSnapshot } from '../fiscal/mode/snapshot'
import { withoutSecrets } from '../fiscal/setup/without-secrets'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { getSetting, setSetting } from '../frame/settings'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import { missingRoute, saysSomething } from '../server/answer'
import { isOffline } from '../server/outcome'
import { assertCloudTenantResponse } from '../server/own-company'
import { type CloudRecord, serverRequest } from '../server/request'
import { companyProfileCompletionStatus } from './profile'
import { expectCompanyRecord, storeRemoteCheck } from './record/receive'

export type CompanyBootstrap = {
  ok: boolean
  skipped?: boolean
  reason?: string
  offline?: boolean
  error?: string
  fallback?: boolean
  profileComplete?: boolean
  missingCompanyFields?: unknown[]
  fiscalState?: { ok: boolean; skipped?: boolean }
  serverTime?: string
}

/** Brings the company's record, look and fiscal set-up down from the cloud. It tells of failures, it never throws one. */
export async function hydrateCompanyBootstrapFromCloud({ timeout = 6000 } = {}): Promise<CompanyBootstrap> {
  if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated' }
  const context = tenantRequestContext()
  const takeOver = expectCompanyRecord()
  const ask = async (path: string) => {
    // The timeout is for one request. On the fallback path three run one after another, so the
    // default of 6000 can add up to 18000.
    const answer = await serverRequest(path, { timeout, retries: 0, cacheTtl: 0 })
    assertTenantRequestContext(context)
    if (!saysSomething(answer)) throw new Error('O Cloud não devolveu os dados da empresa.')
    return assertCloudTenantResponse(answer, 'os dados da empresa')
  }

  let fallback = false
  let bootstrap: CloudRecord
  try {
    try {
      bootstrap = await ask('/api/company/bootstrap')
    } catch (error) {
      if (!missingRoute(error)) throw error
      // An older cloud has the same in two places. The company's record is worth having without the fiscal set-up.
      fallback = true
      const { branding } = await ask('/api/branding')
      const setup = await ask('/api/fiscal/config').catch((): CloudRecord => ({}))
      // The `catch` above also swallows the error of a changed company, so the context has to be
      // checked once more outside it.
      assertTenantRequestContext(context)
      bootstrap = { branding: recordOf(branding), fiscal: { config: setup.config ?? setup } }
    }
  } catch (error) {
    // Another company is open by now; the failure is not its own.
    if (tenantContextChanged(context)) return { ok: false, error: messageOf(error) }
    // From here on the context is still the same, so the failure may be written into this
    // company's settings.
    const offline = isOffline(error)
    const message = messageOf(error) || 'Falha ao carregar os dados da empresa.'
    setSetting('company_profile_remote_check_status', offline ? 'offline' : 'error')
    setSetting('company_profile_remote_error', message.slice(0, 1000))
    return { ok: false, offline, error: message, fallback }
  }

  const serverTime = String(bootstrap.serverTime || now())
  // The first of the two that holds any field is taken whole; they are not merged.
  const company = [bootstrap.branding, bootstrap.companyProfile].map(recordOf).find(one => Object.keys(one).length > 0)
  if (company) takeOver({ branding: company, syncedAt: serverTime })

  // The fallback path brings no status. Completeness is then worked out from the settings, which
  // is why this comes after `takeOver`.
  const status = isRecord(bootstrap.companyProfileStatus)
    ? bootstrap.companyProfileStatus
    : companyProfileCompletionStatus()
  const profileComplete = status.profileComplete === true
  const missingCompanyFields = Array.isArray(status.missingCompanyFields) ? status.missingCompanyFields : []
  storeRemoteCheck({ complete: profileComplete, missing: missingCompanyFields, at: serverTime })
  const fiscal = recordOf(bootstrap.fiscal)
  const fiscalState = applyFiscalCloudSnapshot(fiscal.config ?? bootstrap.fiscalConfig ?? fiscal.configuration)
  return {
    ok: true,
    fallback,
    profileComplete,
    missingCompanyFields,
    fiscalState: withoutSecrets(fiscalState),
    serverTime,
  }
}
