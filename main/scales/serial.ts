import type { ScalePort, ScaleStatus } from '../../common/selling/scale'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { getSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { scaleConfig } from './config'
import { samePath } from './connection/ports'
import { ScaleService } from './connection/service'

/** Made when it is first needed, for the company that is open then. */
let service: ScaleService | null = null

export function scaleService(): ScaleService {
  service ??= new ScaleService({
    getSerial: () => state.machine.serial(),
    getConfig: scaleConfig,
    saveConfig: values => state.db.transaction(() => setSettings(values))(),
    onStatus: status => push('scale:status', status),
    onWeight: reading => push('scale:weight', reading),
    excludedPorts: () =>
      getSetting('printer_transport') === 'serial' ? [getSetting('printer_serial_port').trim()] : [],
  })
  return service
}

/** What the till knows of its scale. */
export const scaleStatusPayload = (extra: Partial<ScaleStatus> = {}): ScaleStatus => ({
  ...scaleService().status(),
  serialAvailable: state.machine.serial() !== null,
  ...extra,
})

/** Connects the scale that the settings name, in place of the one before. */
export const startScaleSerial = (options?: { throwOnError?: boolean }): Promise<ScaleStatus> =>
  scaleService().start(options)

export function stopScaleSerial(): void {
  clearTimeout(waking?.timer)
  waking = null
  service?.stop()
}

/** The next company has a scale of its own, or the same one with other settings. */
export function forgetScale(): void {
  if (!service) return
  clearTimeout(waking?.timer)
  waking = null
  service.end()
  service = null
  setTimeout(() => state.databaseOpen && startScaleSerial().catch(() => {}), 900).unref()
}

export async function listScalePorts(): Promise<{ ports: ScalePort[]; error?: string }> {
  const serial = state.machine.serial()
  if (!serial) return { ports: [], error: 'Módulo serial indisponível' }
  try {
    const ports = await serial.list()
    return {
      ports: ports.map(port => ({
        path: port.path,
        manufacturer: port.manufacturer ?? '',
        serialNumber: port.serialNumber ?? '',
        vendorId: port.vendorId ?? '',
        productId: port.productId ?? '',
        friendlyName: port.friendlyName || port.pnpId || '',
      })),
    }
  } catch (error) {
    return { ports: [], error: messageOf(error) }
  }
}

/** A scale that gave its port to a printer, until it has it back. */
let waking: { path: string; timer: NodeJS.Timeout } | null = null

/** Printer and scale may share a port: the scale rests while something is printed there. */
export async function whileScaleRests<Result>(path: string, print: () => Promise<Result>): Promise<Result> {
  const still = waking !== null && samePath(waking.path, path)
  if (!still && !service?.holds(path)) return print()
  clearTimeout(waking?.timer)
  if (!still) await service?.release()
  try {
    return await print()
  } finally {
    const timer = setTimeout(() => {
      waking = null
      if (state.databaseOpen) startScaleSerial().catch(() => {})
    }, 700)
    waking = { path, timer }
  }
}
