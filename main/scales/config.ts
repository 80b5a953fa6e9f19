import type { ScaleStatus, SerialParity } from '../../common/selling/scale'
import type { ChoiceKey, SettingKey } from '../../common/settings/table'
import { allowedValue } from '../../common/settings/values'
import { storedValue } from '../frame/settings'

export type ScaleConfig = {
  enabled: boolean
  mode: ScaleStatus['mode']
  path: string
  profile: string
  baudRate: number
  dataBits: 5 | 6 | 7 | 8
  stopBits: 1 | 2
  parity: SerialParity
  readMode: 'continuous' | 'polling'
  /** What the scale is asked with, in pairs of hexadecimal digits. */
  commandHex: string
  pollMs: number
  /** Of a weight that comes without a point. */
  integerDecimals: number
  stableReads: number
  /** In kilograms. */
  tolerance: number
  autoAdd: boolean
  /** By these the scale is found again at another USB port. */
  serialNumber: string
  vendorId: string
  productId: string
}

/** How this computer's scale is connected. Whatever is stored, each field has a value that a port can be opened with. */
export function scaleConfig(): ScaleConfig {
  const text = (key: SettingKey) => allowedValue(key as string, storedValue(key) ?? '')
  const choice = <Key extends ChoiceKey>(key: Key) => allowedValue(key, storedValue(key) ?? '')
  const number = (key: SettingKey) => Number(text(key))
  return {
    enabled: text('scale_enabled') === '1',
    mode: choice('scale_mode'),
    path: text('scale_serial_port').trim(),
    profile: text('scale_serial_profile') || 'generic',
    baudRate: number('scale_serial_baud'),
    dataBits: number('scale_serial_data_bits') as ScaleConfig['dataBits'],
    stopBits: choice('scale_serial_stop_bits') === '2' ? 2 : 1,
    parity: choice('scale_serial_parity'),
    readMode: choice('scale_serial_read_mode'),
    commandHex: text('scale_serial_command_hex').replace(/[^\da-f]/gi, ''),
    pollMs: number('scale_serial_poll_ms'),
    integerDecimals: number('scale_serial_integer_decimals'),
    stableReads: number('scale_stable_reads'),
    tolerance: number('scale_stable_tolerance'),
    autoAdd: text('scale_auto_add') === '1',
    serialNumber: text('scale_serial_number'),
    vendorId: text('scale_serial_vendor_id'),
    productId: text('scale_serial_product_id'),
  }
}
