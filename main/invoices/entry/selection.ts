import type { InvoiceImportRequest, InvoiceLineOverride } from '../../../common/purchasing/import'
import type { IncomingInvoice, IncomingInvoiceItem } from '../../../common/purchasing/invoice'

/** A line that is to enter, with what was decided about it. */
export type SelectedLine = { item: IncomingInvoiceItem; asked: InvoiceLineOverride }

/** The lines that are to enter, in the invoice's order. Nobody leaves one out by accident. */
export function selectedLines(
  { items }: IncomingInvoice,
  { itemOverrides, allowPartialImport }: InvoiceImportRequest,
): SelectedLine[] {
  const decisions = itemOverrides ?? []
  const asked = new Map(decisions.map((decision, place) => [decision.index ?? place, decision]))
  if (asked.size !== decisions.length || [...asked.keys()].some(index => !Number.isSafeInteger(index) || !items[index]))
    throw new Error('A seleção de itens da nota está inconsistente. Reabra o XML e confira os produtos.')

  const selected = items
    .map((item, place) => ({ item, asked: asked.get(place) ?? {} }))
    .filter(line => line.asked.enabled !== false)
  if (!selected.length) throw new Error('Selecione ao menos um item da nota. Nenhum dado foi alterado.')
  const left = items.length - selected.length
  if (left && allowPartialImport !== true)
    throw new Error(`Confirme a importação parcial: ${left} de ${items.length} itens ficarão fora da entrada.`)
  return selected
}
