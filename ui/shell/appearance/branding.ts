import { firstTenantColors } from '../../../common/company/tenant-colors'
import { readStored, store } from '../stored'

/** Who the shop is and how it wants to look, as the main process answers "branding:get". */
export type Branding = {
  tradeName: string
  pdvName: string
  tagline: string
  logoUrl: string
  faviconUrl: string
  companyCode: string
  registerCode: string
  primaryColor: string
  secondaryColor: string
  accentColor: string
  surfaceColor: string
  panelColor: string
  menuColor: string
  themeMode: string
  interfaceDensity: string
  cornerStyle: string
  logoScale: string
  watermarkOpacity: number
  showWatermark: boolean
  showSocials: boolean
  [field: string]: unknown
}

const defaultBranding: Branding = {
  tradeName: 'QuorvoOnline',
  pdvName: 'QuorvoOnline',
  tagline: '',
  logoUrl: '',
  faviconUrl: '',
  companyCode: '',
  registerCode: '',
  primaryColor: firstTenantColors.tenant_primary_color,
  secondaryColor: firstTenantColors.tenant_secondary_color,
  accentColor: firstTenantColors.tenant_accent_color,
  surfaceColor: firstTenantColors.tenant_surface_color,
  panelColor: firstTenantColors.tenant_panel_color,
  menuColor: firstTenantColors.tenant_menu_color,
  themeMode: 'soft',
  interfaceDensity: 'comfortable',
  cornerStyle: 'rounded',
  logoScale: 'medium',
  watermarkOpacity: 10,
  showWatermark: true,
  showSocials: true,
}

const cacheKey = 'quorvo:tenant-branding:v1'

/** The look of the last visit, so that a shop never starts in somebody else's colours. */
export const loadBrandingCache = (): Branding => ({
  ...defaultBranding,
  ...(readStored(cacheKey) as Partial<Branding>),
})

export function saveBrandingCache(record: Partial<Branding>): Branding {
  const branding = { ...defaultBranding, ...record } as Branding
  store(cacheKey, branding)
  return branding
}

/** Another company comes next. */
export const clearBrandingCache = (): void => store(cacheKey, null)
