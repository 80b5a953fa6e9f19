/*
 * Builds the plain text that accompanies a quote on WhatsApp or by e-mail. The channel changes
 * only the sentence that introduces the quote, and the link decides whether the customer is
 * pointed to the page or told of the PDF.
 */
import { dayText } from '../../../common/dates'
import { currency } from '../../../common/money'
import { phoneText } from '../../../common/text'
import type { QuoteRecord } from '../records'
import { quoteCompany } from './company'
import { amountOf, joined } from './texts'

const mostLines = 8

/** What the customer reads beside the paper, or in its place. */
export function quoteMessage(quote: QuoteRecord, link = '', channel: 'whatsapp' | 'email' = 'whatsapp'): string {
  const { name, phone, email } = quoteCompany()
  const { quote_number: number, items } = quote
  // Ten items give 2, announced in a closing line. Eight or fewer give zero or less, and that line
  // is left out.
  const more = items.length - mostLines
  const lines = items
    .slice(0, mostLines)
    .map(item => `• ${amountOf(item)} — ${item.description}: ${currency(item.lineTotal)}`)
  // The empty strings are the blank lines between paragraphs, so this list must not be filtered
  // for empty entries.
  return [
    `Olá, ${quote.customer_name || 'cliente'}!`,
    '',
    channel === 'email'
      ? `Segue o orçamento ${number} preparado pela ${name}.`
      : `Preparamos seu orçamento ${number} na ${name}.`,
    '',
    ...(items.length
      ? ['Itens da proposta:', ...lines, ...(more > 0 ? [`• E mais ${more} item(ns) no PDF.`] : []), '']
      : []),
    `Valor total: ${currency(quote.total)}`,
    `Válido até: ${dayText(quote.valid_until) || 'a confirmar'}`,
    `Status: ${quote.status_label}`,
    '',
    ...(link
      ? ['Visualize e baixe o orçamento completo, com a logo e os dados da empresa:', link]
      : ['O PDF completo, com a logo e os dados da empresa, pode ser anexado a esta mensagem.']),
    '',
    'Se desejar ajustar algum item ou aprovar a proposta, basta responder esta mensagem.',
    '',
    joined(' • ', name, phoneText(phone), email),
    'Este orçamento não é comprovante de pagamento nem venda concluída.',
  ].join('\n')
}
