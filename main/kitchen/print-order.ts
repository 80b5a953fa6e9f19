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
  silent?: boolean
  /** Fails where there is no printer, in place of going on without paper. */
  requirePrinter?: boolean
}

type Job = { slot: '1' | '2'; printerName: string; width: RollWidth }

export type KitchenPrintResult = {
  ok: true
  skipped: boolean
  reason?: 'no_printer'
  message?: string
  printers: string[]
  jobs: Job[]
  results: PrintResult[]
}

/** Prints what the kitchen prepares, on the kitchen's own printers. */
export async function printKitchenOrder(request: KitchenPrintRequest): Promise<KitchenPrintResult> {
  const { printerSlot, silent, requirePrinter = false } = request
  const { printer1, printer2, printer1Width, printer2Width, copies } = kitchenSettings()
  const both: Job[] = [
    { slot: '1', printerName: printer1, width: printer1Width },
    { slot: '2', printerName: printer2, width: printer2Width },
  ]
  const only = printerSlot === '1' || printerSlot === '2' ? printerSlot : null
  const jobs = both.filter(({ slot, printerName }) => printerName && (!only || slot === only))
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
  for (const { html, printerName, width } of tickets)
    results.push(
      await printHtmlDocument(html, {
        silent: silent !== false,
        copies,
        printerName,
        paperWidthMm: Number(width),
        // An installed printer, whatever the till's own receipts go through.
        transport: 'windows',
      }).catch(error => {
        throw naming(printerName, error)
      }),
    )
  return { ok: true, skipped: false, printers: jobs.map(({ printerName }) => printerName), jobs, results }
}

/** The till prints elsewhere, so whoever reads the failure must learn which printer to look after. */
function naming(printerName: string, error: unknown): unknown {
  const message = messageOf(forOperator('delivery:printer', error))
  const text = message.includes(printerName) ? message : `Impressora da cozinha “${printerName}”: ${message}`
  return new Failure(failureCode(error), text)
}
