/*
 * Lets an owner choose or remove the company's logo. Both ways check the PIN, change the file,
 * write the settings and the audit entry in one transaction, and only then tell the screens and
 * schedule a sync. A new logo is uploaded by `flushPendingBrandLogo`, whereas a removal travels as
 * part of the company's record. The two must not cross, so each cancels what the other left
 * waiting.
 */
import { authorizeOwnerAdminPin } from '../access/authorize'
import type { SyncReason } from '../changes/reasons'
import { scheduleOperationalSync } from '../changes/schedule'
import { audit } from '../frame/audit'
import { getSetting, setSetting, settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../frame/tenant-context'
import { publicSettings } from '../settings/page-access'
import { emitBrandingChanged } from './branding'
import { keepLogo, removeLogoFile } from './logo-file'
import { flushPendingBrandLogo } from './logo-upload'
import { changeCompanyRecord } from './record/change'
import { keepWaiting, waitingRecord } from './record/store'
import { shareCompanyRecordSoon } from './record/upload'

export async function chooseLogo({ pin }: { pin: string }) {
  const approver = authorizeOwnerAdminPin(pin, 'alterar a logo da empresa')
  const context = tenantRequestContext()
  const [chosen] = await state.desktop.chooseFiles({
    title: 'Escolher logo da empresa',
    filters: [{ name: 'Imagens', extensions: ['png', 'jpg', 'jpeg', 'webp'] }],
  })
  // A logo chosen for a company that was left meanwhile is nobody's.
  if (!chosen || tenantContextChanged(context)) return { canceled: true as const }

  // Comes before the transaction: a refused file throws here and leaves the settings as they were.
  const { path, format, bytes } = keepLogo(chosen)
  state.db
    .transaction(() => {
      setSetting('tenant_logo_path', path)
      // With the old hash gone, the upload cannot take the new logo for one already sent.
      forgetUploadedLogo()
      setSetting('tenant_logo_sync_pending', '1')
      forgetWaitingRemoval()
      audit(approver.id, 'branding.logo_changed.authorized', {
        format,
        bytes,
        source: 'settings',
        cloudQueued: signedIn(),
      })
    })
    .immediate()
  const changed = changedLogo('host-logo-selected')
  // Not awaited, so the answer to the page does not depend on the upload.
  shareCompanyRecordSoon(async () => ({ scope: 'logo', ...(await flushPendingBrandLogo()) }))
  return changed
}

export function clearLogo({ pin }: { pin: string }) {
  const approver = authorizeOwnerAdminPin(pin, 'remover a logo da empresa')
  // The path is still needed here; the transaction below empties it.
  removeLogoFile(getSetting('tenant_logo_path'))
  state.db
    .transaction(() => {
      setSetting('tenant_logo_path', '')
      forgetUploadedLogo()
      setSetting('tenant_logo_sync_pending', '0')
      // The empty address is stored here and also goes to the cloud; `removeLogo` goes to the
      // cloud alone.
      changeCompanyRecord({ tenant_logo_url: '' }, { removeLogo: true })
      audit(approver.id, 'branding.logo_removed.authorized', { source: 'settings', cloudQueued: signedIn() })
    })
    .immediate()
  return changedLogo('host-logo-removed')
}

const signedIn = (): boolean => getSetting('auth_token') !== ''

function forgetUploadedLogo(): void {
  for (const key of ['tenant_logo_cloud_source_hash', 'tenant_logo_cloud_hash', 'tenant_logo_last_sync_at'] as const)
    setSetting(key, '')
}

/** It would reach the cloud after the new logo and take that away. */
function forgetWaitingRemoval(): void {
  // A waiting `{ removeLogo: true, logoUrl: '', city: 'Santos' }` is kept as `{ city: 'Santos' }`,
  // so other edits are still sent. Without `removeLogo` the record stays untouched.
  const { removeLogo, logoUrl: _, ...record } = waitingRecord()
  if (removeLogo) keepWaiting(record)
}

function changedLogo(reason: SyncReason) {
  // Reads the settings anew, so it has to run after the transaction.
  const branding = emitBrandingChanged()
  scheduleOperationalSync(reason)
  return { ok: true as const, branding, settings: publicSettings(settingsMap()), cloudSyncQueued: signedIn() }
}
