import { isRecord, storedRecord } from '../../common/json'
import { getSetting } from '../frame/settings'

/** Whether the company's cloud may hold who sold what to whom. Its stock is told either way. */
export function historySyncEnabled(): boolean {
  if (getSetting('operational_sync_enabled') === '0') return false
  const { privacy } = storedRecord(getSetting('subscription_cache'))
  return !(isRecord(privacy) && privacy.operationalSyncEnabled === false)
}
