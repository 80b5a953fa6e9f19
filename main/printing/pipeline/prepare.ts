import { setTimeout as pause } from 'node:timers/promises'
import type { Window } from '../../../desktop/types'
import { type FiscalSettings, fiscalSettings } from '../../fiscal/settings'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { ensurePrintableDocumentHasInk } from '../capture/rasterize'
import { hardenThermalValueRows } from '../escpos/page'
import { thermalLayoutConfig } from '../layout/layout'
import { loadPrintableHtmlFile, waitForPrintableDocument } from '../page/load'
import type { PrintOptions, PrintTarget, ThermalLayout } from '../types'
import { warmNativePrintWorker } from '../windows/native'
import { configuredWindowsPrinterTarget } from '../windows/target'
import { optionalStep, type PrintJob } from './job'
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

export type Prepared = { job: PrintJob; fast: boolean }

/** From a document to a laid-out page in a window that nobody sees, and everything known about where it goes. */
export async function prepareJob(
  window: Window,
  html: string,
  options: PrintOptions,
  startedAt: number,
): Promise<Prepared> {
  // A job that names its way keeps it, whatever the receipt printer hangs on.
  const settings = fiscalSettings(options.transport ? { printer_transport: options.transport } : {})
  const throughDriver = settings.printerTransport === 'windows'
  const asked = (options.printerName ?? (throughDriver ? getSetting('printer_name') : '')).trim()
  const lastDefault = getSetting('printer_last_default_name')
  const paperWidthMm = isRollWidth(options.paperWidthMm) ? options.paperWidthMm : null
  const layout = thermalLayoutConfig({
    ...settings,
    printerName: asked || lastDefault || settings.printerName,
    ...(paperWidthMm && { printerWidth: String(paperWidthMm) as '58' | '80', printerWidthExplicit: true }),
  })
  const fast = !!options.fastThermal && options.rasterize === false && !layout.isSheet && throughDriver

  const looking = throughDriver
    ? configuredWindowsPrinterTarget(asked, asked || lastDefault)
    : Promise.resolve(directTarget(settings.printerTransport))
  // Its failure counts where the target is needed.
  looking.catch(() => {})

  // Started while the page is laid out, the print helper is ready when its picture is.
  const usesHelper = process.platform === 'win32' && throughDriver && !layout.isSheet && options.rasterize !== false
  if (usesHelper) warmNativePrintWorker()

  const clean = sanitizePrintableHtml(html)
  const job: PrintJob = {
    window,
    html: clean,
    options,
    settings,
    layout,
    paperWidthMm,
    copies: Math.min(3, Math.max(1, Math.trunc(Number(options.copies)) || 1)),
    target: directTarget(settings.printerTransport),
    destination: '',
    columns: 0,
    feedLines: settings.printerTrimBlank
      ? Math.min(settings.printerFeedLines, settings.printerCutPaper ? 3 : 1)
      : settings.printerFeedLines,
    pageHeightMm: null,
    startedAt,
    skipped: [],
    lastFailure: '',
  }
  await layOut(job, 'cupom-venda', fast ? 650 : 1800)
  await pause(fast ? 20 : 80)
  if (options.rasterize === false || fast) await ensurePrintableDocumentHasInk(window)

  const target = await looking
  const { item } = target
  return {
    fast,
    job: {
      ...job,
      target,
      destination: target.name || item?.name || item?.displayName || '',
      columns: columnsFor(settings, layout, target),
      pageHeightMm: layout.isSheet ? null : await measuredHeight(window, layout),
    },
  }
}

/** Loads the page and makes it ready: the paper's width, its pictures and fonts, its columns. */
export async function layOut(
  job: PrintJob,
  name: string,
  waitMs: number,
  alignment = 'alinhamento térmico',
): Promise<void> {
  const { window, layout, settings, html } = job
  await loadPrintableHtmlFile(window, html, name)
  if (settings.printerTransport === 'windows' && !layout.isSheet)
    await window.style(`
      @page { size: auto !important; margin: 0 !important }
      html { margin: 0 !important; padding: 0 !important }
      body { width: ${layout.contentWidth}mm !important; max-width: ${layout.contentWidth}mm !important; margin: ${layout.bodyMargin} !important }`)
  await optionalStep(job, 'preparação do documento', () => waitForPrintableDocument(window, waitMs))
  if (layout.isSheet) return
  try {
    await hardenThermalValueRows(window)
  } catch (error) {
    job.skipped.push(`${alignment}: ${messageOf(error)}`)
    appendRuntimeLog(`Impressão seguiu sem alinhamento térmico avançado: ${messageOf(error)}`)
  }
}

/** Text in columns that no printer of the kind breaks. */
function columnsFor(settings: FiscalSettings, { paperMode, profile }: ThermalLayout, target: PrintTarget): number {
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
