import { isWithin } from '../../../common/dates'
import { now } from '../../frame/clock'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { probeCloudBase } from '../../server/session'
import { backgroundSyncStatus } from './status'

const recentMs = 120_000

/** Whether the cloud can be reached right now, for the badge in the header. It answers, whatever happens. */
export async function cloudHealth() {
  const base = normalizeCloudBaseUrl(getSetting('api_url') || defaultCloudUrl())
  if (!base) return { ok: false, checkedAt: now(), error: 'Cloud não configurado.' }
  const { lastSuccessAt: lastRun, lastSuccessAtIso } = backgroundSyncStatus()
  const lastSuccessAt = lastRun || Date.parse(lastSuccessAtIso) || 0
  try {
    const health = await probeCloudBase(base, 6500)
    return { ok: true, checkedAt: now(), base, health, source: 'live-probe', lastSuccessAt }
  } catch (error) {
    const told = { checkedAt: now(), base, lastSuccessAt }
    // What was exchanged a moment ago says more than one slow question.
    if (isWithin(lastSuccessAt, recentMs)) {
      const warning = messageOf(error) || 'Teste dedicado temporariamente lento'
      return { ok: true, degraded: true, source: 'recent-sync', warning, ...told }
    }
    return { ok: false, source: 'live-probe', error: messageOf(error) || 'Cloud indisponível', ...told }
  }
}
