/*
 * Changes or removes the company's logo. Both ways run in one order: permission and approval
 * first, then the file, then one transaction that writes the settings together with the audit
 * entry, and only after that the screens, the sync and the upload. The settings double as the
 * queue, since they hold what is still to be sent when there is no auth token.
 */
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { getSetting, setSetting, settingsMap } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { publicSettings } from '../../settings/page-access'
import { assertHostMasterWrite } from '../../sync/device-role'
import { scheduleOperationalSync } from '../../sync/schedule'
import { authorizeOwnerAdminPin } from '../authorize'
import { emitBrandingChanged } from './branding'
import { flushPendingBranding, flushPendingBrandLogo } from './branding-sync'
import { keepLogo, removeLogoFile } from './logo-file'
import { companyProfileSyncPayload } from './profile'

/** The logo is the Host's, and somebody who answers for the company approves its change. */
function authorize(pin: unknown, action: string) {
  assertHostMasterWrite('Os dados da identidade visual')
  return authorizeOwnerAdminPin(pin, action)
}

export async function chooseLogo({ pin }: { pin: string }) {
  const approver = authorize(pin, 'alterar a logo da empresa')
  // Taken before the dialog opens, because the company may change while it waits for an answer.
  const context = tenantRequestContext()
  const [chosen] = await state.desktop.chooseFiles({
    title: 'Escolher logo da empresa',
    filters: [{ name: 'Imagens', extensions: ['png', 'jpg', 'jpeg', 'webp'] }],
  })
  // A logo chosen for a company that was left meanwhile is nobody's.
  if (!chosen || tenantContextChanged(context)) return { canceled: true as const }

  const { path, format, bytes } = keepLogo(chosen)
  // The path, the cleared upload marks, the pending flag and the audit entry are committed
  // together or not at all.
  state.db
    .transaction(() => {
      setSetting('tenant_logo_path', path)
      forgetUploadedLogo()
      setSetting('tenant_logo_sync_pending', '1')
      audit(approver.id, 'branding.logo_changed.authorized', {
        format,
        bytes,
        source: 'settings',
        cloudQueued: signedIn(),
      })
    })
    .immediate()
  // Runs after the commit, because it rebuilds the branding from the settings just written.
  const changed = changedLogo('host-logo-selected')
  if (signedIn()) shareSoon(flushPendingBrandLogo)
  return changed
}

export function clearLogo({ pin }: { pin: string }) {
  const approver = authorize(pin, 'remover a logo da empresa')
  // The path is read here, before the transaction blanks it.
  removeLogoFile(getSetting('tenant_logo_path'))
  state.db
    .transaction(() => {
      setSetting('tenant_logo_path', '')
      setSetting('tenant_logo_url', '')
      forgetUploadedLogo()
      // Drops the mark of an upload still waiting from an earlier choice; the removal travels in
      // the branding record below instead.
      setSetting('tenant_logo_sync_pending', '0')
      const record = { ...companyProfileSyncPayload(), removeLogo: true, updatedAt: now() }
      setSetting('branding_sync_pending_payload', JSON.stringify(record))
      audit(approver.id, 'branding.logo_removed.authorized', { source: 'settings', cloudQueued: signedIn() })
    })
    .immediate()
  const changed = changedLogo('host-logo-removed')
  if (signedIn()) shareSoon(flushPendingBranding, { removed: true })
  return changed
}

const signedIn = (): boolean => getSetting('auth_token') !== ''

function forgetUploadedLogo(): void {
  for (const key of ['tenant_logo_cloud_source_hash', 'tenant_logo_cloud_hash', 'tenant_logo_last_sync_at'])
    setSetting(key, '')
}

function changedLogo(reason: string) {
  const branding = emitBrandingChanged()
  scheduleOperationalSync(reason)
  return { ok: true as const, branding, settings: publicSettings(settingsMap()), cloudSyncQueued: signedIn() }
}

/** The screen goes on; how the upload ended is told when it has. */
function shareSoon(upload: () => Promise<object>, details: object = {}): void {
  // Starts after the current call has returned. The catch turns a failure into a status message,
  // as no caller is left to await it.
  setImmediate(async () => {
    try {
      // Fields of the upload's result come last and so override ok, scope and the details.
      push('branding:sync-status', { ok: true, scope: 'logo', ...details, ...(await upload()) })
    } catch (error) {
      push('branding:sync-status', { ok: false, scope: 'logo', error: messageOf(error) })
    }
  })
}
