import { normalizeHexColor } from '../../../common/company/tenant-colors'
import { normalizeBusinessTimezone } from '../../../common/dates'
import { businessTimezone } from '../../frame/clock'
import { getSetting, type SettingsMap } from '../../frame/settings'

type Rule = (value: string) => string

const color =
  (usual: string): Rule =>
  value =>
    normalizeHexColor(value, usual)
const oneOf =
  (usual: string, ...others: string[]): Rule =>
  value =>
    others.includes(value) ? value : usual

/** What every screen of the company reads at once: it is stored with a value that they understand, or not at all. */
const rules: Record<string, Rule> = {
  tenant_primary_color: color('#075bff'),
  tenant_secondary_color: color('#00a979'),
  tenant_accent_color: color('#f59e0b'),
  tenant_surface_color: color('#f3f8fc'),
  tenant_panel_color: color('#ffffff'),
  tenant_menu_color: color('#ffffff'),
  pdv_theme_mode: oneOf('soft', 'clean', 'contrast'),
  pdv_interface_density: oneOf('comfortable', 'compact'),
  pdv_corner_style: oneOf('rounded', 'soft', 'square'),
  pdv_logo_scale: oneOf('medium', 'small', 'large'),
  pdv_watermark_opacity: value => String(Math.min(24, Math.max(5, Number(value) || 10))),
  pos_front_model: oneOf('catalog', 'classic'),
  pos_catalog_grid: oneOf('4', '2', '3'),
}

/** A save on the Host's side, completed by these settings. An emptied one keeps what is stored. */
export function withHostValues(values: SettingsMap): SettingsMap {
  const stored = (key: string) => values[key] || getSetting(key)
  return {
    ...values,
    ...Object.fromEntries(Object.entries(rules).map(([key, rule]) => [key, rule(stored(key))])),
    business_timezone: normalizeBusinessTimezone(values.business_timezone || businessTimezone()),
    stock_allow_negative_sale:
      (values.stock_allow_negative_sale ?? getSetting('stock_allow_negative_sale')) === '0' ? '0' : '1',
  }
}
