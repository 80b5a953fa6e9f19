/*
 * Chooses the way by which an HTML document becomes paper and falls back to another where that
 * can't print it twice. Settings fill in what the caller left open, a hidden window is opened,
 * `prepareJob` lays the page out in it, and the job then goes to a direct connection, a file or a
 * system printer. The job object is shared along the way: `capture` corrects its page height, and
 * failures leave their message in `lastFailure`. The window must live until the chosen route has
 * ended.
 */
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { type RasterResult, rasterizeThermalDocument } from '../capture/rasterize'
import { normalizeDocumentForTextOnlyDriver } from '../escpos/page'
import { thermalLayoutConfig } from '../layout/layout'
import { prepareGenericTextPage } from '../page/text-page'
import { classes } from '../receipt/markup'
import { paperSettings } from '../settings'
import type { PrintOptions, PrintResult } from '../types'
import {
  cachedWindowsPrinterInventory,
  isVirtualWindowsPrinter,
  listWindowsPrinters,
  refreshPrinterIdentity526,
} from '../windows/printers'
import { useScopedText } from '../windows/target'
import { neverResent, printThroughDriver } from './driver-route'
import { printToFile } from './file-route'
import type { PrintJob } from './job'
import { printOnWindowsRoll } from './native-route'
import { layOutAgain, prepareJob, printWindow } from './prepare'
import { dotsOf, printAsDots, printAsText } from './raw-routes'

/** Prints on the shop's receipt printer, as its settings have it. */
export function printConfiguredThermalDocument(html: string, options: PrintOptions = {}): Promise<PrintResult> {
  const settings = paperSettings()
  const transport = options.transport ?? settings.printerTransport
  // A width such as "a4" becomes NaN here and so isn't a roll.
  const width = Number(options.paperWidthMm ?? settings.printerWidth)
  const isRoll = width === 58 || width === 80
  // The caller's own `false` survives `??`. Otherwise an 80 mm roll on Windows gives true, and a
  // network printer set to `escpos_text` gives false.
  const rasterize =
    options.rasterize ?? (transport === 'windows' ? isRoll : settings.printerCommandMode === 'escpos_raster')
  return printHtmlDocument(html, {
    ...options,
    printerName: (options.printerName || getSetting('printer_name')).trim(),
    rasterize,
    fastThermal: options.fastThermal ?? (transport === 'windows' && !rasterize),
    silent: options.silent ?? settings.silentPrint,
  })
}

/** Turns a page into paper, by the way that its printer allows. What may already be out is never sent again. */
export async function printHtmlDocument(html: string, options: PrintOptions = {}): Promise<PrintResult> {
  // Only the shop's settings decide the window's size. The layout that counts for the job comes
  // from `prepareJob`, which also weighs the options.
  const window = printWindow(thermalLayoutConfig().isSheet)
  // Each route is awaited inside the `try`. A bare `return` of the promise would let `finally`
  // destroy the window while the page is still being read or printed.
  try {
    const job = await prepareJob(window, html, options)
    if (job.settings.printerTransport !== 'windows') return await printDirectly(job)
    if (!job.chosenPrinter && (await hasNoPrinter())) return await printToFile(job)
    return await printOnSystemPrinter(job, html)
  } finally {
    window.destroy()
  }
}

/** Nothing but programs that call themselves printers, or not even those. A printer that was just plugged in counts next time. */
async function hasNoPrinter(): Promise<boolean> {
  const known = cachedWindowsPrinterInventory()
  if (known.length) {
    // Not awaited: the answer below comes from the list already known.
    refreshPrinterIdentity526()
    return known.every(isVirtualWindowsPrinter)
  }
  // An empty list counts as no printer, since `every` holds for it. A failed listing or a missing
  // main window gives null and then false, so the job still tries the system printer.
  const listed = state.mainWindow ? await listWindowsPrinters(state.mainWindow).catch(() => null) : null
  return listed?.every(isVirtualWindowsPrinter) ?? false
}

/** To a printer in the network or on a cable. A code to scan is a picture, whatever the settings prefer. */
async function printDirectly(job: PrintJob): Promise<PrintResult> {
  const { layout, settings, html } = job
  if (layout.isSheet)
    throw new Error(
      'Não foi possível preparar o cupom ESC/POS para a conexão configurada. Confira IP/porta ou a porta COM e execute o teste novamente.',
    )
  // Looks for the class in the sanitized page. `\b` lets it stand among other classes of the same
  // attribute.
  const hasCode = new RegExp(`class="[^"]*\\b${classes.fiscalQr}\\b`).test(html)
  if (settings.printerCommandMode !== 'escpos_raster' && !hasCode) return await printAsText(job, false)
  // The capture gets the same dot width that `printAsDots` works out again from the job. It ends
  // before the first byte goes out, and its failure rejects the job without another attempt.
  return await printAsDots(job, await capture(job, dotsOf(job)))
}

async function printOnSystemPrinter(job: PrintJob, given: string): Promise<PrintResult> {
  const { layout, target, settings, options, window } = job
  // Stands before the text routes, so this combination is refused even where text was chosen for
  // the destination.
  if (target.engworksPmf && target.genericText)
    throw new Error(
      'A PMF está usando Generic / Text Only. Selecione o driver gráfico Engworks/CIS PMF no Windows para imprimir o cupom completo.',
    )
  // Receives the document as the caller gave it, not the sanitized `job.html`.
  const scoped = useScopedText({
    transport: settings.printerTransport,
    target: settings.printerTextCompatTarget,
    destination: job.destination,
    identity: [target.item?.description, target.kind].filter(Boolean).join(' '),
    profile: layout.profile,
    isSheet: layout.isSheet,
    html: given,
  })
  const name = job.destination || job.lastDefault || 'padrão do Windows'
  appendRuntimeLog(
    `Impressão Windows: impressora=${name}; perfil=${target.kind}; modo=${scoped ? 'texto exclusivo deste destino' : 'driver gráfico do Windows'}.`,
  )
  if (scoped) return await printAsText(job, true)
  // The page is rewritten in the window itself, so what follows prints the text version. A sheet
  // needs no more than that; a roll also gets a prepared text page, whose height replaces the
  // measured one in a copy of the job.
  if (target.genericText) {
    await normalizeDocumentForTextOnlyDriver(window, job.columns)
    if (layout.isSheet) return await printThroughDriver(job, null)
    const page = await prepareGenericTextPage(window, layout, settings, job.feedLines)
    return await printThroughDriver({ ...job, pageHeightMm: page.pageHeightMm }, null, page)
  }
  if (layout.isSheet || options.rasterize === false) return await printThroughDriver(job, null)

  const captured = await captureOrHtml(job)
  if (captured && process.platform === 'win32') {
    try {
      return await printOnWindowsRoll(job, captured)
    } catch (error) {
      // Where paper may already be out, the error ends the job. After other failures the same
      // picture goes to the driver below.
      if (neverResent(error)) throw error
      job.lastFailure = messageOf(error) || 'falha no driver nativo'
      appendRuntimeLog(`GDI nativo recusou o cupom; fallback gráfico do driver ativado: ${job.lastFailure}`)
    }
  }
  // `captured` is null when the capture failed; the window then holds the page that `layOutAgain`
  // prepared.
  return await printThroughDriver(job, captured)
}

async function capture(job: PrintJob, dots?: number): Promise<RasterResult> {
  const captured = await rasterizeThermalDocument(job.window, job.layout, dots)
  // Without an estimate, the height measured by `prepareJob` stays.
  if (captured.estimatedPageHeightMm) job.pageHeightMm = captured.estimatedPageHeightMm
  return captured
}

/** A page that could not be captured goes to the driver as it is, if there is anything on it. */
async function captureOrHtml(job: PrintJob): Promise<RasterResult | null> {
  try {
    return await capture(job)
  } catch (error) {
    job.lastFailure = messageOf(error) || 'falha gráfica'
    appendRuntimeLog(`Rasterização indisponível; impressão HTML ativada: ${job.lastFailure}`)
  }
  // The text of the message decides: after an incomplete capture the page is laid out as plain
  // columns, after other failures in its normal form. A page without ink rejects here, which ends
  // the job. Rewording that message in the capture code would change this choice.
  await layOutAgain(job, job.lastFailure.includes('Captura incompleta do cupom') ? job.columns : null)
  return null
}
