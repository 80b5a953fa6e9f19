import { isRecord, parsed } from '../../../common/json'
import { now } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { saysSomething } from '../../server/answer'
import { serverRequest } from '../../server/request'
import { flushPendingBrandLogo } from '../logo-upload'
import { confirmCompanyRecord } from './receive'
import { nothingWaits, waitingText } from './store'

export type BrandingUpload = {
  ok: boolean
  skipped?: boolean
  synced?: boolean
  profileSynced?: boolean
  logoSynced?: boolean
  invalidProfile?: boolean
  error?: string
}

const oneAtATime = createCompanyGate()

/** Sends the company's record and logo that wait for the cloud. A failure leaves them waiting. */
export const flushPendingBranding = (): Promise<BrandingUpload> => oneAtATime(sendPendingBranding)

async function sendPendingBranding(): Promise<BrandingUpload> {
  if (!getSetting('auth_token')) return { ok: true, skipped: true }
  const context = tenantRequestContext()
  let profileSynced = false
  let invalidProfile = false

  // An edit made while the last one was on its way is sent as well: its screen waits for this very run.
  for (let waiting = waitingText(); waiting; waiting = waitingText()) {
    const record = parsed(waiting)
    if (isRecord(record)) {
      const answer = await serverRequest('/api/branding', { method: 'POST', retries: 1, body: record, timeout: 18_000 })
      assertTenantRequestContext(context)
      if (!saysSomething(answer)) throw new Error('O Cloud não confirmou os dados da empresa.')
      confirmCompanyRecord(answer, record)
      profileSynced = true
    } else invalidProfile = true
    if (waitingText() === waiting) nothingWaits()
  }

  const logo = await flushPendingBrandLogo()
  const logoSynced = 'synced' in logo
  const synced = profileSynced || logoSynced
  return { ok: true, synced, profileSynced, logoSynced, invalidProfile, skipped: !synced }
}

/** Sends after the answer to whoever made the change, and tells the page how that ended. */
export function shareCompanyRecordSoon(upload: () => Promise<object> = flushPendingBranding): void {
  if (!getSetting('auth_token')) return
  const company = tenantRequestContext()
  const elsewhere = () => !state.databaseOpen || tenantContextChanged(company)
  setImmediate(async () => {
    if (elsewhere()) return
    try {
      const outcome = await upload()
      if (!elsewhere()) push('branding:sync-status', { ok: true, ...outcome, at: now() })
    } catch (error) {
      if (elsewhere()) return
      appendRuntimeLog(`Sincronização da empresa pendente: ${messageOf(error)}`)
      push('branding:sync-status', { ok: false, queued: true, error: messageOf(error), at: now() })
    }
  })
}

/** What a failing cloud left waiting. The person was told that it goes there by itself. */
export function shareWaitingCompanyRecord(): void {
  if (waitingText() || getSetting('tenant_logo_sync_pending') === '1') shareCompanyRecordSoon()
}
