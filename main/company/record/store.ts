import { isRecord, type JsonRecord, parsed } from '../../../common/json'
import { getSetting, type SettingsMap, setSetting, setSettings } from '../../frame/settings'

/** Stores fields of the company's record. A brand that is called like the company goes on being called like it. */
export function storeCompanyFields(fields: SettingsMap): void {
  const { company_name: name, tenant_trade_name: brand = getSetting('tenant_trade_name') } = fields
  const follows = name !== undefined && brand !== '' && brand === getSetting('company_name')
  setSettings(follows ? { ...fields, tenant_trade_name: name } : fields)
}

/* What was changed here and the cloud does not have yet, by the cloud's names. */

const waitingKey = 'branding_sync_pending_payload'

export const waitingText = (): string => getSetting(waitingKey).trim()

/** Empty when nothing waits, or nothing that could be sent. */
export function waitingRecord(): JsonRecord {
  const record = parsed(waitingText())
  return isRecord(record) ? record : {}
}

export const keepWaiting = (record: JsonRecord): void => setSetting(waitingKey, JSON.stringify(record))

export const nothingWaits = (): void => setSetting(waitingKey, '')
