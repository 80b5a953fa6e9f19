import { setTimeout as pause } from 'node:timers/promises'
import type { Window } from '../../../desktop/types'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { ensurePrintableDocumentHasInk } from '../capture/rasterize'
import { hardenThermalValueRows, normalizeDocumentForTextOnlyDriver } from '../escpos/page'
import { thermalLayoutConfig } from '../layout/layout'
import { loadPrintableHtmlFile, waitForPrintableDocument } from '../page/load'
import { type PaperSettings, paperSettings } from '../settings'
import type { PrintOptions, PrintTarget, ThermalLayout } from '../types'
import { warmNativePrintWorker } from '../windows/native'
import { configuredWindowsPrinterTarget } from '../windows/target'
import { optionalStep, type PrintJob, type PrintPage } from './job'
import { sanitizePrintableHtml } from './sanitize'

const isRollWidth = (width: unknown): width is 58 | 80 => width === 58 || width === 80

/** No system lists a printer in the network or on a cable: it understands its own commands, as far as anybody knows. */
const directTarget = (transport: string): PrintTarget => ({
  name: '',
  directConfiguredTarget: false,
  kind: transport,
  genericText: false,
  escPosThermal: true,
  warning: '',
})

/** From a document to a laid-out page in a window that nobody sees, and everything known about where it goes. */
export async function prepareJob(window: Window, html: string, options: PrintOptions): Promise<PrintJob> {
  const startedAt = Date.now()
  const { db } = state
  // A job that names its way keeps it, whatever the receipt printer hangs on.
  const settings = paperSettings(options.transport ? { printer_transport: options.transport } : {})
  const throughDriver = settings.printerTransport === 'windows'
  const chosenPrinter = (options.printerName || (throughDriver ? getSetting('printer_name') : '')).trim()
  const lastDefault = getSetting('printer_last_default_name')
  const paperWidthMm = isRollWidth(options.paperWidthMm) ? options.paperWidthMm : null
  const layout = thermalLayoutConfig({
    ...settings,
    printerName: chosenPrinter || lastDefault || settings.printerName,
    ...(paperWidthMm && { printerWidth: String(paperWidthMm) as '58' | '80', printerWidthExplicit: true }),
  })
  const asItIs = options.rasterize === false
  const fast = !!options.fastThermal && asItIs && !layout.isSheet && throughDriver

  const looking = throughDriver
    ? configuredWindowsPrinterTarget(chosenPrinter, chosenPrinter || lastDefault)
    : Promise.resolve(directTarget(settings.printerTransport))
  // Its failure counts where the target is needed.
  looking.catch(() => {})
  // Started while the page is laid out, the print helper is ready when its picture is.
  if (process.platform === 'win32' && throughDriver && !layout.isSheet && !asItIs) warmNativePrintWorker()

  const page: PrintPage = { window, html: sanitizePrintableHtml(html), settings, layout, skipped: [] }
  await layOut(page, 'cupom-venda', fast ? 650 : 1800)
  await pause(fast ? 20 : 80)
  if (asItIs) await ensurePrintableDocumentHasInk(window)

  const target = await looking
  return {
    ...page,
    db,
    options,
    fast,
    paperWidthMm,
    copies: Math.min(3, Math.max(1, Math.trunc(Number(options.copies)) || 1)),
    chosenPrinter,
    lastDefault,
    target,
    destination: target.name || target.item?.name || target.item?.displayName || '',
    columns: columnsFor(settings, layout, target),
    feedLines: settings.printerTrimBlank
      ? Math.min(settings.printerFeedLines, settings.printerCutPaper ? 3 : 1)
      : settings.printerFeedLines,
    pageHeightMm: layout.isSheet ? null : await measuredHeight(window, layout),
    startedAt,
    lastFailure: '',
  }
}

/** Loads the page and makes it ready: the paper's width, its pictures and fonts, its columns. */
async function layOut(page: PrintPage, name: string, waitMs: number): Promise<void> {
  await open(page, name)
  await optionalStep(page, 'preparação do documento', () => waitForPrintableDocument(page.window, waitMs))
  if (!page.layout.isSheet)
    await optionalStep(
      page,
      'alinhamento térmico',
      () => hardenThermalValueRows(page.window),
      'Impressão seguiu sem alinhamento térmico avançado',
    )
}

/** The same once more, after its picture failed. `columns`: as text alone, for a page that no picture holds. */
export async function layOutAgain(page: PrintPage, columns: number | null): Promise<void> {
  await open(page, 'cupom-recuperacao')
  await optionalStep(page, 'recuperação do documento', () => waitForPrintableDocument(page.window))
  await optionalStep(
    page,
    'alinhamento térmico de recuperação',
    async () => {
      await hardenThermalValueRows(page.window)
      if (columns) await normalizeDocumentForTextOnlyDriver(page.window, columns)
    },
    'Fallback gráfico seguiu sem alinhamento térmico avançado',
  )
  await pause(60)
  await ensurePrintableDocumentHasInk(page.window)
}

async function open({ window, html, layout, settings }: PrintPage, name: string): Promise<void> {
  await loadPrintableHtmlFile(window, html, name)
  const { isSheet, contentWidth, bodyMargin } = layout
  if (isSheet || settings.printerTransport !== 'windows') return
  await window.style(`
    @page { size: auto !important; margin: 0 !important }
    html { margin: 0 !important; padding: 0 !important }
    body { width: ${contentWidth}mm !important; max-width: ${contentWidth}mm !important; margin: ${bodyMargin} !important }`)
}

/** Text in columns that no printer of the kind breaks. */
function columnsFor(settings: PaperSettings, { paperMode, profile }: ThermalLayout, target: PrintTarget): number {
  const narrow = paperMode === '58'
  const chosen = narrow ? settings.printerColumns58 : settings.printerColumns80
  const careful = profile === 'auto_safe' || profile.startsWith('generic_') || target.genericText
  return careful ? Math.min(chosen, narrow ? 32 : 42) : chosen
}

/** The roll that the page needs, in mm; nothing when it cannot be measured. */
async function measuredHeight(window: Window, { marginMm }: ThermalLayout): Promise<number | null> {
  const height = await window.contentHeight().catch(() => 0)
  if (!(height > 0)) return null
  return Math.min(3000, Math.max(35, Math.ceil((height * 25.4) / 96 + 2 * marginMm + 2)))
}

/** The window in which a document becomes paper. It can do nothing but be looked at. */
export function printWindow(isSheet: boolean): Window {
  const area = isSheet ? { width: 900, height: 900 } : { width: 560, height: 180 }
  return state.desktop.open({ area, show: false, scripts: false })
}
