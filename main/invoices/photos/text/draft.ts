/*
 * Turns the texts of an invoice's pages into a proposed purchase. The head is looked for in all
 * pages together, as the total may stand on another page than the number, while goods are read
 * page by page so that an item knows where it was found. Their sum is then held against the
 * printed total, and doubts become warnings.
 */
import { roundCurrency, toCents } from '../../../../common/money'
import { goodsTotal, type InvoicePhotoParseResult, purchaseTotal } from '../../../../common/purchasing/form'
import { readHead } from './head'
import { linesOf } from './lines'
import { readRows } from './rows'

/** Makes a purchase of what was read on the pages of one paper invoice. It proposes: somebody checks it line by line. */
export function readInvoicePhotos(texts: readonly string[]): Omit<InvoicePhotoParseResult, 'supplier' | 'pageIds'> {
  const pages = texts.map(linesOf)
  const draft = readHead(pages.flat())
  const items = pages.flatMap((lines, at) => readRows(lines, at + 1))
  const subtotal = goodsTotal(items)
  // Above zero where the print says more than the goods explain: 3540.60 − (3533.55 + 10 − 3) is
  // 0.05. Null means that no total was found, not that it fits.
  const difference = draft.total === null ? null : roundCurrency(draft.total - purchaseTotal(subtotal, draft))
  const warnings: [doubtful: boolean, warning: string][] = [
    [
      !items.length,
      'Não foi possível separar os produtos. Confira o texto das páginas e adicione os itens na próxima tela.',
    ],
    [
      items.some(({ needsReview }) => needsReview),
      'Há itens cuja quantidade × custo difere do total impresso. Confira cada linha.',
    ],
    [
      Math.abs(toCents(difference)) > 2,
      'O total reconhecido difere da soma dos itens. Confira páginas faltantes, impostos, frete e descontos.',
    ],
    [difference === null, 'O total da nota não foi identificado. Confira o documento completo antes de registrar.'],
  ]
  return {
    draft,
    items,
    warnings: warnings.flatMap(([doubtful, warning]) => (doubtful ? warning : [])),
    subtotal,
    difference,
    pageCount: pages.length,
  }
}
