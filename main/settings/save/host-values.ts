import { normalizeBusinessTimezone } from '../../../common/dates'
import { brandSettings } from '../../../common/settings/chosen/look'
import { allowedValue } from '../../../common/settings/values'
import { businessTimezone } from '../../frame/clock'
import { getSetting, type SettingKey, type SettingsMap } from '../../frame/settings'

const look = Object.keys(brandSettings) as (keyof typeof brandSettings)[]

/**
 * A save on the Host's side, completed by what every screen of the company reads at once: that is stored with a value
 * that they understand. An emptied one keeps what is stored.
 */
export function withHostValues(values: SettingsMap): SettingsMap {
  const stored = (key: SettingKey) => values[key] || getSetting(key)
  const shown = look.filter(key => !['text', 'switch'].includes(brandSettings[key].kind))
  return {
    ...values,
    ...Object.fromEntries(shown.map(key => [key, allowedValue(key, stored(key))])),
    pos_front_model: stored('pos_front_model') === 'classic' ? 'classic' : 'catalog',
    pos_catalog_grid: ['2', '3'].includes(stored('pos_catalog_grid')) ? stored('pos_catalog_grid') : '4',
    business_timezone: normalizeBusinessTimezone(values.business_timezone || businessTimezone()),
    stock_allow_negative_sale:
      (values.stock_allow_negative_sale ?? getSetting('stock_allow_negative_sale')) === '0' ? '0' : '1',
  }
}
