/*
 * Reads and saves the shop's choices for its booklets, which are kept as text settings. Both
 * directions use the same normalizers for provider and interval, so a bad stored value is
 * corrected on reading just as a bad request is on saving. Saving needs an admin PIN and answers
 * with the settings as they read afterwards.
 */
import { numberOf, textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { cachedManualPixConfig } from '../../payments/manual-pix'
import { knownConnections } from '../../payments/pix-mode'
import { type BookletProvider, type BookletSettings, type BookletSettingsRequest, bookletProviders } from './types'

/**
 * Case does not matter, and a name outside the list becomes 'auto' instead of an error.
 */
export const bookletProvider = (value: unknown): BookletProvider =>
  bookletProviders.find(known => known === textOf(value).toLowerCase()) ?? 'auto'

/**
 * Zero and what is no number become 30 before the limits apply: 0.5 gives 30, -5 gives 1 and 400
 * gives 365.
 */
const intervalDays = (value: unknown): number => Math.min(365, Math.max(1, Math.trunc(numberOf(value)) || 30))

/** How the shop's booklets are made, and by whom their installments can be charged. */
export function creditBookletSettingsData(): BookletSettings {
  const connected = knownConnections()
  // These stand in only while the booklet has no text of its own. Empty ones are left out, so no
  // separator dangles.
  const socials = (['social_instagram', 'social_facebook', 'social_website'] as const).map(key =>
    textOf(getSetting(key)),
  )
  return {
    defaultEnabled: getSetting('credit_booklet_default_enabled') !== '0',
    provider: bookletProvider(getSetting('credit_booklet_provider')),
    intervalDays: intervalDays(getSetting('credit_booklet_interval_days')),
    coverEnabled: getSetting('credit_booklet_cover_enabled') !== '0',
    sendWhatsapp: getSetting('credit_booklet_send_whatsapp') !== '0',
    instructions: getSetting('credit_booklet_instructions'),
    supportPhone: getSetting('credit_booklet_support_phone') || getSetting('company_phone'),
    socials: getSetting('credit_booklet_socials') || socials.filter(Boolean).join(' • '),
    manualPixConfigured: cachedManualPixConfig().configured,
    ...connected,
    automaticSettlement: Object.values(connected).some(Boolean),
  }
}

/**
 * Only a literal false switches off: a field missing from the request is stored as on.
 */
const switchOf = (value: unknown) => (value === false ? '0' : '1')
const shortened = (value: unknown, most: number) => textOf(value).slice(0, most)

export function saveCreditBookletSettings(request: BookletSettingsRequest) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  // The PIN stays out of these values, because they go into the audit entry as a whole.
  const values = {
    credit_booklet_default_enabled: switchOf(request.defaultEnabled),
    credit_booklet_provider: bookletProvider(request.provider),
    credit_booklet_interval_days: String(intervalDays(request.intervalDays)),
    credit_booklet_cover_enabled: switchOf(request.coverEnabled),
    credit_booklet_send_whatsapp: switchOf(request.sendWhatsapp),
    credit_booklet_instructions: shortened(request.instructions, 1500),
    credit_booklet_support_phone: shortened(request.supportPhone, 80),
    credit_booklet_socials: shortened(request.socials, 500),
  }
  // Settings and audit entry are stored together or not at all. The sync is scheduled only after
  // that.
  state.db.transaction(() => {
    setSettings(values)
    audit(approver.id, 'credit.booklet_settings_updated', { ...values, operatorId: state.currentOperator?.id ?? null })
  })()
  scheduleOperationalSync('das configurações do carnê')
  return { ok: true as const, settings: creditBookletSettingsData() }
}
