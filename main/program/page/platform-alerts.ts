/*
 * Asks the cloud for its notices, remembers the last good list in a setting and falls back to that
 * list on any failure.
 */
import { storedList } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'

type Alerts = { ok: boolean; rows: unknown[]; offline?: true; error?: string }

/** The cloud's notices to all shops. Without the cloud the last ones are shown. */
export async function platformAlerts(): Promise<Alerts> {
  // Taken before the wait and compared after it, ahead of the write, so that one company's answer
  // is not stored under another.
  const company = tenantRequestContext()
  try {
    const answer = await serverRequest('/api/system/alerts', { timeout: 15_000, retries: 1 })
    assertTenantRequestContext(company)
    const { rows } = answer
    // An answer without a list takes the same way as a lost connection: the stored rows stay and
    // are shown.
    if (!Array.isArray(rows)) throw new Error('O Cloud não devolveu os avisos.')
    setSetting('platform_alerts_cache', JSON.stringify(rows))
    return { ok: true, rows }
  } catch (error) {
    return { ok: false, offline: true, rows: storedList(getSetting('platform_alerts_cache')), error: messageOf(error) }
  }
}
