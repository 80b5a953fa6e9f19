import { probeCloudBase } from '../../access/server/session'
import { now } from '../../frame/clock'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'

/** Whether the cloud can be reached right now, for the badge in the header. It answers, whatever happens. */
async function cloudHealth() {
  const base = normalizeCloudBaseUrl(getSetting('api_url') || defaultCloudUrl())
  if (!base) return { ok: false, checkedAt: now(), error: 'Cloud não configurado.' }
  // TODO(sync): a background run that succeeded within the last two minutes counts when this probe is slow.
  try {
    const health = await probeCloudBase(base, 6500)
    return { ok: true, checkedAt: now(), base, health, source: 'live-probe' }
  } catch (error) {
    return { ok: false, checkedAt: now(), base, source: 'live-probe', error: messageOf(error) || 'Cloud indisponível' }
  }
}

export const syncChannels = { 'cloud:health': cloudHealth }
