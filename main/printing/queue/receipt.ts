import { type Fields, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { printConfiguredThermalDocument } from '../pipeline/print'
import { receiptHtml } from '../receipt/receipt'
import { syncedSaleReceiptHtml } from '../receipt/synced'
import type { SyncedSaleReceipt } from '../receipt/synced-sale'
import { type PaperSettings, paperSettings } from '../settings'
import type { PrintOptions, PrintResult } from '../types'

export const latestFiscalDocument = (saleId: number): Fields | null =>
  statement<Fields>(state.db, 'SELECT * FROM fiscal_documents WHERE sale_id = ? ORDER BY id DESC LIMIT 1').get(
    saleId,
  ) ?? null

/** A roll through its driver and whatever bears a code go as a picture; a direct connection as its settings say. */
function asPicture({ printerTransport, printerWidth, printerCommandMode }: PaperSettings, fiscal: boolean): boolean {
  if (fiscal) return true
  if (printerTransport !== 'windows') return printerCommandMode === 'escpos_raster'
  return printerWidth !== 'a4' && printerWidth !== 'letter'
}

const optionsFor = (silent: boolean, copies: number, fiscal: boolean): PrintOptions => ({
  silent,
  copies: Math.min(5, Math.max(1, Math.trunc(copies) || 1)),
  printerName: getSetting('printer_name'),
  rasterize: asPicture(paperSettings(), fiscal),
  fastThermal: false,
})

const printsSilently = () => getSetting('printer_silent') !== '0'

/** Prints a stored sale at once. Who prints for the till takes its turn in the queue. */
export async function executeSaleReceiptPrint(saleId: number, silent: boolean, copies = 1): Promise<PrintResult> {
  const startedAt = performance.now()
  const document = latestFiscalDocument(saleId)
  const html = receiptHtml(saleId, document)
  const fiscal = ['nfe', 'nfce'].includes(textOf(document?.document_type).toLowerCase())
  const options = optionsFor(silent || printsSilently(), copies, fiscal)
  const took = Math.round(performance.now() - startedAt)
  appendRuntimeLog(`Preparação local do cupom: venda=${saleId}; duração=${took}ms; fiscal=${fiscal}.`)
  return printConfiguredThermalDocument(html, options)
}

/** A sale that only the cloud knows. It waits for nobody. */
export async function printSyncedSaleReceipt(sale: SyncedSaleReceipt, copies = 1): Promise<PrintResult> {
  const { number, accessKey } = sale.fiscal
  return printConfiguredThermalDocument(
    syncedSaleReceiptHtml(sale),
    optionsFor(printsSilently(), copies, !!(number || accessKey)),
  )
}
