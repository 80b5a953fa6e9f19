/*
 * Builds one record of the company's name, colours, logo, layout choices and links from the
 * settings, for the pages to draw with. It is put together afresh on each call, so it shows what
 * is stored at that moment. Colours have two layers: those kept under this computer's own key go
 * before the company's. Code that changes one of these settings calls `emitBrandingChanged` after
 * the write, which pushes the new record and then lets the shortcuts follow.
 */
import {
  isHexColor,
  normalizeHexColor,
  type TenantColorKey,
  type TenantColors,
  tenantColorFields,
} from '../../common/company/tenant-colors'
import type { ChoiceKey } from '../../common/settings/table'
import { allowedValue } from '../../common/settings/values'
import { localRegisterCode } from '../computer/register-code'
import { deviceRoleState } from '../computer/role'
import { push } from '../frame/push'
import { deviceFingerprint, getSetting } from '../frame/settings'
import { sha256 } from '../frame/sha256'
import { followBranding } from '../program/shortcut/shortcuts'
import { localBrandImageDataUrl } from './logo-file'

/** Marks what this computer's pages keep for themselves. */
const deviceScope = (): string => sha256(deviceFingerprint()).slice(0, 20)

/** Where this computer keeps the colours that it prefers to the company's. */
export const localColorsKey = () => `local_appearance484_${deviceScope()}` as const

/** One bad colour and the whole set is ignored: half a palette may be unreadable. */
export function localColors(): Partial<TenantColors> {
  // Text that is no JSON, and a stored `null`, both throw in here and count as no colours of its
  // own.
  try {
    const stored = Object.entries(JSON.parse(getSetting(localColorsKey(), '{}')) as Record<string, unknown>)
    const known = (key: string): key is TenantColorKey => tenantColorFields.some(one => one.key === key)
    // An unknown key spoils the set just as a bad colour does. `{"tenant_primary_color":"#ABC"}`
    // passes and gives `#aabbcc`.
    if (!stored.every(([key, color]) => known(key) && isHexColor(color))) return {}
    return Object.fromEntries(stored.map(([key, color]) => [key, normalizeHexColor(color)]))
  } catch {
    return {}
  }
}

const chosen = <Key extends ChoiceKey>(key: Key) => allowedValue(key, getSetting(key))

/** Who the shop is and how it wants to look. */
export function brandingSettings() {
  const tradeName = getSetting('tenant_trade_name') || getSetting('company_name') || 'QuorvoOnline'
  const own = localColors()
  // A computer's own colours first, then the company's.
  const color = (key: TenantColorKey) => own[key] ?? allowedValue(key, getSetting(key))
  // A terminal reads no file of its own. There, and wherever the local file is missing, too large
  // or of an unknown type, `logoUrl` falls back to the address in `tenant_logo_url`.
  const localLogo = deviceRoleState().role === 'terminal' ? '' : localBrandImageDataUrl(getSetting('tenant_logo_path'))
  // "Padaria Sol" becomes "Padaria Sol - Quorvo" on the till, while a name with "quorvo" in it, in
  // capitals or not, stays as it is. Without a `cloud_site_url` the site is `api_url` less a
  // closing `/api` or `/api/`. The two `show` switches are on unless "0" is stored.
  return {
    tradeName,
    pdvName: getSetting('pdv_display_name').trim() || (/quorvo/i.test(tradeName) ? tradeName : `${tradeName} - Quorvo`),
    companyCode: getSetting('company_code'),
    registerCode: localRegisterCode(),
    deviceScope: deviceScope(),
    tagline: getSetting('cloud_brand_tagline') || 'Seu comércio no Windows, com sincronização segura.',
    logoUrl: localLogo || getSetting('tenant_logo_url'),
    faviconUrl: getSetting('tenant_favicon_url'),
    primaryColor: color('tenant_primary_color'),
    secondaryColor: color('tenant_secondary_color'),
    accentColor: color('tenant_accent_color'),
    surfaceColor: color('tenant_surface_color'),
    panelColor: color('tenant_panel_color'),
    menuColor: color('tenant_menu_color'),
    themeMode: chosen('pdv_theme_mode'),
    interfaceDensity: chosen('pdv_interface_density'),
    cornerStyle: chosen('pdv_corner_style'),
    logoScale: chosen('pdv_logo_scale'),
    watermarkOpacity: Number(allowedValue('pdv_watermark_opacity', getSetting('pdv_watermark_opacity'))),
    receiptMessage: getSetting('tenant_receipt_message'),
    whatsapp: getSetting('social_whatsapp') || getSetting('company_phone'),
    instagram: getSetting('social_instagram'),
    facebook: getSetting('social_facebook'),
    tiktok: getSetting('social_tiktok'),
    website: getSetting('social_website'),
    showWatermark: getSetting('pdv_show_watermark') !== '0',
    showSocials: getSetting('pdv_show_socials') !== '0',
    siteUrl: getSetting('cloud_site_url') || getSetting('api_url').replace(/\/api\/?$/, ''),
  }
}

/**
 * Derived from the function, so a field added there reaches whoever uses this type.
 */
export type BrandingRecord = ReturnType<typeof brandingSettings>

/** Every open screen takes over the new look at once. */
export function emitBrandingChanged(): BrandingRecord {
  const branding = brandingSettings()
  push('branding:changed', branding)
  followBranding()
  return branding
}
