/*
 * Lists WhatsApp, PDF and printing for one payment, each with its channel, its request and the
 * words for its outcome.
 */
import { type Paper, papersOf } from '../../customers/detail/debts/papers'

/** The ways to hand a receipt over. */
export function receiptPapers(paymentId: number): Paper[] {
  const { papers, add } = papersOf('Não foi possível gerar o comprovante.')
  // Shared by all three; the PDF adds askPath and names the answered path.
  const of = { paymentId }
  add('WhatsApp', 'credit:whatsapp-payment', of, () => 'Comprovante detalhado preparado no WhatsApp.')
  add(
    'Salvar PDF',
    'credit:payment-pdf',
    { ...of, askPath: true },
    ({ filePath }) => `Comprovante salvo em ${filePath}.`,
  )
  add('Imprimir', 'credit:print-receipt', of, () => 'Comprovante enviado para a impressora.')
  return papers
}
