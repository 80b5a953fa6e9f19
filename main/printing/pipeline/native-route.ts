/*
 * Hands a captured receipt picture to the native Windows printing helper and turns its answer into
 * a `PrintResult`. `printNatively` translates the job into the helper's options, and
 * `printOnWindowsRoll` awaits it, logs the outcome and builds the result. No failure is caught
 * here: a rejection reaches the caller, which decides whether the driver may still be tried.
 */
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { RasterResult } from '../capture/rasterize'
import type { PrintResult } from '../types'
import { type NativeResult, printRasterWithNativeWindowsDriver } from '../windows/native'
import { type PrintJob, paperOf, rasterInfo } from './job'

/** The captured receipt through the drawing library of Windows, which keeps its true size where drivers scale pages. */
export function printNatively(job: PrintJob, { image }: RasterResult): Promise<NativeResult> {
  const { target, layout, settings, copies, destination } = job
  // The Epson flag is asked first below, so a target with both flags runs as `epson-tm-t81`, never
  // in pixel mode. It also caps the content width: 72 mm becomes 64, while 60 stays 60.
  const inPixels = target.pixelRasterCompat || layout.profile === 'leopardo_promax_80'
  return printRasterWithNativeWindowsDriver(image, {
    printerName: destination,
    paperWidthMm: paperOf(job),
    contentWidthMm: target.epsonTmT81 ? Math.min(64, layout.contentWidth) : layout.contentWidth,
    alignment: settings.printerAlignment,
    copies,
    compatibilityMode: target.epsonTmT81 ? 'epson-tm-t81' : inPixels ? 'pixel-monochrome' : 'millimeter-banded',
  })
}

export async function printOnWindowsRoll(job: PrintJob, captured: RasterResult): Promise<PrintResult> {
  const native = await printNatively(job, captured)
  const { layout, target } = job
  // `||` lets an empty name from the helper fall back to the job's destination as well.
  const printerName = native.printerName || job.destination
  const paper = `${native.driverPaper || 'configurado no Windows'}${native.driverPaperAdjusted ? ' (formulário térmico suportado selecionado)' : ''}`
  // Counted from the start of `prepareJob`, so layout and capture are included, not just the
  // native call.
  const durationMs = Date.now() - job.startedAt
  appendRuntimeLog(
    `Impressão nativa concluída: impressora=${printerName || 'padrão do Windows'}; papel do driver=${paper}; área=${native.renderBounds || 'confirmada'}; páginas=${native.pagesRendered}; faixas=${native.bandsRendered}; render=${native.compatibilityMode}; conteúdo=${native.contentWidthMm}mm; cópias=${native.copies}; GDI=true; duração=${durationMs}ms.`,
  )
  // Copies and measures are the helper's own figures, not those the job asked for. Pages and bands
  // are raised to at least 1 here, while the log line above keeps the raw counts.
  return {
    ok: true,
    copies: native.copies,
    printerName,
    spoolJobId: null,
    acceptedByWindows: true,
    paperMode: layout.paperMode,
    pageMode: 'windows-native-driver',
    contentWidthMm: native.contentWidthMm,
    pageHeightMm: native.pageHeightMm,
    rasterized: true,
    blankDocumentChecked: true,
    fullDocumentCaptured: captured.fullDocumentCaptured,
    nativeWindowsDriver: true,
    driverManagedPaper: native.driverManagedPaper,
    driverPaper: native.driverPaper,
    driverPaperAdjusted: native.driverPaperAdjusted,
    driverPaperExact: native.driverPaperExact,
    pagesRendered: Math.max(1, native.pagesRendered),
    bandsRendered: Math.max(1, native.bandsRendered),
    compatibilityMode: native.compatibilityMode,
    rasterInfo: rasterInfo(captured),
    driverKind: target.kind,
    warning: target.epsonTmT81
      ? 'Cupom com tinta enviado pelo driver Epson usando somente o comprimento real do comprovante.'
      : 'Cupom com tinta enviado usando o papel configurado no driver do Windows.',
  }
}
