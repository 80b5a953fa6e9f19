/*
 * Sends a prepared job to the installed driver copy by copy and turns the outcome into a
 * `PrintResult`. A refused copy tries the native route, if there is a picture and the system is
 * Windows, and then another physical printer; text pages skip both. One `Printed` record goes
 * through all the copies, and the log, the result and the warning are read from it at the end.
 * Errors that `neverResent` recognises leave this chain at once, because another try could put the
 * same paper out twice.
 */
import type { PrintOptions as DriverOptions } from '../../../desktop/types'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { loadRasterPrintDocument, type RasterResult } from '../capture/rasterize'
import type { TextPage } from '../page/text-page'
import type { PrintResult } from '../types'
import type { NativeResult } from '../windows/native'
import { listWindowsPrinters, safePhysicalPrinterFallback } from '../windows/printers'
import { type PrintJob, paperOf, rasterInfo } from './job'
import { printNatively } from './native-route'

/**
 * The timeout message spells out these 25 seconds, so both have to change together.
 */
const confirmedWithinMs = 25_000

/** Paper that may already be out is never asked for again. */
export const neverResent = (error: unknown): boolean =>
  ['PRINT_DRIVER_TIMEOUT', 'PRINT_DELIVERY_UNCERTAIN'].includes(failureCode(error))

async function sendToDriver(job: PrintJob, options: DriverOptions): Promise<void> {
  const printed = job.window.print(options)
  // Somebody is choosing in the system's dialog: that takes as long as it takes.
  if (!options.silent) return await printed
  let timer: NodeJS.Timeout | undefined
  // Losing the race doesn't cancel the print: the driver may still deliver after this rejects.
  // That is why its code is among those that `neverResent` knows.
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () =>
        reject(
          new Failure(
            'PRINT_DRIVER_TIMEOUT',
            'O driver não confirmou a impressão em 25 segundos. O cupom não será reenviado automaticamente para evitar duas vias; confira a fila do Windows e use Reimprimir se necessário.',
          ),
        ),
      confirmedWithinMs,
    )
  })
  // After a timeout nobody waits for `printed` any more, and a late refusal would surface as an
  // unhandled rejection. The race below still sees the original promise, so an early refusal isn't
  // swallowed.
  printed.catch(() => {})
  try {
    await Promise.race([printed, late])
  } finally {
    clearTimeout(timer)
  }
}

const refusal = (error: unknown) => messageOf(error).trim() || 'O driver do Windows recusou a impressão.'

/** What the driver is asked to print on; nothing leaves it to the driver. */
function pageSize(job: PrintJob, captured: RasterResult | null, textPage: TextPage | null): DriverOptions['page'] {
  // A text page brings its own measured size. Otherwise a size is given for a captured Epson roll
  // or for a sheet with a named paper width; any other job returns undefined, and `to` then leaves
  // `page` out.
  if (textPage) return { width: textPage.width, height: textPage.height }
  const exactRoll = job.target.epsonTmT81 && captured
  if (!exactRoll && !(job.layout.isSheet && job.paperWidthMm)) return undefined
  const width = paperOf(job)
  // Without a known height a 58 mm paper gets 105 mm and others start from 125. The page is kept
  // at least 5 mm taller than wide: 60 mm of content on 80 mm paper becomes 85, sent as 80000 ×
  // 85000 micrometres.
  const height = Math.max(job.pageHeightMm ?? (width === 58 ? 105 : 125), width + 5)
  return { width: Math.round(width * 1000), height: Math.round(height * 1000) }
}

type Printed = { destination: string; recovered: NativeResult | null; movedTo: string; selectionMoved: boolean }

/** The way through the installed driver, with its recoveries: each only for paper that surely did not come out. */
export async function printThroughDriver(
  job: PrintJob,
  captured: RasterResult | null,
  textPage: TextPage | null = null,
): Promise<PrintResult> {
  const { layout, target, copies } = job
  if (captured) await loadRasterPrintDocument(job.window, captured.image, layout)

  const printed: Printed = { destination: job.destination, recovered: null, movedTo: '', selectionMoved: false }
  // Copies go out one at a time, each as a job of its own, so a refusal of the second doesn't
  // print the first again. An error ends the loop and the remaining copies aren't tried.
  for (let copy = 0; copy < copies; copy++) await printCopy(job, captured, textPage, printed)

  const exact = target.epsonTmT81 && captured
  // A sheet counts as "exact" only if no copy needed a recovery; one recovered or moved copy turns
  // the label into "driver" for the whole job.
  const label = exact
    ? 'exact-epson-roll'
    : !layout.isSheet || printed.recovered || printed.movedTo
      ? 'driver'
      : 'exact'
  const durationMs = Date.now() - job.startedAt
  const { silent = false, conferencePrint } = job.options
  const kind = conferencePrint ? 'conferência' : job.fast ? 'cupom-rápido' : 'padrão'
  appendRuntimeLog(
    `Impressão concluída: impressora=${printed.destination || 'padrão do Windows'}; modo=${silent ? 'direto' : 'janela do Windows'}; papel=${label}; documento=${kind}; cópias=${copies}; raster=${!!captured}; fallbackHtml=${!captured && !!job.lastFailure}; duração=${durationMs}ms.`,
  )
  // Spread first on purpose of order: the fields named below it override whatever the native route
  // reported, such as its count for a single copy.
  return {
    ...printed.recovered,
    ok: true,
    copies,
    printerName: printed.recovered?.printerName || printed.destination,
    spoolJobId: null,
    acceptedByWindows: true,
    paperMode: layout.paperMode,
    pageMode: textPage ? 'generic-text-exact' : printed.recovered ? 'windows-native-fallback' : label,
    contentWidthMm: layout.contentWidth,
    pageHeightMm: job.pageHeightMm,
    rasterized: !!captured,
    blankDocumentChecked: true,
    fullDocumentCaptured: captured?.fullDocumentCaptured ?? true,
    nativeWindowsDriver: !!printed.recovered,
    compatibilityMode: printed.recovered?.compatibilityMode ?? 'system-driver',
    fastThermal: job.fast,
    durationMs,
    rasterInfo: captured || job.lastFailure ? rasterInfo(captured) : null,
    driverKind: target.kind,
    enhancementFailures: job.skipped,
    warning: warningOf(job, textPage, printed),
  }
}

async function printCopy(
  job: PrintJob,
  captured: RasterResult | null,
  textPage: TextPage | null,
  printed: Printed,
): Promise<void> {
  const options: DriverOptions = { silent: job.options.silent ?? false, margins: 'none', copies: 1 }
  // Empty names and missing sizes are left out altogether instead of being passed on as empty
  // values.
  const to = (name: string, page?: DriverOptions['page']): DriverOptions => ({
    ...options,
    ...(name && { printer: name }),
    ...(page && { page }),
  })
  let reason: string
  try {
    return await sendToDriver(job, to(printed.destination, pageSize(job, captured, textPage)))
  } catch (error) {
    if (neverResent(error)) throw error
    reason = refusal(error)
  }
  // The page was measured for this roll, so a refused text page ends here with the driver's reason
  // and is offered to no other route.
  if (textPage)
    throw new Error(
      `O driver de texto recusou o tamanho do cupom. Confira o driver e a bobina de ${paperOf(job)} mm antes de tentar novamente. Motivo: ${reason}`,
    )

  if (captured && process.platform === 'win32') {
    try {
      // The job is copied with `copies: 1` because the loop outside already counts them; passing
      // the full number would multiply the paper. The printer is the current one, which an earlier
      // copy may have changed.
      printed.recovered = await printNatively({ ...job, copies: 1, destination: printed.destination }, captured)
      appendRuntimeLog(
        `Impressão recuperada pela rota nativa: impressora=${printed.recovered.printerName}; render=${printed.recovered.compatibilityMode}.`,
      )
      return
    } catch (error) {
      if (neverResent(error)) throw error
      appendRuntimeLog(`Recuperação nativa também foi recusada: ${messageOf(error)}`)
    }
  }

  // `onlyThere` rules out a change of printer. The other printer gets no page size, as the one
  // worked out above belonged to the first printer.
  const other = job.options.onlyThere ? '' : await anotherPrinter(printed.destination)
  if (other) {
    appendRuntimeLog(
      `Impressora “${printed.destination || 'padrão'}” recusou o trabalho; tentando a impressora física padrão “${other}”. Motivo: ${reason}`,
    )
    try {
      await sendToDriver(job, to(other))
      // Runs after the other printer has accepted the copy, so a second refusal changes neither
      // the record nor the stored setting.
      moveTo(job, other, printed)
      return
    } catch (error) {
      if (neverResent(error)) throw error
      reason = refusal(error)
    }
  }
  throw new Error(
    `${reason} Confira se “${printed.destination || 'impressora padrão'}” está online e execute o teste em Configurações → Impressão.`,
  )
}

async function anotherPrinter(refused: string): Promise<string> {
  // No main window or a failed listing counts as no printers, which leads to an empty name and so
  // to the final error instead of hiding the first refusal.
  const printers = state.mainWindow ? await listWindowsPrinters(state.mainWindow, 3500).catch(() => []) : []
  return safePhysicalPrinterFallback(printers, refused)?.name ?? ''
}

/** The later copies follow. The till's own printer changes only when it was the till's that refused. */
function moveTo({ db }: PrintJob, other: string, printed: Printed): void {
  const isSameCompany = state.databaseOpen && state.db === db
  // Has to be worked out before `destination` is overwritten below. A job sent to the system's
  // default printer has an empty name and leaves the setting alone, as does a job whose company is
  // no longer the open one.
  printed.selectionMoved =
    isSameCompany && printed.destination !== '' && getSetting('printer_name').trim() === printed.destination
  if (printed.selectionMoved) setSetting('printer_name', other)
  printed.destination = other
  printed.movedTo = other
}

function warningOf(job: PrintJob, textPage: TextPage | null, { recovered, movedTo, selectionMoved }: Printed): string {
  // The first case that fits wins. A job with one copy recovered natively and a later one moved
  // reports the move, since that is where the operator has to look for paper.
  if (textPage)
    return 'Cupom de texto enviado ao mesmo driver com altura calculada pelo conteúdo. Confira a impressão física.'
  if (movedTo)
    return `A impressora anterior recusou o trabalho; o PDV imprimiu em “${movedTo}”${selectionMoved ? ' e atualizou a seleção' : ''}.`
  if (recovered)
    return 'O driver recusou o trabalho antes do spool; o PDV recuperou a impressão pela rota gráfica nativa sem duplicar a via.'
  if (!job.layout.isSheet) return 'Cupom conferido e enviado pela impressão do sistema, no papel configurado no driver.'
  if (job.target.warning) return job.target.warning
  if (job.lastFailure) return 'O driver usou o modo HTML compatível neste computador.'
  return job.skipped.length ? 'O cupom foi aceito pelo modo compatível deste computador.' : ''
}
