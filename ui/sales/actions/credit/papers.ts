import { isSet } from '../../../../common/fields'
import { isOnlineSale, isRemoteSale } from '../../../../common/selling/sale-record'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { type Paper, papersOf } from '../../../customers/detail/debts/papers'
import { saleCreditName } from '../../../shell/words/sale/labels'

/** The agreement of a debt once more, or its booklet. Only the computer that stores the sale makes the agreement. */
export function creditPapers({ sale, credit, access }: SaleDetailAnswer): Paper[] {
  // A debt that is paid by bank slips has the banks' own documents.
  if (!credit || saleCreditName(credit) === 'Boleto') return []
  const creditSaleId = credit.id
  if (isSet(credit.booklet_enabled)) {
    const { papers, add } = papersOf('Não foi possível preparar o carnê.')
    add('Imprimir carnê', 'credit:booklet:print', { creditSaleId }, () => 'Carnê aberto para impressão.')
    add('Salvar PDF', 'credit:booklet:pdf', { creditSaleId, askPath: true }, ({ filePath }) =>
      filePath ? `PDF salvo em ${filePath}.` : '',
    )
    add(
      'WhatsApp',
      'credit:booklet:whatsapp',
      { creditSaleId },
      ({ hint }) => hint || 'WhatsApp aberto com o carnê preparado.',
    )
    return papers
  }
  if (credit.status === 'cancelled' || isOnlineSale(sale) || isRemoteSale({ ...sale, access })) return []
  const { papers, add } = papersOf('Não foi possível imprimir o termo.')
  const again = { creditSaleId, reprint: true }
  add(
    'Segunda via do termo do fiado',
    'credit:print-agreement',
    again,
    () => 'Segunda via do termo enviada para a impressora.',
  )
  return papers
}
