/*
 * Sends the local logo to the cloud and stores the address that comes back. A hash of the file's
 * bytes ties the steps together: it tells whether the cloud has this picture already, travels with
 * the upload, and shows afterwards whether the logo is still the same one. The mark
 * `tenant_logo_sync_pending` goes back to "0" only when there is nothing to send or the upload has
 * been stored, so after a failure it still waits.
 */
import { scheduleOperationalSync } from '../changes/schedule'
import { deviceRoleState } from '../computer/role'
import { now } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { answerText, missingRoute } from '../server/answer'
import { type CloudRecord, serverRequest } from '../server/request'
import { emitBrandingChanged } from './branding'
import { localBrandImageDataUrl, localBrandImageSha256 } from './logo-file'
import { confirmCompanyRecord } from './record/receive'

/** The Host's logo goes to the cloud, and from there to every other computer of the company. */
export async function flushPendingBrandLogo() {
  const skipped = (reason: string) => ({ ok: true as const, skipped: true, reason })
  if (!getSetting('auth_token')) return skipped('offline')
  if (deviceRoleState().role === 'terminal') return skipped('host_managed')

  const path = getSetting('tenant_logo_path')
  const contentBase64 = localBrandImageDataUrl(path)
  if (!contentBase64) {
    setSetting('tenant_logo_sync_pending', '0')
    return skipped('no_local_logo')
  }
  // An SVG can be shown here but not sent.
  if (contentBase64.startsWith('data:image/svg'))
    return { ok: false as const, skipped: true, error: 'Use PNG, JPG ou WEBP para sincronizar a logo com o Cloud.' }
  // Empty when the file has fewer than 32 bytes or can no longer be read.
  const sourceHash = localBrandImageSha256(path)
  if (!sourceHash) return { ok: false as const, invalid: true, error: 'Não foi possível validar a logo local.' }
  const known =
    getSetting('tenant_logo_cloud_source_hash').trim().toLowerCase() === sourceHash && getSetting('tenant_logo_url')
  // A mark of "1" sends even bytes that the cloud has. Without it, the same hash and a stored
  // address are both needed to skip.
  if (getSetting('tenant_logo_sync_pending') !== '1' && known) return skipped('up_to_date')

  const context = tenantRequestContext()
  const answer = await sendLogo(contentBase64, sourceHash)
  // Without this, the address would land in the settings of whichever company is open by now.
  assertTenantRequestContext(context)
  const logoUrl = answerText(answer.url).trim()
  if (!logoUrl) throw new Error('O Cloud não confirmou a URL da logo.')
  // Removed or replaced while it was on its way: what the company chose last holds.
  if (localBrandImageSha256(getSetting('tenant_logo_path')) !== sourceHash) return skipped('replaced')

  // Address, hash and mark change together: if one write throws, the logo is still marked as
  // waiting.
  state.db
    .transaction(() => {
      confirmCompanyRecord(answer, { logoUrl })
      setSetting('tenant_logo_url', logoUrl)
      setSetting('tenant_logo_cloud_source_hash', sourceHash)
      setSetting('tenant_logo_cloud_hash', answerText(answer.sha256))
      setSetting('tenant_logo_last_sync_at', answerText(answer.syncedAt) || now())
      setSetting('tenant_logo_sync_pending', '0')
    })
    .immediate()
  emitBrandingChanged()
  scheduleOperationalSync('host-logo-published')
  return { ok: true as const, synced: true, logoUrl, sourceHash, secondaryMirror: answer.secondaryMirror ?? null }
}

const upload = { method: 'POST', retries: 1, timeout: 35_000 } as const

async function sendLogo(contentBase64: string, sourceSha256: string): Promise<CloudRecord> {
  try {
    return await serverRequest('/api/branding/logo', {
      ...upload,
      body: { contentBase64, sourceSha256 },
    })
  } catch (error) {
    if (!missingRoute(error)) throw error
    // The older route is not given the hash; its answer is read for `url` in the same way.
    return serverRequest('/api/storefront/media-upload', {
      ...upload,
      body: { kind: 'logo', fileName: 'tenant-logo', contentBase64 },
    })
  }
}
