import { isValidCpfCnpj } from '../../../common/documents'
import { digitsOf } from '../../../common/text'
import { emitBrandingChanged } from '../../access/company/branding'
import { flushPendingBranding } from '../../access/company/branding-sync'
import { companyIdentityStatus } from '../../access/company/profile'
import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { saveCreditLateInterestSettings } from '../../credit/late-interest'
import { rebuildBusinessTimestamps } from '../../database/repairs/business-times'
import { businessTimezone, now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, type SettingsMap, setSetting, settingsMap } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { nextPriceSchedule, priceScheduleKey } from '../../sale/pricing/price-schedule'
import { scaleStatusPayload, startScaleSerial } from '../../scales/serial'
import { refreshLowStockAlerts } from '../../stock/alerts'
import { deviceRoleState } from '../../sync/device-role'
import { hostManagedPosDisplayPreferences } from '../../sync/host-display'
import { syncHostMasterData } from '../../sync/host-master'
import { emitHostManagedSettingsChanged, isHostMasterSettingKey } from '../../sync/host-settings'
import { scheduleOperationalSync } from '../../sync/schedule'
import { prepareSettingsWrite, publicSettings, type SettingsWrite } from '../page-access'
import { withHostValues } from './host-values'

/**
 * Late interest has rules of its own. Which company this is, and which part this computer plays in it, the cloud decides:
 * a screen that sends back all it was shown must not bring an old answer back.
 */
const writtenElsewhere =
  /^(credit_late_interest_.*|tenant_id|device_role|cloud_device_id|host_(device_id|device_name|assigned_at))$/

/** Stores what a settings screen changed and makes everything that depends on it follow. */
function saveSettings(request: SettingsWrite) {
  assertCurrentOperatorOwnerAdmin('salvar as configurações')
  const before = settingsMap()
  const wanted = withPriceSchedule(prepareSettingsWrite(request, before))
  const onTerminal = deviceRoleState().role === 'terminal'
  const values = onTerminal ? ownValues(wanted) : withHostValues(wanted)
  const document = digitsOf(values.company_document ?? getSetting('company_document'))
  if (document && !isValidCpfCnpj(document)) throw new Error('CPF/CNPJ inválido. Confira os números antes de salvar.')
  const email = (values.company_email ?? getSetting('company_email')).trim()
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Error('E-mail da empresa inválido.')

  const keys = Object.keys(values).filter(key => !writtenElsewhere.test(key))
  state.db
    .transaction(() => {
      const zoneBefore = businessTimezone()
      for (const key of keys) setSetting(key, values[key])
      if (onTerminal) return
      saveLateInterest(values)
      if (businessTimezone() !== zoneBefore) {
        rebuildBusinessTimestamps(businessTimezone(), true)
        setSetting('business_timezone_repair_version', '2')
      }
      const named = values.company_name?.trim() || digitsOf(values.company_document).length >= 11
      if (named || companyIdentityStatus().identified) setSetting('onboarding_completed', '1')
      queueCompanyProfile(document, email)
    })
    .immediate()

  const uploads = !onTerminal && getSetting('auth_token') !== ''
  const changed = Object.keys(values).filter(key => getSetting(key) !== (before[key] ?? ''))
  if (!onTerminal) attempt(() => tellRegisters(values, changed.filter(isHostMasterSettingKey), uploads))
  attempt(refreshLowStockAlerts)
  const branding = attempt(emitBrandingChanged)
  if (uploads) afterAnswer(uploadProfile)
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
  if (text === undefined || text === getSetting(priceScheduleKey)) return values
  let schedule: unknown
  try {
    schedule = JSON.parse(text || '{}')
  } catch {
    throw new Error('Configuração de horário inválida.')
  }
  return { ...values, [priceScheduleKey]: nextPriceSchedule(schedule) }
}

/** A register keeps its own equipment. A screen may send the company's settings along, as long as it changes none. */
function ownValues(values: SettingsMap): SettingsMap {
  const own = Object.entries(values).filter(([key]) => !isHostMasterSettingKey(key))
  const company = Object.entries(values).filter(([key]) => isHostMasterSettingKey(key))
  if (company.some(([key, value]) => value !== getSetting(key))) {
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
}

/** Interest on late payments has rules of its own, and open debts to count anew. */
function saveLateInterest(values: SettingsMap): void {
  const keys = Object.entries(lateInterestFields)
  if (keys.every(([, key]) => (values[key] ?? getSetting(key)) === getSetting(key))) return
  saveCreditLateInterestSettings(
    Object.fromEntries(keys.map(([field, key]) => [field, values[key] ?? getSetting(key)])),
  )
}

/** The company's record as the cloud shall have it, whole: it waits here until it has arrived. */
function queueCompanyProfile(document: string, email: string): void {
  const updatedAt = now()
  setSetting('company_profile_updated_at', updatedAt)
  setSetting('company_profile_source', 'pdv')
  setSetting(
    'branding_sync_pending_payload',
    JSON.stringify({
      tradeName: getSetting('company_name', 'Minha Empresa'),
      legalName: getSetting('company_legal_name'),
      contactName: getSetting('company_contact_name'),
      document,
      stateRegistration: getSetting('company_ie'),
      phone: getSetting('company_phone'),
      email,
      address: getSetting('company_address'),
      number: getSetting('company_number'),
      complement: getSetting('company_complement'),
      neighborhood: getSetting('company_neighborhood'),
      city: getSetting('company_city'),
      state: getSetting('company_state'),
      zipCode: getSetting('company_zip'),
      latitude: getSetting('company_latitude') || null,
      longitude: getSetting('company_longitude') || null,
      businessSegment: getSetting('business_segment', 'market'),
      primaryColor: getSetting('tenant_primary_color'),
      secondaryColor: getSetting('tenant_secondary_color'),
      receiptMessage: getSetting('tenant_receipt_message'),
      updatedAt,
    }),
  )
}

function tellRegisters(values: SettingsMap, changed: string[], signedIn: boolean): void {
  push('pos:display-settings-changed', {
    model: values.pos_front_model,
    grid: Number(values.pos_catalog_grid),
    preferences: hostManagedPosDisplayPreferences(),
    source: 'settings-save',
  })
  emitHostManagedSettingsChanged(changed, 'host-settings-save')
  scheduleOperationalSync('host-settings-changed')
  if (signedIn && changed.includes('stock_allow_negative_sale'))
    afterAnswer(() =>
      syncHostMasterData().catch(error =>
        appendRuntimeLog(`Política de estoque aguardando sincronização com os caixas: ${messageOf(error)}`),
      ),
    )
}

/** The person does not wait for it. In another company than the one that was saved it has no business any more. */
function afterAnswer(work: () => Promise<unknown>): void {
  const company = tenantRequestContext()
  setImmediate(() => {
    if (state.databaseOpen && !tenantContextChanged(company)) work()
  })
}

async function uploadProfile(): Promise<void> {
  const company = tenantRequestContext()
  const tell = (status: object) => {
    if (!tenantContextChanged(company)) push('branding:sync-status', { ...status, at: now() })
  }
  try {
    tell({ ...(await flushPendingBranding()), ok: true })
  } catch (error) {
    appendRuntimeLog(`Sincronização da empresa pendente: ${messageOf(error)}`)
    tell({ ok: false, queued: true, error: messageOf(error) })
  }
}

async function restartScale(): Promise<void> {
  try {
    await startScaleSerial()
  } catch (error) {
    const lastError = messageOf(error)
    appendRuntimeLog(`Configurações salvas; balança pendente: ${lastError}`)
    push('scale:status', scaleStatusPayload({ lastError }))
  }
}

export const settingsChannels = { 'settings:save': saveSettings }
