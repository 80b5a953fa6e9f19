/*
 * Sends ESC/POS commands to a printer without its driver, as text or as a picture in dots. Both
 * ways build the byte stream once, send that same stream for each copy, log the outcome and
 * describe it in a `PrintResult`. Text is read from the job's window, which must still be open and
 * laid out; dots come from a picture that the caller captured beforehand.
 */
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { RasterResult } from '../capture/rasterize'
import { extractStructuredEscPosRows, visibleText } from '../escpos/page'
import { escPosRasterBuffer, escPosTextBuffer } from '../escpos/stream'
import { sendRawToConfiguredPrinter } from '../transports/configured'
import type { RawSend } from '../transports/send'
import { sendRawToWindowsPrinter } from '../transports/windows-raw'
import type { EscPosRow, PrintResult } from '../types'
import { type PrintJob, paperOf, rasterInfo } from './job'

/* The ways past a driver: the printer's own commands, as text or as dots. */

const sentWarning = 'Comandos ESC/POS enviados. Confira no papel se esta impressora aceita o protocolo.'

/** One copy after the other. What went out before a failure stays printed. */
async function sendCopies(copies: number, send: () => Promise<RawSend>): Promise<RawSend> {
  // The first copy goes out whatever the count, which `prepareJob` keeps between 1 and 3. Each
  // copy waits for the one before, a failure stops the rest, and the answer returned is that of
  // the last copy.
  let sent = await send()
  for (let copy = 1; copy < copies; copy++) sent = await send()
  return sent
}

async function rowsOf(job: PrintJob): Promise<EscPosRow[]> {
  // The rows only add structure. Without them the plain text still prints, and the result reports
  // `structuredText: false`.
  try {
    return await extractStructuredEscPosRows(job.window)
  } catch (error) {
    appendRuntimeLog(
      `Estrutura visual ESC/POS indisponível; hierarquia textual automática ativada: ${messageOf(error)}.`,
    )
    return []
  }
}

/** `scoped`: to a Windows printer that was chosen for text, in place of the connected one. */
export async function printAsText(job: PrintJob, scoped: boolean): Promise<PrintResult> {
  const { settings, layout, columns, feedLines, copies } = job
  const rows = await rowsOf(job)
  // Unlike the rows, the visible text is indispensable: if it can't be read, the job rejects
  // before anything is sent.
  const bytes = escPosTextBuffer(await visibleText(job.window), {
    columns,
    feedLines,
    cutPaper: settings.printerCutPaper,
    structuredRows: rows,
    fontScale: settings.printerFontScale,
  })
  // A scoped job goes to the Windows printer named by its destination, the others to the
  // connection in the settings.
  const sent = await sendCopies(copies, () =>
    scoped ? sendRawToWindowsPrinter(job.destination, bytes) : sendRawToConfiguredPrinter(bytes, settings),
  )
  appendRuntimeLog(
    `Impressão ESC/POS organizada concluída: transporte=${settings.printerTransport}; destino=${sent.printerName}; job=${sent.spoolJobId ?? 'direto'}; largura=${paperOf(job)}mm; colunas=${columns}; blocos=${rows.length}; cópias=${copies}; bytes=${bytes.length}.`,
  )
  // Reached only after all copies were sent, so the requested count is also the sent one.
  return {
    ok: true,
    copies,
    printerName: sent.printerName,
    spoolJobId: sent.spoolJobId,
    acceptedByWindows: true,
    paperMode: layout.paperMode,
    contentWidthMm: layout.contentWidth,
    rawEscPos: true,
    rawText: true,
    structuredText: rows.length > 0,
    columns,
    transport: settings.printerTransport,
    driverKind: job.target.kind,
    warning: sentWarning,
  }
}

/**
 * Any paper other than 58 mm gets the wide head of 576 dots.
 */
const headDotsOf = (job: PrintJob) => (paperOf(job) === 58 ? 384 : 576)

/** How wide the receipt's column is on the printer's head. */
export const dotsOf = (job: PrintJob): number =>
  Math.min(headDotsOf(job), Math.max(256, Math.round(job.layout.contentWidth * 8)))

export async function printAsDots(job: PrintJob, captured: RasterResult): Promise<PrintResult> {
  const { settings, layout, target, copies } = job
  const headDots = headDotsOf(job)
  // At 8 dots per mm, 68 mm give 544. A column of 30 mm would give 240 and is raised to 256; one
  // of 75 mm would give 600 and is held at the 576 of the wide head.
  const dots = dotsOf(job)
  // Either the detected target or the chosen profile is enough to turn on the `bematechMp4200`
  // variant of the stream.
  const bytes = escPosRasterBuffer(captured.image, dots, {
    feedLines: job.feedLines,
    cutPaper: settings.printerCutPaper,
    darkness: settings.printerDarkness,
    bematechMp4200: target.bematechMp4200 || layout.profile === 'bematech_mp4200_80',
  })
  const sent = await sendCopies(copies, () => sendRawToConfiguredPrinter(bytes, settings))
  appendRuntimeLog(
    `Impressão ESC/POS concluída: transporte=${settings.printerTransport}; impressora=${sent.printerName}; job=direto; perfil=${layout.profile}; cópias=${copies}; largura=${dots}/${headDots} pontos; bytes=${bytes.length}.`,
  )
  // `pageHeightMm` is the capture's estimate if there was one, because `capture` wrote it into the
  // job before this call.
  return {
    ok: true,
    copies,
    printerName: sent.printerName,
    spoolJobId: null,
    acceptedByWindows: true,
    paperMode: layout.paperMode,
    pageMode: 'raw-raster',
    contentWidthMm: layout.contentWidth,
    pageHeightMm: job.pageHeightMm,
    rasterized: true,
    blankDocumentChecked: true,
    fullDocumentCaptured: captured.fullDocumentCaptured,
    rawEscPos: true,
    transport: settings.printerTransport,
    rawContentWidthDots: dots,
    printHeadDots: headDots,
    automaticRawRaster: false,
    rasterInfo: rasterInfo(captured),
    driverKind: target.kind,
    warning: sentWarning,
  }
}
