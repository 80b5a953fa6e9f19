import { accountStatusRoute } from '../../../common/cloud-routes'
import { accountSub } from '../../../common/company/business-module'
import { isWithin } from '../../../common/dates'
import { recordOf, storedRecord } from '../../../common/json'
import { scheduleAutomaticBackup507 } from '../../backup/daily'
import { ensureDemoCatalogForSubscription } from '../../catalog/demo-catalog'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { expectCompanyRecord } from '../../company/record/receive'
import { deviceSecurityPayload } from '../../computer/identity'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { now } from '../../frame/clock'
import { defaultCloudUrl } from '../../frame/cloud-address'
import { failureCode, messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting, waitsToBeOpened } from '../../frame/settings'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
} from '../../frame/tenant-context'
import { answerText, saysSomething } from '../../server/answer'
import { assertCloudTenantResponse } from '../../server/own-company'
import { type CloudRecord, serverRequest } from '../../server/request'
import { type CloudHealth, probeCloudBase } from '../../server/session'
import { scheduleStorefrontEntitlementBootstrap } from '../../storefront/prepare-soon'
import { hasTechnician, type MaintenanceSessionState, maintenanceSessionState } from '../../support/technician/state'
import { registerCurrentAccountDevice } from '../../sync/device/registration'

/** What the cloud holds of the company's account, and how this computer stands to it. */
export type AccountStatus = CloudRecord & {
  active: boolean
  loginRequired?: boolean
  setupRequired?: boolean
  reason?: string
  offline?: boolean
  /** The cloud answers, but not to this question. */
  degraded?: boolean
  cloudReachable?: boolean
  /** A fresher record is being asked for and follows as a push. */
  checkingCloud?: boolean
  activationPending?: boolean
  health?: CloudHealth | null
}

export type RefreshOptions = { allowOffline?: boolean; backgroundSync?: boolean; repairDevice?: boolean }

export function cachedAccountRecord(): CloudRecord | null {
  const cached = storedRecord(getSetting('subscription_cache'))
  return Object.keys(cached).length ? cached : null
}

/** Signed out: nothing more is asked or sent in the company's name. Its data stay. */
export function forgetAccountSession(): void {
  setSetting('auth_token', '')
  setSetting('subscription_cache', '')
}

/** The page that asks is the company's own; the cloud's pages of the customer area are kept for its menu. */
export function keepAccountLinks(status: CloudRecord): void {
  const sub = accountSub(status)
  const portal = answerText(status.portalUrl) || answerText(sub.portalUrl)
  const downloads = answerText(status.downloadsUrl) || answerText(sub.downloadsUrl)
  if (portal) setSetting('last_portal_url', portal)
  if (downloads) setSetting('last_downloads_url', downloads)
}

const sharedRefresh = createInFlightGate()

/**
 * Whether a company is signed in here, and its record. A shop that was signed in stays so without a network: only the
 * cloud's own word that the access ended logs it out.
 */
export async function refreshAccountRecord({
  allowOffline = true,
  backgroundSync = true,
  repairDevice = true,
}: RefreshOptions = {}): Promise<AccountStatus> {
  if (hasTechnician()) return technicianRecord(maintenanceSessionState())
  const cached = cachedAccountRecord()
  if (!getSetting('auth_token')) {
    // Signed in, only Windows doesn't open the token yet: the till sells as it does without a network.
    if (waitsToBeOpened('auth_token') && cached && cached.active !== false)
      return { ...cached, active: true, offline: true, cloudReachable: false }
    return {
      active: false,
      loginRequired: true,
      reason: 'Entre com o login da empresa para ativar este computador.',
    }
  }

  if (allowOffline && cached && cached.active !== false) {
    const lastOnline = Date.parse(getSetting('last_online_at'))
    const offline = !isWithin(lastOnline, 30_000)
    if (backgroundSync) refreshInBackground()
    return { ...cached, active: true, offline, ...(offline && { cloudReachable: false }), checkingCloud: !offline }
  }
  const context = tenantRequestContext()
  return sharedRefresh(JSON.stringify([context, backgroundSync, repairDevice]), () =>
    refreshOnline({ backgroundSync, repairDevice }, context),
  )
}

/** The company's account as the cloud told it with the access: it is not asked again until that ends. */
const technicianRecord = ({
  subscription,
  expiresAt,
  tenantId,
  tenantName,
}: MaintenanceSessionState): AccountStatus => ({
  tenantId,
  ...subscription,
  active: true,
  maintenance: true,
  maintenanceExpiresAt: expiresAt,
  maintenanceTenantId: tenantId,
  maintenanceTenantName: tenantName,
  offline: false,
  degraded: false,
  cloudReachable: true,
})

function refreshInBackground(): void {
  const context = tenantRequestContext()
  setImmediate(async () => {
    if (tenantContextChanged(context)) return
    try {
      const status = await refreshAccountRecord({ allowOffline: false })
      // Being logged out by this very answer is what the page must hear too.
      const { epoch, tenantId } = tenantRequestContext()
      if (epoch === context.epoch && tenantId === context.tenantId) push('account:state-updated', status)
    } catch (error) {
      appendRuntimeLog(`Atualização da conta em segundo plano: ${messageOf(error)}`)
    }
  })
}

type Online = Required<Omit<RefreshOptions, 'allowOffline'>>

async function refreshOnline(
  { backgroundSync, repairDevice }: Online,
  context: TenantRequestContext,
): Promise<AccountStatus> {
  assertTenantRequestContext(context)
  const takeOver = expectCompanyRecord()
  try {
    const answer = assertCloudTenantResponse(
      await serverRequest(accountStatusRoute, {
        method: 'POST',
        body: deviceSecurityPayload(),
        timeout: 8000,
        retries: 0,
        priority: 'interactive',
      }),
      'a conta',
    )
    assertTenantRequestContext(context)
    if (!isAccountRecord(answer)) throw new Error('O Cloud não devolveu o registro da conta.')
    keepAccountRecord(answer)
    takeOver(brandingOf(answer))
    if (backgroundSync) syncLocalDataInBackground({}, 'Envio após a verificação da conta')
    checkFiscalStatus()
    scheduleAutomaticBackup507(context, true)
    return { ...answer, active: true, offline: false, degraded: false, cloudReachable: true }
  } catch (error) {
    assertTenantRequestContext(context)
    // The shop's copies don't wait for the network.
    scheduleAutomaticBackup507(context)
    return afterFailedRefresh(error, { backgroundSync, repairDevice })
  }
}

/** A record says whose it is. Anything else, whatever its status, says nothing of the company. */
function isAccountRecord(answer: CloudRecord): boolean {
  const names = ['tenantId', 'tenant_id', 'companyCode', 'company_code']
  const places = [answer, accountSub(answer), recordOf(answer.branding)]
  return saysSomething(answer) && places.some(place => names.some(name => answerText(place[name]).trim()))
}

function brandingOf(answer: CloudRecord): CloudRecord {
  const sub = accountSub(answer)
  return { ...answer, branding: answer.branding ?? sub.branding, support: answer.support ?? sub.support }
}

function keepAccountRecord(answer: CloudRecord): void {
  const { token: _, ...safe } = answer
  if (told(safe) !== told(cachedAccountRecord() ?? {}))
    setSetting('subscription_cache', JSON.stringify({ ...safe, checkedAt: now() }))
  const sub = accountSub(answer)
  const code = [sub.companyCode, sub.company_code, answer.companyCode, answer.company_code]
    .map(answerText)
    .find(Boolean)
  if (code) setSetting('company_code', code)
  setSetting('last_online_at', now())
  try {
    ensureDemoCatalogForSubscription(answer)
  } catch (error) {
    appendRuntimeLog(`Catálogo inicial do Delivery pendente: ${messageOf(error)}`)
  }
  keepAccountLinks(answer)
  scheduleStorefrontEntitlementBootstrap()
}

/** What an account says besides the hour: it is asked every minute, and mostly nothing has changed. */
const told = ({ serverTime: _, checkedAt: __, ...record }: CloudRecord): string => JSON.stringify(record)

const fiscalCheckMs = 10 * 60_000

function checkFiscalStatus(): void {
  const last = Date.parse(getSetting('fiscal_last_auto_status_at'))
  if (getSetting('fiscal_auto_connect') !== '1' || isWithin(last, fiscalCheckMs)) return
  setSetting('fiscal_last_auto_status_at', now())
  const context = tenantRequestContext()
  serverRequest('/api/fiscal/status', { timeout: 12_000, retries: 0 }).then(
    answer => {
      if (!tenantContextChanged(context)) setSetting('fiscal_last_auto_status', JSON.stringify(answer))
    },
    error => appendRuntimeLog(`Validação fiscal automática pendente: ${messageOf(error)}`),
  )
}

type Refusal = { status?: number; body?: CloudRecord }
const endings = new Set(['TOKEN_REVOKED', 'SESSION_REVOKED', 'ACCOUNT_REMOVED', 'DEVICE_REVOKED'])

async function afterFailedRefresh(error: unknown, options: Online): Promise<AccountStatus> {
  const reason = messageOf(error)
  if (failureCode(error) === 'SERVER_NOT_CONFIGURED')
    return { active: false, setupRequired: true, loginRequired: true, reason }

  const { status, body = {} } = (error ?? {}) as Refusal
  const code = answerText(body.code || body.errorCode || body.reasonCode).toUpperCase()
  if (status === 401 && endings.has(code)) {
    const cached = cachedAccountRecord()
    setSetting('auth_token', '')
    if (cached) setSetting('subscription_cache', JSON.stringify({ ...cached, active: false, loginRequired: true }))
    return {
      active: false,
      loginRequired: true,
      offline: false,
      cloudReachable: true,
      reason: 'O acesso deste computador foi revogado no Cloud.',
    }
  }

  const context = tenantRequestContext()
  if (options.repairDevice && status === 409 && unknownDevice(code, body)) {
    try {
      await registerCurrentAccountDevice()
      assertTenantRequestContext(context)
      const again = await refreshOnline({ ...options, repairDevice: false }, context)
      return { ...again, deviceReauthorized: again.active, reauthorizationAutomatic: true }
    } catch (failure) {
      assertTenantRequestContext(context)
      appendRuntimeLog(`Reautorização automática não concluída: ${messageOf(failure)}`)
    }
  }

  // The shop goes on with what it knows; the question that failed may be the cloud's fault or the network's.
  appendRuntimeLog(`Conta não atualizada: ${reason}`)
  const health = await probeCloudBase(getSetting('api_url', defaultCloudUrl()), 3500).catch(() => null)
  assertTenantRequestContext(context)
  const reached = health !== null
  const cached = cachedAccountRecord()
  return {
    ...cached,
    active: true,
    // The record may be from before the last sign-in.
    loginRequired: false,
    offline: !reached,
    degraded: reached,
    cloudReachable: reached,
    health,
  }
}

function unknownDevice(code: string, body: CloudRecord): boolean {
  if (body.deviceRemoved || body.securityBlocked) return false
  const message = [body.error, body.message, body.reason].map(answerText).join(' ')
  return (
    code === 'DEVICE_NOT_AUTHORIZED' ||
    (!!body.loginRequired && /computador.*autoriza|autoriza.*computador/i.test(message))
  )
}
