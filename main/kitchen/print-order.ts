import { Failure, failureCode, messageOf } from '../frame/failure'
import { forOperator } from '../frame/operator-message'
import { printHtmlDocument } from '../printing/pipeline/print'
import type { PrintResult } from '../printing/types'
import { type KitchenOrderRequest, kitchenOrderData } from './order'
import { kitchenSettings } from './settings'
import { kitchenTicketHtml, type RollWidth } from './ticket'

export type KitchenPrintRequest = KitchenOrderRequest & {
  /** "1" or "2"; anything else is both. */
  printerSlot?: string
  /** Fails where there is no printer, in place of going on without paper. */
  requirePrinter?: boolean
}

export type KitchenPrinter = { slot: '1' | '2'; printerName: string; width: RollWidth }

export type KitchenPrintResult = {
  ok: true
  skipped: boolean
  reason?: 'no_printer'
  message?: string
  printers: string[]
  jobs: KitchenPrinter[]
  results: PrintResult[]
}

/** Those that the shop has chosen. */
export function kitchenPrinters(): KitchenPrinter[] {
  const { printer1, printer2, printer1Width, printer2Width } = kitchenSettings()
  const both: KitchenPrinter[] = [
    { slot: '1', printerName: printer1, width: printer1Width },
    { slot: '2', printerName: printer2, width: printer2Width },
  ]
  return both.filter(({ printerName }) => printerName)
}

/** Prints what the kitchen prepares, on the kitchen's own printers. One that fails keeps the other from nothing. */
export async function printKitchenOrder(request: KitchenPrintRequest): Promise<KitchenPrintResult> {
  const { printerSlot, requirePrinter = false } = request
  const { copies } = kitchenSettings()
  const only = printerSlot === '1' || printerSlot === '2' ? printerSlot : null
  const jobs = kitchenPrinters().filter(({ slot }) => !only || slot === only)
  if (!jobs.length) {
    if (requirePrinter) throw new Error('Configure ao menos uma impressora da cozinha para executar o teste.')
    return {
      ok: true,
      skipped: true,
      reason: 'no_printer',
      message: 'Pedido enviado para preparação sem impressão.',
      printers: [],
      jobs,
      results: [],
    }
  }

  // All is read before the first printer is waited for: another company may be open by then.
  const order = kitchenOrderData(request)
  const tickets = jobs.map(job => ({ ...job, html: kitchenTicketHtml(order, job.width) }))
  const results: PrintResult[] = []
  const failures: Failure[] = []
  for (const { html, printerName, width } of tickets)
    await printHtmlDocument(html, {
      silent: true,
      copies,
      printerName,
      paperWidthMm: Number(width),
      // An installed printer, whatever the till's own receipts go through, and no other in its place: nobody at the bar
      // cooks what the kitchen's printer refused.
      transport: 'windows',
      onlyThere: true,
    }).then(
      result => results.push(result),
      error => failures.push(naming(printerName, error)),
    )
  if (failures.length) throw together(failures)
  return { ok: true, skipped: false, printers: jobs.map(({ printerName }) => printerName), jobs, results }
}

const together = ([first, ...others]: Failure[]): Failure =>
  others.length ? new Failure(first!.code, [first!, ...others].map(messageOf).join(' ')) : first!

/** The till prints elsewhere, so whoever reads the failure must learn which printer to look after. */
function naming(printerName: string, error: unknown): Failure {
  const message = messageOf(forOperator('delivery:printer', error))
  const text = message.includes(printerName) ? message : `Impressora da cozinha “${printerName}”: ${message}`
  return new Failure(failureCode(error), text)
}
