import { printerKey, printers } from '../../../common/printing/printer-names'
import { sharedRun } from '../../../common/shared-run'
import type { Window } from '../../../desktop/types'
import { state } from '../../frame/state'
import type { WindowsPrinterEntry } from '../types'

/** What Windows says of a driver that it doesn't name. */
export const unnamedDriver = 'Driver do Windows'

const slowSystemMs = 7500
const restMs = 30_000

/** The last list that had printers in it: a system that is still starting has none. */
let inventory: WindowsPrinterEntry[] = []
const refresh = sharedRun<WindowsPrinterEntry[]>()
let refreshedAt = Number.NEGATIVE_INFINITY

/** As at a start of the program: tests open one shop after another in the same run. */
export function forgetPrinters(): void {
  inventory = []
  refresh.forget()
  refreshedAt = Number.NEGATIVE_INFINITY
}

export const printerNameOf = ({ name, displayName }: WindowsPrinterEntry): string => (name || displayName).trim()

export const isVirtualWindowsPrinter = ({ name, displayName, description }: WindowsPrinterEntry): boolean =>
  printers.virtual.test([name, displayName, description].join(' '))

function rememberWindowsPrinters(list: WindowsPrinterEntry[]): WindowsPrinterEntry[] {
  if (list.length) inventory = list.map(printer => ({ ...printer }))
  return list
}

export const cachedWindowsPrinterInventory = (): WindowsPrinterEntry[] => inventory.map(printer => ({ ...printer }))

/** Without a name: the system's default printer, if it makes paper. */
export function cachedWindowsPrinter(name: string): WindowsPrinterEntry | undefined {
  const key = printerKey(name)
  const isWanted = name.trim()
    ? (printer: WindowsPrinterEntry) => printerKey(printerNameOf(printer)) === key
    : (printer: WindowsPrinterEntry) => printer.isDefault && !isVirtualWindowsPrinter(printer)
  return cachedWindowsPrinterInventory().find(isWanted)
}

/** Where a refused job may go. Of several printers that nobody has preferred, none: paper must not come out anywhere. */
export function safePhysicalPrinterFallback(
  list: WindowsPrinterEntry[],
  excludedName: string,
): WindowsPrinterEntry | undefined {
  const excluded = printerKey(excludedName)
  const others = list.filter(
    printer =>
      printerNameOf(printer) && printerKey(printerNameOf(printer)) !== excluded && !isVirtualWindowsPrinter(printer),
  )
  return others.find(({ isDefault }) => isDefault) ?? (others.length === 1 ? others[0] : undefined)
}

/** The installed printers. The system gets some seconds more than the caller would like to wait: without it nobody knows them. */
export const listWindowsPrinters = (window: Window | null, limitMs = 4000): Promise<WindowsPrinterEntry[]> =>
  listed(window, Math.max(1500, limitMs) + slowSystemMs)

const listWindowsPrintersFromSystem = (limitMs = slowSystemMs): Promise<WindowsPrinterEntry[]> =>
  listed(state.mainWindow, Math.max(3000, limitMs))

async function listed(window: Window | null, limitMs: number): Promise<WindowsPrinterEntry[]> {
  if (!window || window.destroyed()) throw new Error('A janela do PDV foi fechada antes de consultar as impressoras.')
  // An answer that comes too late for this caller is there for the next.
  const answer = window
    .printers()
    .then(found => rememberWindowsPrinters(found.map(printer => ({ ...printer, enumeratedBy: 'windows' }))))
  let timer: NodeJS.Timeout | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () => reject(new Error('O Windows demorou para responder à lista de impressoras pelo aplicativo.')),
      limitMs,
    )
  })
  answer.catch(() => {})
  try {
    return await Promise.race([answer, late])
  } finally {
    clearTimeout(timer)
  }
}

/** Windows needs seconds for its first list, and the first receipt should not wait for it. */
export const warmPrinterList = (): unknown => process.platform === 'win32' && listWindowsPrintersFromSystem(4500)

/** Asks the system again, at most twice a minute. It never fails: whoever needs a printer's name has other ways to it. */
export async function refreshPrinterIdentity526(): Promise<WindowsPrinterEntry[]> {
  const current = refresh.current()
  if (current) return current
  if (performance.now() - refreshedAt < restMs) return []
  refreshedAt = performance.now()
  return refresh.join(() => listWindowsPrintersFromSystem(4500).catch(() => []))
}
