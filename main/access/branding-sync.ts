import { getSetting, setSetting } from '../frame/settings'
import { type CloudRecord, serverRequest } from './cloud'

/** Takes over the company's look and record as the cloud answered them. */
export function syncRemoteBranding(_answer: CloudRecord = {}): { ok: boolean; skipped?: boolean } {
  // TODO(branding): nothing is taken over yet; what was typed here stays.
  return { ok: false, skipped: true }
}

export type BrandingUpload = { ok: boolean; synced?: boolean; skipped?: boolean; error?: string }

/** Sends the company's record that waits for the cloud. A failure leaves it waiting. */
export async function flushPendingBranding(): Promise<BrandingUpload> {
  // TODO(branding): one upload at a time, and the logo.
  const pending = getSetting('branding_sync_pending_payload')
  if (!getSetting('auth_token') || !pending) return { ok: true, skipped: true }
  const answer = await serverRequest('/api/branding', {
    method: 'POST',
    body: JSON.parse(pending),
    timeout: 18_000,
    retries: 1,
  })
  if (getSetting('branding_sync_pending_payload') === pending) setSetting('branding_sync_pending_payload', '')
  syncRemoteBranding(answer)
  return { ok: true, synced: true }
}
