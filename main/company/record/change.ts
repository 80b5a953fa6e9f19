import type { JsonRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { type SettingsMap, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { asCloudRecord } from './fields'
import { keepWaiting, storeCompanyFields, waitingRecord } from './store'
import { shareCompanyRecordSoon } from './upload'

/**
 * What a person decided about the company: stored, stamped, added to what waits for the cloud, and sent. Whatever
 * changes the company's record does it here. `also` is for the cloud alone.
 */
export function changeCompanyRecord(changes: SettingsMap, also: JsonRecord = {}): void {
  const forCloud = { ...asCloudRecord(changes), ...also }
  state.db
    .transaction(() => {
      storeCompanyFields(changes)
      if (!Object.keys(forCloud).length) return
      const updatedAt = now()
      setSetting('company_profile_updated_at', updatedAt)
      setSetting('company_profile_source', 'pdv')
      keepWaiting({ ...waitingRecord(), ...forCloud, updatedAt })
    })
    .immediate()
  shareCompanyRecordSoon()
}
