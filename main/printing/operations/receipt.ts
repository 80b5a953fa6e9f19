import { textOf } from '../../../common/fields'
import { assertSaleLocalManage } from '../../sales-history/access'
import { isDelivered } from '../delivered'
import { enqueueSaleReceiptPrint, runningAutomaticReceipt } from '../queue/background'
import { printSaleReceipt } from '../queue/queue'
import { saveSaleReceiptPdf } from '../receipt/pdf'
import type { PrintResult, SaleReceiptPrintJob } from '../types'

export type ReceiptPrintRequest = {
  saleId: number
  /** Without the system's dialog. */
  silent?: boolean
  /** Answers at once and prints behind the till. */
  background?: boolean
  /** The receipt that follows a sale by itself: once for each. */
  automatic?: boolean
}

type Confirmed = PrintResult & { confirmed: true; deduplicated?: boolean; backgroundRequested?: false }

export async function printReceipt(request: ReceiptPrintRequest): Promise<Confirmed | SaleReceiptPrintJob> {
  const { silent = false, background = false, automatic = background } = request
  const saleId = assertSaleLocalManage(request.saleId, 'imprimir a venda').sale.id
  if (background) return enqueueSaleReceiptPrint(saleId, silent, 1, automatic)

  // Its own receipt is on its way: a second paper would be one too many.
  const running = await runningAutomaticReceipt(saleId)
  if (running) {
    if (!running.ok)
      throw new Error(
        running.error || 'O envio anterior não foi confirmado. Confira a fila da impressora antes de repetir.',
      )
    return { ...running.result!, confirmed: true, deduplicated: true }
  }

  const result = await printSaleReceipt(saleId, silent, 1)
  if (!isDelivered(result)) throw new Error(textOf(result.error) || 'O Windows não confirmou o trabalho de impressão.')
  return { ...result, confirmed: true, backgroundRequested: false }
}

/** The receipt as a file of the shop's choice. */
export async function saveReceiptPdf({ saleId, fiscal = false }: { saleId: number; fiscal?: boolean }) {
  if (!saleId) throw new Error('Venda inválida para gerar o comprovante.')
  const { sale } = assertSaleLocalManage(saleId, 'gerar o comprovante em PDF')
  return saveSaleReceiptPdf(sale.id, { fiscal, askPath: true, reveal: true })
}
