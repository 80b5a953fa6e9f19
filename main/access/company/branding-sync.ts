/*
 * Keeps the company's look and record in step between the settings here and the cloud. What the
 * cloud answers enters through syncRemoteBranding, which copies the named fields unless a newer
 * local edit waits. The other way, flushPendingBranding sends the waiting record first and the
 * logo second, and hands the cloud's answers back to syncRemoteBranding. Both uploads take the
 * tenant context before they ask and assert it before they store, so that an answer is not written
 * for a company that it doesn't belong to.
 */
import { isRecord, parsed, recordOf } from '../../../common/json'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { now } from '../../frame/clock'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { deviceRoleState } from '../../sync/device-role'
import { scheduleOperationalSync } from '../../sync/schedule'
import { missingRoute } from '../server/answer'
import { type CloudRecord, serverRequest } from '../server/request'
import { emitBrandingChanged } from './branding'
import { localBrandImageDataUrl, localBrandImageSha256 } from './logo-file'
import { companyProfileCompletionStatus, repairLegacyOnboardingState } from './profile'

/**
 * The fields are tried in order; otherwise counts only when both the cloud and the setting here
 * are empty.
 */
type Source = { setting: string; fields: string[]; otherwise?: string }

/**
 * One field may feed several settings: tradeName goes to cloud_brand_name, tenant_trade_name and
 * company_name. An answer with only name reaches the first of these alone.
 */
const brandingSources: Source[] = [
  { setting: 'cloud_brand_name', fields: ['tradeName', 'name'], otherwise: 'QuorvoOnline' },
  {
    setting: 'cloud_brand_tagline',
    fields: ['tagline'],
    otherwise: 'Seu comércio funcionando mesmo quando a internet cai.',
  },
  { setting: 'tenant_trade_name', fields: ['tradeName'] },
  { setting: 'tenant_logo_url', fields: ['logoUrl'] },
  { setting: 'company_code', fields: ['companyCode', 'company_code'] },
  { setting: 'tenant_favicon_url', fields: ['faviconUrl'] },
  { setting: 'tenant_primary_color', fields: ['primaryColor'], otherwise: '#1463ff' },
  { setting: 'tenant_secondary_color', fields: ['secondaryColor'], otherwise: '#0f3f85' },
  { setting: 'tenant_receipt_message', fields: ['receiptMessage'] },
  { setting: 'cloud_site_url', fields: ['siteUrl'] },
  { setting: 'company_name', fields: ['tradeName'] },
  { setting: 'company_legal_name', fields: ['legalName'] },
  { setting: 'company_contact_name', fields: ['contactName'] },
  { setting: 'company_document', fields: ['document'] },
  { setting: 'company_ie', fields: ['stateRegistration'] },
  { setting: 'company_address', fields: ['address'] },
  { setting: 'company_number', fields: ['number'] },
  { setting: 'company_complement', fields: ['complement'] },
  { setting: 'company_neighborhood', fields: ['neighborhood'] },
  { setting: 'company_city', fields: ['city'] },
  { setting: 'company_state', fields: ['state'] },
  { setting: 'company_zip', fields: ['zipCode'] },
  { setting: 'company_latitude', fields: ['latitude'] },
  { setting: 'company_longitude', fields: ['longitude'] },
  { setting: 'company_phone', fields: ['phone', 'whatsapp', 'companyPhone', 'contactPhone'] },
  { setting: 'company_email', fields: ['email'] },
  { setting: 'business_segment', fields: ['businessSegment'], otherwise: 'market' },
]

const supportSources: Source[] = [
  { setting: 'support_whatsapp', fields: ['whatsapp'] },
  { setting: 'support_email', fields: ['email'] },
  { setting: 'support_message', fields: ['message'], otherwise: 'Olá, preciso de suporte sobre o QuorvoOnline.' },
  { setting: 'support_hours', fields: ['hours'] },
]

/**
 * Text in a single one of these is enough to show that the cloud knows the company, and only then
 * is its completeness recorded.
 */
const identityFields = [
  'tenantId',
  'tradeName',
  'legalName',
  'document',
  'phone',
  'email',
  'address',
  'city',
  'state',
  'zipCode',
  'profileUpdatedAt',
]

/**
 * Numbers and booleans become text, so a latitude of 0 is kept as '0'; null, objects and lists
 * count as empty.
 */
const text = (value: unknown): string => (['string', 'number', 'boolean'].includes(typeof value) ? `${value}` : '')
const isEmpty = (value: object): boolean => Object.keys(value).length === 0
/**
 * Blank text is passed over: with phone ' ' and whatsapp '1199' the result is '1199'. The value
 * found is not trimmed.
 */
const firstText = (from: CloudRecord, fields: readonly string[]): string =>
  fields.map(field => text(from[field])).find(value => value.trim()) ?? ''

/** What the cloud names is taken; what it leaves empty stays as it is here. */
function takeOver(sources: Source[], from: CloudRecord): boolean {
  let changed = false
  for (const { setting, fields, otherwise = '' } of sources) {
    const before = getSetting(setting)
    // With city 'Recife' here, an empty answer keeps 'Recife' and 'Olinda' replaces it. A default
    // is written once, since the next run finds it as the value before.
    const value = firstText(from, fields) || before || otherwise
    if (value === before) continue
    setSetting(setting, value)
    changed = true
  }
  return changed
}

/** Takes over the company's look and record as the cloud answered them, unless a newer edit waits here to be sent. */
export function syncRemoteBranding(answer: CloudRecord = {}) {
  const branding = recordOf(answer.branding)
  const support = recordOf(answer.support)
  if (isEmpty(branding) && isEmpty(support)) return { ok: true as const, skipped: true }

  const remoteUpdatedAt =
    firstText(branding, ['profileUpdatedAt', 'updatedAt']) || text(answer.syncedAt).trim() || now()
  const localUpdatedAt = getSetting('company_profile_updated_at')
  const waits = getSetting('branding_sync_pending_payload').trim() !== ''
  // Both are needed: an edit waiting since 10:05 turns away an answer of 10:00, but with nothing
  // waiting the older answer is taken. Equal times, or a date that cannot be read, also let the
  // answer in.
  if (waits && Date.parse(localUpdatedAt) > Date.parse(remoteUpdatedAt))
    return { ok: true as const, ignoredOlderRemote: true, localUpdatedAt, remoteUpdatedAt }

  // The settings, the repair and the remote check are stored together or not at all. The screens
  // are told after this transaction, when the new values can be read.
  const changed = state.db
    .transaction(() => {
      const code = ['companyCode', 'company_code']
      // The code may stand beside branding in the answer instead of inside it, so both places are
      // searched.
      const companyCode = firstText(branding, code) || firstText(answer, code)
      const newLook = takeOver(brandingSources, { ...branding, companyCode })
      setSetting('business_vertical', 'retail')
      if (!isEmpty(branding)) {
        setSetting('company_profile_updated_at', remoteUpdatedAt)
        setSetting('company_profile_source', text(branding.profileSource) || 'cloud')
      }
      // An empty support record is left out, or its defaults would be written. This runs before
      // the || below, which would otherwise skip it whenever the look had changed.
      const newSupport = !isEmpty(support) && takeOver(supportSources, support)
      repairLegacyOnboardingState()
      if (firstText(branding, identityFields)) {
        // Worked out after the fields were taken over, so it judges the record as it now stands
        // here.
        const { profileComplete, missingCompanyFields } = companyProfileCompletionStatus()
        storeRemoteCheck({ complete: profileComplete, missing: missingCompanyFields })
      }
      return newLook || newSupport
    })
    .immediate()
  // The account is asked every minute; the screens hear only of what is new.
  if (changed) emitBrandingChanged()
  return { ok: true as const, applied: true, updatedAt: remoteUpdatedAt, preservedLocalEmptyRemote: true }
}

/** The cloud was reached: what it holds of the company decides whether the owner is asked for more. */
export function storeRemoteCheck({
  complete,
  missing,
  at = now(),
}: {
  complete: boolean
  missing: readonly unknown[]
  at?: string
}): void {
  setSetting('company_profile_remote_check_status', 'online')
  setSetting('company_profile_remote_checked_at', at)
  setSetting('company_profile_remote_complete', complete ? '1' : '0')
  setSetting('company_profile_remote_missing_fields', JSON.stringify(missing))
  setSetting('company_profile_remote_error', '')
  // Only ever switched on here: a later incomplete answer leaves onboarding_completed as it was.
  if (complete) setSetting('onboarding_completed', '1')
}

const upload = { method: 'POST', retries: 1 } as const
/**
 * Runs are told apart by the tenant context as JSON, so one company's upload doesn't stand in for
 * another's.
 */
const oneAtATime = createInFlightGate()

export type BrandingUpload = {
  ok: boolean
  skipped?: boolean
  synced?: boolean
  profileSynced?: boolean
  logoSynced?: boolean
  invalidProfile?: boolean
  error?: string
}

/** Sends the company's record and logo that wait for the cloud. A failure leaves them waiting. */
export const flushPendingBranding = (): Promise<BrandingUpload> =>
  oneAtATime(JSON.stringify(tenantRequestContext()), sendPendingBranding)

async function sendPendingBranding(): Promise<BrandingUpload> {
  // Without a token nothing is sent and the waiting record stays for a later run.
  if (!getSetting('auth_token')) return { ok: true, skipped: true }
  const context = tenantRequestContext()
  const pending = () => getSetting('branding_sync_pending_payload').trim()
  let profileSynced = false
  let invalidProfile = false

  // An edit made while the last one was on its way is sent as well: its screen waits for this very run.
  for (let waiting = pending(); waiting; waiting = pending()) {
    const profile = parsed(waiting)
    if (isRecord(profile)) {
      const answer = await serverRequest('/api/branding', { ...upload, body: profile, timeout: 18_000 })
      assertTenantRequestContext(context)
      // The payload is still marked as waiting at this point, so an edit newer than the answer is
      // not overwritten by it.
      syncRemoteBranding({ branding: answer.branding })
      // Stays true even if a later round of the loop finds a payload that is no record.
      profileSynced = true
    } else invalidProfile = true
    // If A was sent and B was saved meanwhile, B stays and the next round sends it. A payload that
    // is no record is cleared as well, or the loop would never end.
    if (pending() === waiting) setSetting('branding_sync_pending_payload', '')
  }

  const logo = await flushPendingBrandLogo()
  // Only the result of a successful upload has the key synced; the skipped and failed ones lack
  // it.
  const logoSynced = 'synced' in logo
  const synced = profileSynced || logoSynced
  return { ok: true, synced, profileSynced, logoSynced, invalidProfile, skipped: !synced }
}

/** The Host's logo goes to the cloud, and from there to every other computer of the company. */
export async function flushPendingBrandLogo() {
  const skipped = (reason: string) => ({ ok: true as const, skipped: true, reason })
  if (!getSetting('auth_token')) return skipped('offline')
  if (deviceRoleState().role === 'terminal') return skipped('host_managed')

  const path = getSetting('tenant_logo_path')
  const contentBase64 = localBrandImageDataUrl(path)
  if (!contentBase64) {
    // With no image here there is nothing to send, so the mark is taken off.
    setSetting('tenant_logo_sync_pending', '0')
    return skipped('no_local_logo')
  }
  if (contentBase64.startsWith('data:image/svg'))
    return { ok: false as const, skipped: true, error: 'Use PNG, JPG ou WEBP para sincronizar a logo com o Cloud.' }
  const sourceHash = localBrandImageSha256(path)
  if (!sourceHash) return { ok: false as const, invalid: true, error: 'Não foi possível validar a logo local.' }
  // The cloud has this logo only if the hash of the file last sent is the same and an address for
  // it is stored.
  const known =
    getSetting('tenant_logo_cloud_source_hash').trim().toLowerCase() === sourceHash && getSetting('tenant_logo_url')
  // A logo marked as pending is sent even when its hash is known, and an unknown one is sent even
  // without the mark.
  if (getSetting('tenant_logo_sync_pending') !== '1' && known) return skipped('up_to_date')

  const context = tenantRequestContext()
  const answer = await sendLogo(contentBase64, sourceHash)
  assertTenantRequestContext(context)
  const logoUrl = text(answer.url).trim()
  if (!logoUrl) throw new Error('O Cloud não confirmou a URL da logo.')
  // Removed or replaced while it was on its way: what the company chose last holds.
  if (localBrandImageSha256(getSetting('tenant_logo_path')) !== sourceHash) return skipped('replaced')

  // The transaction inside syncRemoteBranding becomes part of this one, so the address, the hashes
  // and the cleared mark are stored together with the look.
  state.db
    .transaction(() => {
      syncRemoteBranding({ branding: answer.branding })
      // Comes after syncRemoteBranding so that the address just confirmed wins over a logoUrl in
      // the same answer. It is also stored when that call skips the branding.
      setSetting('tenant_logo_url', logoUrl)
      // This is the hash of the file here, which the next run compares; tenant_logo_cloud_hash
      // holds the one that the cloud reported.
      setSetting('tenant_logo_cloud_source_hash', sourceHash)
      setSetting('tenant_logo_cloud_hash', text(answer.sha256))
      setSetting('tenant_logo_last_sync_at', text(answer.syncedAt) || now())
      setSetting('tenant_logo_sync_pending', '0')
    })
    .immediate()
  emitBrandingChanged()
  scheduleOperationalSync('host-logo-published')
  return { ok: true as const, synced: true, logoUrl, sourceHash, secondaryMirror: answer.secondaryMirror ?? null }
}

async function sendLogo(contentBase64: string, sourceSha256: string): Promise<CloudRecord> {
  try {
    return await serverRequest('/api/branding/logo', {
      ...upload,
      timeout: 35_000,
      body: { contentBase64, sourceSha256 },
    })
  } catch (error) {
    // Only a missing route leads to the general media upload, which gets no source hash. Other
    // failures go up to the caller, and the pending mark stays as it was.
    if (!missingRoute(error)) throw error
    return serverRequest('/api/storefront/media-upload', {
      ...upload,
      timeout: 35_000,
      body: { kind: 'logo', fileName: 'tenant-logo', contentBase64 },
    })
  }
}
