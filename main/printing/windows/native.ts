import { randomBytes } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isSet, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import type { Picture } from '../../../desktop/types'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { printableImageHasInk } from '../capture/ink'
import { within } from '../layout/layout'
import script from './receipt-print.ps1?raw'
import { createWindowsPrintWorker, type PrintWorker, writeScript } from './worker'

export type CompatibilityMode = 'millimeter-banded' | 'pixel-monochrome' | 'epson-tm-t81'

export type NativeRequest = {
  /** Empty: the system's default printer. */
  printerName?: string
  paperWidthMm?: number
  contentWidthMm?: number
  alignment?: string
  copies?: number
  compatibilityMode?: CompatibilityMode
}

/** What the driver has done with a job. */
export type NativeResult = {
  ok: true
  /** The printer that the driver resolved. */
  printerName: string
  copies: number
  paperWidthMm: number
  contentWidthMm: number
  pageHeightMm: number
  compatibilityMode: CompatibilityMode
  nativeDriver: true
  driverManagedPaper: true
  driverPaper: string
  driverPaperAdjusted: boolean
  driverPaperExact: boolean
  renderBounds: string
  renderMode: string
  /** Most pages of one copy. */
  pagesRendered: number
  bandsRendered: number
}

let worker: PrintWorker | null = null

const printFolder = () => join(state.desktop.folder('temp'), 'QuorvoOnline', 'print-driver')

/** The one helper through which all receipts go, so that none comes between the lines of another. */
function nativePrintWorker(): PrintWorker {
  worker ??= createWindowsPrintWorker(printFolder(), state.machine.start)
  return worker
}

/** Ahead of a receipt. One that cannot start says so when it is needed. */
export function warmNativePrintWorker(): void {
  nativePrintWorker()
    .warm()
    .catch(() => {})
}

export function closeNativePrintWorker(): void {
  worker?.close()
  worker = null
}

/** As long as the picture is at its printed width, with room for the knife. In mm. */
function pageHeight(width: number, height: number, contentWidthMm: number): number {
  if (!(width > 0 && height > 0 && contentWidthMm > 0)) throw new Error('Dimensões do cupom inválidas.')
  return within(Math.ceil((height / width) * contentWidthMm + 6), 20, 3000)
}

function parametersOf(image: Picture, request: NativeRequest) {
  const paperWidth = request.paperWidthMm === 58 ? 58 : 80
  const contentWidth = within(request.contentWidthMm || (paperWidth === 58 ? 44 : 68), 30, paperWidth)
  const alignment = request.alignment?.toLowerCase() ?? ''
  return {
    PrinterName: request.printerName ?? '',
    PaperWidthMm: paperWidth,
    ContentWidthMm: contentWidth,
    PageHeightMm: pageHeight(image.width, image.height, contentWidth),
    Alignment: ['left', 'right'].includes(alignment) ? alignment : 'center',
    CompatibilityMode: request.compatibilityMode ?? 'millimeter-banded',
    Copies: within(Math.trunc(request.copies || 1), 1, 3),
  }
}

/** Prints a receipt's picture at its real size. 'PRINT_DELIVERY_UNCERTAIN': paper may be out, nobody sends it again. */
export async function printRasterWithNativeWindowsDriver(
  image: Picture,
  request: NativeRequest,
): Promise<NativeResult> {
  if (!printableImageHasInk(image))
    throw new Error('A imagem validada do cupom ficou vazia antes do envio ao driver do Windows.')
  const folder = printFolder()
  const file = join(folder, `cupom-${process.pid}-${Date.now()}-${randomBytes(4).toString('hex')}.png`)
  try {
    const parameters = parametersOf(image, request)
    const version = state.desktop.version.replace(/[^A-Za-z0-9._-]+/g, '-') || 'current'
    const program = join(folder, `imprimir-driver-${version}.ps1`)
    await mkdir(folder, { recursive: true })
    await Promise.all([writeFile(file, image.png(), { mode: 0o600 }), writeScript(program, script)])
    return resultOf(await nativePrintWorker().run(program, { ImagePath: file, ...parameters }), parameters)
  } catch (error) {
    if (failureCode(error) === 'PRINT_DELIVERY_UNCERTAIN') throw error
    throw new Error(
      `O driver nativo do Windows não conseguiu imprimir o cupom: ${messageOf(error) || 'falha desconhecida'}`,
    )
  } finally {
    await rm(file, { force: true }).catch(() => {})
  }
}

function resultOf(answer: unknown, sent: ReturnType<typeof parametersOf>): NativeResult {
  const said = recordOf(answer)
  // The helper called it a success: whatever is wrong with its answer, the paper is most likely out.
  if (said.ok !== true)
    throw new Failure('PRINT_DELIVERY_UNCERTAIN', 'O driver nativo não confirmou o trabalho de impressão.')
  return {
    ok: true,
    printerName: textOf(said.printerName),
    copies: numberOf(said.copies) || sent.Copies,
    paperWidthMm: sent.PaperWidthMm,
    contentWidthMm: sent.ContentWidthMm,
    pageHeightMm: sent.PageHeightMm,
    compatibilityMode: sent.CompatibilityMode,
    nativeDriver: true,
    driverManagedPaper: true,
    driverPaper: textOf(said.driverPaper),
    driverPaperAdjusted: isSet(said.driverPaperAdjusted),
    driverPaperExact: isSet(said.driverPaperExact),
    renderBounds: textOf(said.renderBounds),
    renderMode: textOf(said.renderMode),
    pagesRendered: numberOf(said.pagesRendered),
    bandsRendered: numberOf(said.bandsRendered),
  }
}
