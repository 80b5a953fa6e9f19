import { state } from '../../frame/state'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintOptions, PrintResult } from '../../printing/types'

export type Cancelled = { ok: false; cancelled: true; printerName?: undefined }

/** One copy or two; 0 when nothing is to be printed after all. */
export async function chooseCreditPrintCopies(title = 'Imprimir fiado / carnê'): Promise<0 | 1 | 2> {
  const chosen = await state.desktop.ask({
    type: 'question',
    title,
    message: 'Quantas vias deseja imprimir?',
    detail:
      'Escolha duas vias para entregar uma ao cliente e guardar outra na loja. O documento inclui espaço para assinatura.',
    buttons: ['1 via', '2 vias — cliente e loja', 'Cancelar'],
    cancel: 2,
  })
  return chosen === 0 ? 1 : chosen === 1 ? 2 : 0
}

/**
 * Prints a document of store credit on the receipt printer, in one copy or two as the operator says. Of many documents, the
 * first one's answer holds for all.
 */
export async function printCreditDocument(
  html: string,
  options: PrintOptions = {},
  answer = chooseCreditPrintCopies(),
): Promise<PrintResult | Cancelled> {
  const copies = await answer
  if (!copies) return { ok: false, cancelled: true }
  return printConfiguredThermalDocument(html, { ...options, copies })
}
