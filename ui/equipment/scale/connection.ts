import type { SettingKey } from '../../../common/settings/table'
import type { SettingValues } from '../../settings/form/draft'

/** What a search for the scale and a test of its connection store by themselves. */
export const isOfConnection = (key: SettingKey): boolean =>
  /^scale_(serial_|stable_|enabled$|mode$|auto_add$)/.test(key)

/** Behind another port is another device. */
export const withConsequences = (changes: SettingValues): SettingValues =>
  'scale_serial_port' in changes
    ? { ...changes, scale_serial_number: '', scale_serial_vendor_id: '', scale_serial_product_id: '' }
    : changes
