import { printerKey } from '../../../common/printing/printer-names'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { printerDriverInfo } from '../escpos/driver-info'
import { thermalLayoutConfig } from '../layout/layout'
import { paperSettings } from '../settings'
import type { PrintTarget, WindowsPrinterEntry } from '../types'
import { warmNativePrintWorker } from './native'
import {
  cachedWindowsPrinter,
  cachedWindowsPrinterInventory,
  printerNameOf,
  refreshPrinterIdentity526,
  safePhysicalPrinterFallback,
  unnamedDriver,
} from './printers'

export { isPmf, useScopedText } from './scoped-text'

const joined = (...parts: (string | undefined)[]): string => parts.filter(Boolean).join(' | ')

/** Where a job for an installed printer goes. A printer that was used before is known without asking the system. */
export async function configuredWindowsPrinterTarget(
  configuredName: string,
  fallbackName: string,
): Promise<PrintTarget> {
  const name = configuredName.trim()
  const { db } = state
  const remembered =
    name && printerKey(name) === printerKey(getSetting('printer_driver_identity_for'))
      ? getSetting('printer_driver_identity')
      : ''

  let found = cachedWindowsPrinter(name || fallbackName)
  if (!found && remembered) refreshPrinterIdentity526()
  else if (!found && process.platform === 'win32') found = await lookedUp(name, fallbackName)
  const item = found ?? (name ? unlisted(name, remembered) : undefined)

  // What the system says of a driver holds over what was remembered: a better one may have been installed.
  const isTold = !!found?.description && found.description !== unnamedDriver
  const description = isTold || !found ? item?.description : joined(found.description, remembered)
  if (name && item && (isTold || !remembered) && state.databaseOpen && state.db === db)
    setSettings({
      printer_driver_identity_for: name,
      printer_driver_identity: joined(item.displayName, item.description).slice(0, 500),
    })
  return {
    ...printerDriverInfo(item ? { ...item, description } : { name: fallbackName }),
    name: name || (item ? printerNameOf(item) : ''),
    item,
    directConfiguredTarget: true,
  }
}

async function lookedUp(name: string, fallbackName: string): Promise<WindowsPrinterEntry | undefined> {
  await refreshPrinterIdentity526()
  const found = cachedWindowsPrinter(name || fallbackName)
  if (found || name) return found
  // A default printer that only writes files would take the receipt, and nobody would hold it in the hand.
  return cachedWindowsPrinter('') ?? safePhysicalPrinterFallback(cachedWindowsPrinterInventory(), '')
}

const unlisted = (name: string, description: string): WindowsPrinterEntry => ({
  name,
  displayName: name,
  description,
  status: 0,
  isDefault: false,
  enumeratedBy: 'settings',
})

const warmAgainMs = 60_000
let warmedAt = Number.NEGATIVE_INFINITY

/** Makes the printer's helper and its name ready before the first sale of the day needs them. */
export function warmReceiptPipeline541(): void {
  if (process.platform !== 'win32' || performance.now() - warmedAt < warmAgainMs) return
  warmedAt = performance.now()
  setImmediate(() => {
    try {
      const settings = paperSettings()
      if (settings.printerTransport !== 'windows') return
      if (!cachedWindowsPrinterInventory().length) refreshPrinterIdentity526()
      if (!thermalLayoutConfig(settings).isSheet && settings.printerCommandMode === 'graphics') warmNativePrintWorker()
    } catch (error) {
      appendRuntimeLog(`Preparação antecipada da impressora indisponível: ${messageOf(error)}`)
    }
  })
}
