/*
 * Sorts settings by their key into the company's and the computer's, gathers the former on the
 * Host and takes them over on another register. The same test guards both ends: the snapshot
 * leaves local keys out, and a register that receives one ignores it. Values that differ are
 * written together, and the screens hear of them afterwards. The emitter can also be called by
 * itself, for values that are stored already.
 */
import { textOf } from '../../common/fields'
import { emitBrandingChanged } from '../access/company/branding'
import { now } from '../frame/clock'
import { push } from '../frame/push'
import { getSetting, type SettingsMap, setSetting, settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { emitSyncedDataUpdated } from './data-updated'
import { deviceRoleState } from './device-role'
import { companyDisplayKey, hostManagedPosDisplayPreferences } from './host-display'

/* Which settings are the company's, so that every register has them as the Host does, and which are the computer's. */

const managedKeys = new Set([
  'active_business_model',
  'business_segment',
  'business_timezone',
  'fashion_internal_codes_enabled',
  'fashion_internal_code_digits',
  'work_shifts_json',
  'default_work_shift',
  'pdv_theme_mode',
  'pdv_interface_density',
  'pdv_corner_style',
  'pos_front_model',
  'pos_catalog_grid',
  'pdv_shortcuts_json',
  'pdv_quick_actions_json',
  'print_after_sale',
  'onboarding_completed',
  'catalog_shared_enabled',
  'kitchen_auto_print_local',
  'kitchen_auto_print_online',
  'kitchen_show_prices',
])

/**
 * The underscore after the subject is part of the match: pix_key would fit, pixel_size would not.
 * This is why work_shifts_json needs its place in the list above, for work_shift_ does not reach
 * it.
 */
const managedSubjects =
  /^(company|tenant|restaurant|receipt|fiscal_issue|work_shift|cash|sale|stock|customer|supplier|branding|appearance|theme|logo|pix|payment|mercado_pago|pagbank|efi|checkout|notification|reminder|credit|debt|fiado|quote|order|delivery|storefront|support|interface|pdv|pos|quick|shortcut|social|tef|default|nfce|nfe|nfse|expiry|low_stock|service_charge|waiter|kiosk|label)_/

/**
 * Exceptions by full name: cash_register_code, for one, would otherwise pass as a cash setting.
 */
const localKeys = new Set([
  'cash_register_code',
  'device_register_code',
  'device_name',
  'tenant_logo_path',
  'tenant_logo_sync_pending',
  'tenant_logo_cloud_source_hash',
  'tenant_logo_cloud_hash',
  'tenant_logo_last_sync_at',
  'branding_sync_pending_payload',
])

/** Secrets, addresses, equipment and paths mean something on one computer alone, whatever their subject. */
const localMatters =
  /password|secret|token|certificate|auth_|api_url|printer|scale|serial|device|fingerprint|updat|local_path|bridge_path|_path$/i

/**
 * Exclusion wins: even a key listed in managedKeys stays here if a local word occurs in it. So
 * receipt_footer would travel and receipt_printer_name would not.
 */
export const isHostMasterSettingKey = (key: string): boolean =>
  !localKeys.has(key) &&
  !key.startsWith('local_pos_display_preferences_') &&
  (managedKeys.has(key) || managedSubjects.test(key)) &&
  !localMatters.test(key)

/** What the Host sends of its settings. */
export const hostMasterSettingsSnapshot = (): SettingsMap =>
  Object.fromEntries(Object.entries(settingsMap()).filter(([key]) => isHostMasterSettingKey(key)))

/** Takes over the Host's settings on another register. Only what differs is written and told. */
export function applyHostMasterSettings(
  settings: Readonly<Record<string, unknown>>,
  { source = 'host-master' }: { source?: string } = {},
) {
  const stored = settingsMap()
  const changedKeys: string[] = []
  // All or nothing, with the write lock taken at the start. A failure throws past the emitters
  // below, so no screen hears of values that were rolled back.
  state.db
    .transaction(() => {
      for (const [key, value] of Object.entries(settings)) {
        // Compared as text, so the number 5 equals a stored '5' and is left alone.
        const text = String(value ?? '')
        if (!isHostMasterSettingKey(key) || stored[key] === text) continue
        setSetting(key, text)
        changedKeys.push(key)
      }
    })
    .immediate()
  const told = emitHostManagedSettingsChanged(changedKeys, source)
  if (changedKeys.some(key => key.startsWith('pos_product_surcharge_')))
    emitSyncedDataUpdated({ source: 'product-surcharge-settings', scopes: ['products', 'catalog'] })
  return { applied: changedKeys.length, changedKeys, ...told }
}

const look = new Set(['cloud_brand_name', 'cloud_brand_tagline', 'cloud_site_url', 'company_name', 'company_code'])
/**
 * The $ belongs to the pdv_ names alone: those must match in full, while tenant_ and social_ cover
 * whatever follows.
 */
const lookSubjects =
  /^(tenant_|social_|pdv_(display_name|theme_mode|interface_density|corner_style|logo_scale|watermark_opacity|show_watermark|show_socials)$)/
const displayKeys = new Set([companyDisplayKey, 'pos_front_model', 'pos_catalog_grid'])

/** Tells the open screens which of the company's settings changed, and what they are now. */
export function emitHostManagedSettingsChanged(changed: readonly unknown[], source = 'host-master') {
  const keys = [...new Set(changed.map(textOf).filter(Boolean))]
  if (!keys.length) return { emitted: false as const, keys }
  const brandingChanged = keys.some(key => look.has(key) || lookSubjects.test(key))
  const displayChanged = keys.some(key => displayKeys.has(key))
  // The values are read at this point, not handed in, so a caller has to store them first.
  const event = {
    source,
    at: now(),
    keys,
    settings: Object.fromEntries(keys.map(key => [key, getSetting(key)])),
    preferences: hostManagedPosDisplayPreferences(),
    deviceRole: deviceRoleState(),
  }
  // One change can send several events: pdv_theme_mode the branding and the general one,
  // pos_front_model the general and the display one.
  if (brandingChanged) emitBrandingChanged()
  push('settings:host-managed-changed', event)
  if (displayChanged) push('pos:display-settings-changed', event)
  return { emitted: true as const, keys, brandingChanged, displayChanged }
}
