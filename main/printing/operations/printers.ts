/*
 * Tells which printers and serial ports the computer has and whether the chosen way of printing is
 * set up, and opens the driver's preferences. The list and the preferences wait for Windows to be
 * asked, while the status works from the cached inventory. A default printer found on the way is
 * remembered in printer_last_default_name, so the shop's own choice in printer_name stays
 * untouched.
 */
import { win32 } from 'node:path'
import { textOf } from '../../../common/fields'
import { printerKey } from '../../../common/printing/printer-names'
import { windowsFolder } from '../../../desktop/system/windows-programs'
import type { Child } from '../../../desktop/types'
import { fiscalSettings } from '../../fiscal/settings'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { printerDriverInfo } from '../escpos/driver-info'
import type { DriverInfo, WindowsPrinterEntry } from '../types'
import {
  cachedWindowsPrinterInventory,
  isVirtualWindowsPrinter,
  listWindowsPrinters,
  printerNameOf,
  safePhysicalPrinterFallback,
} from '../windows/printers'

const physicalDefault = (printers: readonly WindowsPrinterEntry[]) =>
  printers.find(printer => printer.isDefault && !isVirtualWindowsPrinter(printer))

/**
 * Both the system name and the display name are compared by their keys, so a setting that holds
 * either one leads to the printer.
 */
const named = (printers: readonly WindowsPrinterEntry[], name: string) =>
  printers.find(({ name: own, displayName }) => [own, displayName].some(one => printerKey(one) === printerKey(name)))

export type ListedPrinter = WindowsPrinterEntry & DriverInfo
type PrinterList = { selected: string; lookupError: string; printers: ListedPrinter[] }

/** The computer's printers for the settings. What went wrong stands beside the list: a printer can be typed as well. */
export async function printerList(): Promise<PrinterList> {
  // Kept from before the wait: if the company changes while Windows answers, the default must not
  // be written into the other one's settings.
  const company = tenantRequestContext()
  try {
    const printers = state.mainWindow ? await listWindowsPrinters(state.mainWindow) : []
    const usual = physicalDefault(printers)
    if (usual && !tenantContextChanged(company)) setSetting('printer_last_default_name', printerNameOf(usual))
    return {
      selected: getSetting('printer_name'),
      lookupError: '',
      printers: printers.map(printer => ({
        ...printerDriverInfo(printer),
        ...printer,
        displayName: printer.displayName || printer.name,
      })),
    }
  } catch (error) {
    return {
      selected: state.databaseOpen ? getSetting('printer_name') : '',
      lookupError: messageOf(error) || 'Não foi possível consultar as impressoras.',
      printers: [],
    }
  }
}

export async function serialPorts() {
  // Without serial support there is nothing to ask, and the result is an empty list, not an error.
  const ports = (await state.machine.serial()?.list()) ?? []
  return ports.map(({ path, manufacturer = '', friendlyName = '', serialNumber = '' }) => ({
    path,
    manufacturer,
    friendlyName,
    serialNumber,
  }))
}

/** Whether the till can print, from what is known already: it asks before every sale and must not wait. */
export function printerStatus() {
  const printers = cachedWindowsPrinterInventory()
  const selected = getSetting('printer_name').trim()
  const usual = physicalDefault(printers)
  // A chosen name that is not in the list stays unfound, and no other printer stands in for it.
  // The default, and after it the fallback, count only when nothing is chosen.
  const found = selected ? named(printers, selected) : (usual ?? safePhysicalPrinterFallback(printers, ''))
  if (!selected && found) setSetting('printer_last_default_name', printerNameOf(found))

  // The token is taken out here because the remaining settings go back to the caller in the
  // answer.
  const { token: _, ...settings } = fiscalSettings()
  const { printerTransport, printerNetworkHost, printerSerialPort } = settings
  // The transport picks its own condition, so a network host does not help a serial printer. For
  // windows a chosen name is enough: POS-80 counts as configured even while the cached list is
  // empty.
  const configured = {
    windows: !!(selected || found),
    network: !!printerNetworkHost,
    serial: !!printerSerialPort,
  }[printerTransport]
  // An empty list does not count as virtualOnly, since nothing is known of the printers then.
  const physical = printers.filter(printer => !isVirtualWindowsPrinter(printer))
  return {
    selected,
    configured,
    available: configured,
    found: configured,
    physicalPrinterCount: physical.length,
    virtualOnly: printers.length > 0 && !physical.length,
    cutManagedByDriver: printerTransport === 'windows',
    printerCount: printers.length,
    defaultPrinter: usual ? printerNameOf(usual) : '',
    lookupError: '',
    silent: getSetting('printer_silent') !== '0',
    copies: Number(getSetting('printer_copies')) || 1,
    driver: printerDriverInfo(found ?? {}),
    settings,
  }
}

/** Opens the driver's own window, in which Windows keeps paper and quality. */
export async function openPrinterPreferences({ printerName }: { printerName?: string } = {}) {
  if (!state.currentOperator?.id) throw new Error('Entre com seu PIN para configurar a impressora.')
  if (process.platform !== 'win32') throw new Error('As preferências do driver estão disponíveis no Windows.')
  const wanted = textOf(printerName) || getSetting('printer_name').trim()
  const printers = await listWindowsPrinters(state.mainWindow!)
  // A wanted name that is missing leads to the error below, for the preferences of another printer
  // would be changed by mistake.
  const found = wanted ? named(printers, wanted) : safePhysicalPrinterFallback(printers, '')
  if (!found) throw new Error('Instale e selecione a impressora térmica no Windows antes de abrir as preferências.')
  const name = printerNameOf(found)
  if (/[\r\n\0]/.test(name)) throw new Error('Nome de impressora inválido.')

  // The full path starts the program from the Windows folder without a search for its name
  // elsewhere.
  const program = win32.join(windowsFolder(), 'System32', 'rundll32.exe')
  const args = ['printui.dll,PrintUIEntry', '/e', '/n', name]
  await started(state.machine.start(program, args, { visible: true, detached: true }))
  return { ok: true as const, printerName: name }
}

/** A program that cannot start says so at once; one that runs says nothing. */
function started(child: Child): Promise<void> {
  return new Promise((resolve, reject) => {
    child.on('failed', () => reject(new Error('Não foi possível abrir as preferências do driver.')))
    // A process id means the program has started. Resolving waits one more turn, so that a failure
    // reported at once can still reject first; without an id the promise stays open until 'failed'
    // arrives.
    if (child.pid) setImmediate(resolve)
  })
}
