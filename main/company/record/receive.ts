import { type JsonRecord, recordOf, storedRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { getSetting, type SettingKey, type SettingsMap, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { answerText } from '../../server/answer'
import type { CloudRecord } from '../../server/request'
import { emitHostManagedSettingsChanged } from '../../settings/host-settings'
import { emitBrandingChanged } from '../branding'
import { companyProfileCompletionStatus, repairLegacyOnboardingState } from '../profile'
import { toldBy } from './fields'
import { storeCompanyFields, waitingRecord, waitingText } from './store'

/** The cloud's last word on each field. Only a new one is news: what it merely repeats never undoes an edit here. */
const lastWordKey = 'cloud_company_record'

/** Another cloud has said nothing yet. */
export const forgetCloudsWord = (): void => setSetting(lastWordKey, '')

const identityFields = [
  'tenantId',
  'tradeName',
  'legalName',
  'document',
  'phone',
  'email',
  'address',
  'city',
  'state',
  'zipCode',
  'profileUpdatedAt',
]

const support = [
  ['support_whatsapp', 'whatsapp'],
  ['support_email', 'email'],
  ['support_message', 'message'],
  ['support_hours', 'hours'],
] as const

let uploads = 0

/**
 * To be called before the cloud is asked; what comes back takes the answer. One that was on its way while this
 * computer's own edit reached the cloud is older than the edit, and the next one tells the same.
 */
export function expectCompanyRecord(): (answer: CloudRecord) => void {
  const before = uploads
  return answer => {
    if (before === uploads) syncRemoteBranding(answer)
  }
}

/** The answer to an upload confirms what was sent, in whatever form the cloud keeps it. */
export function confirmCompanyRecord(answer: CloudRecord, sent: JsonRecord): void {
  uploads++
  syncRemoteBranding(answer, sent)
}

/** Takes over what is new of the company in an answer of the cloud, except for what was changed here and is not there yet. */
export function syncRemoteBranding(answer: CloudRecord, sent: JsonRecord = {}): void {
  const branding = recordOf(answer.branding)
  const told = toldBy({ companyCode: answer.companyCode, company_code: answer.company_code, ...branding })
  const contact = recordOf(answer.support)
  if (answer.ok === false || (!told.length && !Object.keys(contact).length)) return

  const changed = state.db
    .transaction(() => {
      const lastWord = storedRecord<SettingsMap>(getSetting(lastWordKey))
      const waiting = waitingRecord()
      const news: SettingsMap = {}
      for (const { setting, value, isIn, over } of told) {
        if (lastWord[setting] !== value && !isIn(sent) && !isIn(waiting)) news[setting] = over(getSetting(setting))
        lastWord[setting] = value
      }
      for (const [setting, field] of support) {
        const value = answerText(contact[field])
        if (value.trim()) news[setting] = value
      }
      const differing = (Object.keys(news) as SettingKey[]).filter(setting => news[setting] !== getSetting(setting))
      storeCompanyFields(news)
      setSetting(lastWordKey, JSON.stringify(lastWord))
      setSetting('business_vertical', 'retail')
      if (differing.length && !waitingText()) {
        const at = [branding.profileUpdatedAt, branding.updatedAt, answer.syncedAt].map(answerText).find(Boolean)
        setSetting('company_profile_updated_at', at ?? now())
        setSetting('company_profile_source', answerText(branding.profileSource) || 'cloud')
      }
      repairLegacyOnboardingState()
      if (identityFields.some(field => answerText(branding[field]).trim())) {
        const { profileComplete, missingCompanyFields } = companyProfileCompletionStatus()
        storeRemoteCheck({ complete: profileComplete, missing: missingCompanyFields })
      }
      return differing
    })
    .immediate()
  // The account is asked every minute; the screens hear only of what is new.
  if (!changed.length) return
  emitHostManagedSettingsChanged(changed, 'cloud')
  emitBrandingChanged()
}

/** The cloud was reached: what it holds of the company decides whether the owner is asked for more. */
export function storeRemoteCheck({
  complete,
  missing,
  at = now(),
}: {
  complete: boolean
  missing: readonly unknown[]
  at?: string
}): void {
  setSetting('company_profile_remote_check_status', 'online')
  setSetting('company_profile_remote_checked_at', at)
  setSetting('company_profile_remote_complete', complete ? '1' : '0')
  setSetting('company_profile_remote_missing_fields', JSON.stringify(missing))
  setSetting('company_profile_remote_error', '')
  if (complete) setSetting('onboarding_completed', '1')
}
