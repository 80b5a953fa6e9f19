/*
 * Prints the customer's slip for an exchange that is already stored. The receipt is read back by
 * its return id, turned into compact HTML and handed to the thermal printer, so a later print
 * shows the stored amounts and not today's prices. Nothing is calculated here beyond wording: the
 * sign of the settlement picks the label, and the amount beside it is printed without a sign.
 */
import { currency } from '../../../common/money'
import { escapeHtml } from '../../../common/text'
import { formatBusinessDateTime } from '../../frame/clock'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { compactPrintHtml } from '../../reports/compact-print'
import { note, paragraph, section, strongNote } from '../../reports/report-rows'
import { exchangeReceipt } from './sale'
import type { ExchangeReceipt } from './types'

/**
 * Being async, it turns the error for an unknown return id into a rejected promise instead of a
 * throw at the call.
 */
export const printExchange = async (returnId: unknown): Promise<PrintResult> =>
  printConfiguredThermalDocument(exchangeReceiptHtml(exchangeReceipt(returnId)), { silent: false })

/** What the customer holds for an exchange. */
export function exchangeReceiptHtml(receipt: ExchangeReceipt): string {
  const { number, sale, settlement } = receipt
  return compactPrintHtml(
    escapeHtml('QuorvoOnline • Comprovante de troca'),
    [
      paragraph(
        `${number}\nVenda ${sale.number} • ${formatBusinessDateTime(receipt.createdAt)}\nCliente: ${sale.customer}\nOperador: ${receipt.operator}`,
      ),
      section('Peças recebidas'),
      ...receipt.returns.flatMap(piece => [
        paragraph(lineOf(piece)),
        note(piece.restock ? 'Voltou ao estoque' : 'Separada para análise, fora do estoque disponível'),
      ]),
      section('Peças entregues'),
      ...receipt.replacements.map(piece => paragraph(lineOf(piece))),
      paragraph(`Motivo: ${receipt.reason}`),
      paragraph(
        `Valor devolvido em peças: ${currency(receipt.returned)}\nNovas peças: ${currency(receipt.replacement)}\nAbatido no fiado/carnê: ${currency(receipt.debtReduction)}`,
      ),
      strongNote(`${settledBy(settlement)}: ${currency(Math.abs(settlement))}`),
      paragraph('Assinatura do cliente: _________________________'),
      note('Comprovante operacional de troca. Não substitui documento fiscal.'),
    ].join('\n'),
  )
}

type Line = { quantity: number; name: string; variantName: string; amount: number }
/**
 * An empty variantName is filtered out, so a piece without a size leaves no double space before
 * the dash.
 */
const lineOf = ({ quantity, name, variantName, amount }: Line) =>
  `${[`${quantity} × ${name}`, variantName].filter(Boolean).join(' ')} — ${currency(amount)}`

/**
 * The label alone tells which way the money went: a settlement of -15 prints as "Diferença
 * devolvida" with 15, and 0 means nothing changed hands.
 */
const settledBy = (settlement: number): string =>
  settlement ? (settlement > 0 ? 'Diferença recebida' : 'Diferença devolvida') : 'Sem acerto em dinheiro'
