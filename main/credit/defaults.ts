import { numberOf, textOf } from '../../common/fields'
import { getSetting } from '../frame/settings'
import { cachedManualPixConfig } from '../payments/manual-pix'
import { knownConnections } from '../payments/pix-mode'
import { lateInterestRule } from './late-interest/settings'

const providers = ['auto', 'manual', 'mercadopago', 'pagbank', 'stone'] as const

/** How the shop's booklets are made, and by whom their installments can be charged. */
function creditBookletSettings() {
  const provider = getSetting('credit_booklet_provider')
  const connected = knownConnections()
  const socials = (['social_instagram', 'social_facebook', 'social_website'] as const).map(key =>
    textOf(getSetting(key)),
  )
  return {
    defaultEnabled: getSetting('credit_booklet_default_enabled') !== '0',
    provider: providers.find(known => known === provider) ?? 'auto',
    intervalDays: Math.min(365, Math.max(1, Math.trunc(numberOf(getSetting('credit_booklet_interval_days'))) || 30)),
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

/** The terms that a sale on store credit starts from. */
export const creditDefaults = () => ({
  dueDays: numberOf(getSetting('credit_default_due_days')) || 30,
  interestPercent: Math.max(0, numberOf(getSetting('credit_default_interest_percent'))),
  interestMode: getSetting('credit_interest_mode') === 'total' ? ('total' as const) : ('monthly' as const),
  installments: numberOf(getSetting('credit_default_installments')) || 1,
  reminderDays: numberOf(getSetting('credit_reminder_days')) || 3,
  booklet: creditBookletSettings(),
  lateInterest: lateInterestRule(),
})
