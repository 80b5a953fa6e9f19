/*
 * Gathers the shop's name, logo, colours, layout choices and contacts from the settings into one
 * record, and hands that record to the open screens when something changes. Colours have two
 * sources: a set kept for this computer under a key built from its fingerprint, and the company's
 * own settings, which fill whatever the first leaves out. Nothing is cached here, so a change has
 * to be written to the settings before the screens are told.
 */
import {
  isHexColor,
  normalizeHexColor,
  type TenantColorKey,
  type TenantColors,
  tenantColorFields,
} from '../../../common/company/tenant-colors'
import { localRegisterCode } from '../../cash/register-code'
import { push } from '../../frame/push'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { followBranding } from '../../program/shortcut/shortcuts'
import { deviceRoleState } from '../../sync/device-role'
import { localBrandImageDataUrl } from './logo-file'

/** Marks what this computer's pages keep for themselves. */
const deviceScope = (): string => sha256(deviceFingerprint()).slice(0, 20)

/** Where this computer keeps the colours that it prefers to the company's. */
export const localColorsKey = (): string => `local_appearance484_${deviceScope()}`

/** One bad colour and the whole set is ignored: half a palette may be unreadable. */
export function localColors(): Partial<TenantColors> {
  try {
    // With nothing stored, the default '{}' gives no entries, which passes the check below and
    // ends as an empty set. Text that is not JSON, or a stored null, throws and lands in the
    // catch.
    const stored = Object.entries(JSON.parse(getSetting(localColorsKey(), '{}')) as Record<string, unknown>)
    const known = (key: string): key is TenantColorKey => tenantColorFields.some(one => one.key === key)
    // A key that is not among the known colour fields spoils the set just as a bad value does: one
    // good primary colour beside one malformed menu colour gives {}, and both then come from the
    // company.
    if (!stored.every(([key, color]) => known(key) && isHexColor(color))) return {}
    return Object.fromEntries(stored.map(([key, color]) => [key, normalizeHexColor(color)]))
  } catch {
    return {}
  }
}

/**
 * The match is exact, so an empty or differently cased setting gives the default.
 */
const oneOf = <Choice extends string>(value: string, choices: readonly Choice[], otherwise: Choice): Choice =>
  choices.includes(value as Choice) ? (value as Choice) : otherwise

/** Who the shop is and how it wants to look. */
export function brandingSettings() {
  const tradeName = getSetting('tenant_trade_name') || getSetting('company_name') || 'QuorvoOnline'
  const own = localColors()
  // A computer's own colours first, then the company's.
  const color = (key: TenantColorKey, fallback: string) => own[key] ?? normalizeHexColor(getSetting(key), fallback)
  // A terminal skips the local file and so falls through to tenant_logo_url below.
  const localLogo = deviceRoleState().role === 'terminal' ? '' : localBrandImageDataUrl(getSetting('tenant_logo_path'))
  // The watermark is held between 5 and 24: '3' gives 5, '40' gives 24, and text that is no number
  // gives 10. The two show switches are on for every value but '0'.
  return {
    tradeName,
    pdvName: getSetting('pdv_display_name').trim() || (/quorvo/i.test(tradeName) ? tradeName : `${tradeName} - Quorvo`),
    companyCode: getSetting('company_code'),
    registerCode: localRegisterCode(),
    deviceScope: deviceScope(),
    tagline: getSetting('cloud_brand_tagline') || 'Seu comércio no Windows, com sincronização segura.',
    logoUrl: localLogo || getSetting('tenant_logo_url'),
    faviconUrl: getSetting('tenant_favicon_url'),
    primaryColor: color('tenant_primary_color', '#075bff'),
    secondaryColor: color('tenant_secondary_color', '#00a979'),
    accentColor: color('tenant_accent_color', '#f59e0b'),
    surfaceColor: color('tenant_surface_color', '#f3f8fc'),
    panelColor: color('tenant_panel_color', '#ffffff'),
    menuColor: color('tenant_menu_color', '#ffffff'),
    themeMode: oneOf(getSetting('pdv_theme_mode'), ['soft', 'clean', 'contrast'], 'soft'),
    interfaceDensity: oneOf(getSetting('pdv_interface_density'), ['comfortable', 'compact'], 'comfortable'),
    cornerStyle: oneOf(getSetting('pdv_corner_style'), ['rounded', 'soft', 'square'], 'rounded'),
    logoScale: oneOf(getSetting('pdv_logo_scale'), ['small', 'medium', 'large'], 'medium'),
    watermarkOpacity: Math.min(24, Math.max(5, Number(getSetting('pdv_watermark_opacity', '10')) || 10)),
    receiptMessage: getSetting('tenant_receipt_message'),
    whatsapp: getSetting('social_whatsapp') || getSetting('company_phone'),
    instagram: getSetting('social_instagram'),
    facebook: getSetting('social_facebook'),
    tiktok: getSetting('social_tiktok'),
    website: getSetting('social_website'),
    showWatermark: getSetting('pdv_show_watermark', '1') !== '0',
    showSocials: getSetting('pdv_show_socials', '1') !== '0',
    siteUrl: getSetting('cloud_site_url') || getSetting('api_url').replace(/\/api\/?$/, ''),
  }
}

export type BrandingRecord = ReturnType<typeof brandingSettings>

/** Every open screen takes over the new look at once. */
export function emitBrandingChanged(): BrandingRecord {
  const branding = brandingSettings()
  push('branding:changed', branding)
  followBranding()
  return branding
}
