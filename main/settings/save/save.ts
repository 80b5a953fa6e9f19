/*
 * Stores a settings save and sets off what depends on it. The request is turned into strings, its
 * price schedule is renewed, and it is then cut down to local equipment on a terminal or completed
 * with usable values on the Host. Checks come before one transaction that holds the writes. After
 * the commit come the notices, the refresh of stock alerts and branding, and work put off until
 * the answer is out. An error up to the commit rejects the save, while one in a wrapped follow-up
 * is only logged.
 */
import { documentOf, isValidCpfCnpj } from '../../../common/documents'
import { isChosenSetting, isHostMasterSettingKey } from '../../../common/settings/table'
import { byOperator, byOwner } from '../../access/guards'
import { exchangeMasterData, scheduleOperationalSync } from '../../changes/schedule'
import { emitBrandingChanged } from '../../company/branding'
import { companyIdentityStatus } from '../../company/profile'
import { changeCompanyRecord } from '../../company/record/change'
import { isCompanyField } from '../../company/record/fields'
import { deviceRoleState } from '../../computer/role'
import { saveCreditLateInterestSettings } from '../../credit/late-interest/settings'
import { rebuildBusinessTimestamps } from '../../database/repairs/business-times'
import { businessTimezone } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import {
  getSetting,
  type SettingKey,
  type SettingsMap,
  setSetting,
  setSettings,
  settingsMap,
} from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { hostManagedPosDisplayPreferences } from '../../sale/pos-display-choices'
import { nextPriceSchedule, priceScheduleKey } from '../../sale/pricing/price-schedule'
import { scaleStatusPayload, startScaleSerial } from '../../scales/serial'
import { refreshLowStockAlerts } from '../../stock/alerts/refresh'
import { emitHostManagedSettingsChanged } from '../host-settings'
import { prepareSettingsWrite, publicSettings, type SettingsWrite } from '../page-access'
import { readStockPolicy } from '../stock-policy'
import { withHostValues } from './host-values'

/** Stores what a settings screen changed and makes everything that depends on it follow. */
function saveSettings(request: SettingsWrite) {
  // Taken before any write, because the stale check, the company fields and the list of changed
  // keys are all compared with it.
  const before = settingsMap()
  const wanted = withPriceSchedule(prepareSettingsWrite(request, before))
  const onTerminal = deviceRoleState().role === 'terminal'
  const values = onTerminal ? ownValues(wanted) : withHostValues(wanted)
  // Looks at wanted and not at values, since withHostValues adds keys that the screen did not send
  // and that could pass for a change.
  refuseOthersAlone(wanted, before)
  // When the request brings no document or e-mail, the stored one is checked, so either check can
  // stop a save of something else.
  const document = documentOf(values.company_document ?? getSetting('company_document'))
  if (document && !isValidCpfCnpj(document)) throw new Error('CPF/CNPJ inválido. Confira os números antes de salvar.')
  const email = (values.company_email ?? getSetting('company_email')).trim()
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Error('E-mail da empresa inválido.')

  // A screen may send back all that it was shown: what an operation of its own writes must not become old again.
  const chosen = Object.entries(values).filter(([key]) => isChosenSetting(key))
  // Only company fields that differ go to changeCompanyRecord, so values merely sent back do not
  // enter the record for the cloud.
  const ofCompany = ([key, value]: [string, unknown]) => isCompanyField(key) && value !== (before[key] ?? '')
  state.db
    .transaction(() => {
      // Read before setSettings, which may replace the zone that the stored business times were
      // built for.
      const zoneBefore = businessTimezone()
      setSettings(Object.fromEntries(chosen.filter(([key]) => !isCompanyField(key))))
      // Ends the callback only: the transaction still commits the terminal's own settings.
      if (onTerminal) return
      changeCompanyRecord(Object.fromEntries(chosen.filter(ofCompany)))
      // Gets all values and not chosen, because the interest keys are written by their own
      // operation.
      saveLateInterest(values)
      if (businessTimezone() !== zoneBefore) {
        // Runs in the same transaction, so a failure here also takes back the new zone and no sale
        // is left with dates of the old one.
        rebuildBusinessTimestamps(businessTimezone(), true)
        setSetting('business_timezone_repair_version', '2')
      }
      // A CPF has 11 digits and a CNPJ 14, so both reach this bound. If the save brings neither
      // name nor document, the identity on record can still complete the onboarding.
      const named = values.company_name?.trim() || documentOf(values.company_document).length >= 11
      if (named || companyIdentityStatus().identified) setSetting('onboarding_completed', '1')
    })
    .immediate()

  const uploads = !onTerminal && getSetting('auth_token') !== ''
  const after = settingsMap()
  // Compares what is stored now and not what was asked for, so a key that the transaction passed
  // over does not count as changed.
  const changed = (Object.keys(values) as SettingKey[]).filter(key => (after[key] ?? '') !== (before[key] ?? ''))
  if (!onTerminal) attempt(() => tellRegisters(values, changed.filter(isHostMasterSettingKey), uploads))
  attempt(refreshLowStockAlerts)
  const branding = attempt(emitBrandingChanged)
  // The scale status in the answer is thus the one before the restart, and a failed restart is
  // pushed later.
  afterAnswer(restartScale)
  return {
    ok: true as const,
    synced: false as const,
    syncing: uploads,
    queued: uploads,
    warning: '' as const,
    settings: publicSettings(settingsMap()),
    scale: scaleStatusPayload(),
    branding,
  }
}

/** What is stored stands. Whoever cannot be told of it now must not make the save look failed. */
function attempt<Result>(follow: () => Result): Result | undefined {
  try {
    return follow()
  } catch (error) {
    appendRuntimeLog(`Configurações salvas; atualização pendente: ${messageOf(error)}`)
    return undefined
  }
}

function withPriceSchedule(values: SettingsMap): SettingsMap {
  const text = values[priceScheduleKey]
  // A schedule sent back unchanged skips nextPriceSchedule, which refuses one with an outdated
  // revision.
  if (text === undefined || text === getSetting(priceScheduleKey)) return values
  let schedule: unknown
  try {
    // An emptied schedule is read as {}, since JSON.parse throws on an empty string.
    schedule = JSON.parse(text || '{}')
  } catch {
    throw new Error('Configuração de horário inválida.')
  }
  return { ...values, [priceScheduleKey]: nextPriceSchedule(schedule) }
}

/** A register keeps its own equipment. A screen may send the company's settings along, as long as it changes none. */
function ownValues(values: SettingsMap): SettingsMap {
  const stored = settingsMap()
  const own = Object.entries(values).filter(([key]) => !isHostMasterSettingKey(key))
  const company = Object.entries(values).filter(([key]) => isHostMasterSettingKey(key))
  // Company values equal to the stored ones are dropped without a word. A single differing one
  // refuses the whole save, local equipment included.
  if (company.some(([key, value]) => value !== (stored[key as SettingKey] ?? ''))) {
    const { hostName } = deviceRoleState()
    throw new Error(
      `As configurações da empresa são controladas pelo computador Host${hostName && ` (${hostName})`}. Neste caixa você pode ajustar apenas impressora, balança e equipamentos locais.`,
    )
  }
  return Object.fromEntries(own)
}

const lateInterestFields = {
  enabled: 'credit_late_interest_enabled',
  rate: 'credit_late_interest_rate',
  mode: 'credit_late_interest_mode',
  graceDays: 'credit_late_interest_grace_days',
  applyExisting: 'credit_late_interest_apply_existing',
} as const

/** A save of which nothing is stored here, for operations of their own write it, has not worked. */
function refuseOthersAlone(values: SettingsMap, before: SettingsMap): void {
  const changed = Object.entries(values)
    .filter(([key, value]) => value !== (before[key as SettingKey] ?? ''))
    .map(([key]) => key)
  const isStoredHere = (key: string) => isChosenSetting(key) || Object.values<string>(lateInterestFields).includes(key)
  // A save that changes nothing passes. One changed key that is stored here is enough to let the
  // others through, and those are then left out.
  if (changed.length && !changed.some(isStoredHere))
    throw new Error('Nada foi salvo: esta configuração é alterada somente na tela dela.')
}

/** Interest on late payments has rules of its own, and open debts to count anew. */
function saveLateInterest(values: SettingsMap): void {
  const keys = Object.entries(lateInterestFields)
  // A field missing from the save takes its stored value and so counts as unchanged. Saves that
  // leave interest alone therefore skip its rules.
  if (keys.every(([, key]) => (values[key] ?? getSetting(key)) === getSetting(key))) return
  // The fields go together: a new rate alone is sent with the stored mode and grace days.
  saveCreditLateInterestSettings(
    Object.fromEntries(keys.map(([field, key]) => [field, values[key] ?? getSetting(key)])),
  )
}

function tellRegisters(values: SettingsMap, changed: string[], signedIn: boolean): void {
  // Sent even when neither value changed. withHostValues has already settled both, so grid is 2, 3
  // or 4.
  push('pos:display-settings-changed', {
    model: values.pos_front_model,
    grid: Number(values.pos_catalog_grid),
    preferences: hostManagedPosDisplayPreferences(),
    source: 'settings-save',
  })
  emitHostManagedSettingsChanged(changed, 'host-settings-save')
  scheduleOperationalSync('host-settings-changed')
  // The stock rule does not wait for the scheduled sync alone: an exchange of its own starts right
  // after the answer.
  if (signedIn && changed.includes('stock_allow_negative_sale'))
    afterAnswer(() =>
      exchangeMasterData().catch(error =>
        appendRuntimeLog(`Política de estoque aguardando sincronização com os caixas: ${messageOf(error)}`),
      ),
    )
}

/** The person does not wait for it. In another company than the one that was saved it has no business any more. */
function afterAnswer(work: () => Promise<unknown>): void {
  // Remembered now and compared inside the callback, because the company may be switched or the
  // database closed before setImmediate runs.
  const company = tenantRequestContext()
  setImmediate(() => {
    if (state.databaseOpen && !tenantContextChanged(company)) work()
  })
}

async function restartScale(): Promise<void> {
  // Errors must end here: afterAnswer does not await its work, so a rejection would go unhandled.
  try {
    await startScaleSerial()
  } catch (error) {
    const lastError = messageOf(error)
    appendRuntimeLog(`Configurações salvas; balança pendente: ${lastError}`)
    push('scale:status', scaleStatusPayload({ lastError }))
  }
}

export const settingsChannels = {
  'settings:save': byOwner('salvar as configurações', saveSettings),
  'stock-policy:get': byOperator(readStockPolicy),
}
