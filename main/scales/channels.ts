/*
 * Answers the till's requests about its scale: listing ports, connecting and disconnecting,
 * searching, and reading barcode labels. A test stores the connection settings first and then
 * starts the connection, which is given no settings of its own. A search goes to the scale
 * service, and its answer is sent back together with the settings as they stand afterwards.
 */
import { textOf } from '../../common/fields'
import type { ScaleStatus } from '../../common/selling/scale'
import type { SettingsMap } from '../../common/settings/table'
import { byOperator } from '../access/guards'
import { getSetting, setSettings, settingsMap } from '../frame/settings'
import { state } from '../frame/state'
import { publicSettings } from '../settings/page-access'
import type { Detected, DetectRequest } from './connection/service'
import { parseScaleBarcode } from './label/parse'
import { previewScaleLabel } from './label/preview'
import { taughtContents } from './label/taught'
import { listScalePorts, scaleService, scaleStatusPayload, startScaleSerial, stopScaleSerial } from './serial'

/**
 * What tells one USB device from another. These belong to the device and not to the port, so they
 * are blanked together when the port changes.
 */
const identityKeys = ['scale_serial_number', 'scale_serial_vendor_id', 'scale_serial_product_id'] as const
const connectionKeys = [
  ...identityKeys,
  'scale_enabled',
  'scale_mode',
  'scale_serial_profile',
  'scale_serial_port',
  'scale_serial_baud',
  'scale_serial_data_bits',
  'scale_serial_stop_bits',
  'scale_serial_parity',
  'scale_serial_read_mode',
  'scale_serial_command_hex',
  'scale_serial_poll_ms',
  'scale_serial_integer_decimals',
  'scale_stable_reads',
  'scale_stable_tolerance',
  'scale_auto_add',
] as const

/** "Salvar e testar balança": keeps what concerns the connection, whatever else the screen sends, and tries it. */
function testConfig(request: SettingsMap): Promise<ScaleStatus> {
  // Another port has another device behind it.
  const moved = 'scale_serial_port' in request && textOf(request.scale_serial_port) !== getSetting('scale_serial_port')
  // The blanks are spread last, so they win over an identity sent in the same request. With COM3
  // stored, a request for COM9 clears all three keys; a request for COM3, or one without a port,
  // leaves them as they are.
  const values: Partial<Record<string, unknown>> = {
    ...request,
    ...(moved && Object.fromEntries(identityKeys.map(key => [key, '']))),
  }
  // Only keys that were sent or blanked are written, so a partial request leaves the other
  // connection settings as stored. A key such as company_name is dropped here.
  const given = connectionKeys.filter(key => Object.hasOwn(values, key))
  // The settings are stored together or not at all, and before the connection is tried. A failed
  // test therefore rejects but keeps what was entered.
  state.db.transaction(() => setSettings(Object.fromEntries(given.map(key => [key, values[key]]))))()
  return startScaleSerial({ throwOnError: true })
}

async function detect({
  preferredPath,
  profile,
  autoAdd,
}: DetectRequest): Promise<Detected & { settings: SettingsMap }> {
  const found = await scaleService().detect({
    preferredPath: textOf(preferredPath),
    profile: textOf(profile) || 'auto',
    autoAdd: autoAdd === true,
  })
  // Read after the search has ended, so the screen gets the settings that the search may have
  // changed.
  return { ...found, settings: publicSettings(settingsMap()) }
}

/** Whoever stands at the till may connect its scale: a shop that cannot weigh cannot wait for its owner. */
export const scaleChannels = byOperator({
  'scale:ports': listScalePorts,
  'scale:status': () => scaleStatusPayload(),
  'scale:restart': () => startScaleSerial({ throwOnError: true }),
  'scale:disconnect': () => {
    stopScaleSerial()
    return scaleStatusPayload()
  },
  'scale:test-config': testConfig,
  'scale:detect': detect,
  'scale:detect-prix3-plus': (request: DetectRequest) => detect({ ...request, profile: 'prix_3_plus' }),
  'scale:cancel-detect': () => scaleService().cancelDetection(),
  'scale:request': () => scaleService().request(),
  'scale:parse-barcode': parseScaleBarcode,
  'scale:preview-barcode': previewScaleLabel,
  'scale:label-contents': taughtContents,
})
