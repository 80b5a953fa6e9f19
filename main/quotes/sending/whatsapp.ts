/*
 * Reaches a quote's customer by WhatsApp, either with the proposal or with a question about how
 * things stand. Both ways check the number, obtain a link, pass on the message and at last note
 * the contact in the quote's row. The tenant context is taken at the start and checked again after
 * the waits, so that a send begun for one company is not noted under another. Only a message that
 * the company's own WhatsApp accepted marks the quote as sent; an opened window leaves that to be
 * confirmed.
 */
import { textOf } from '../../../common/fields'
import { currency, toCents } from '../../../common/money'
import { openContactWhatsApp } from '../../customers/contact'
import { now } from '../../frame/clock'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CompanyMessage, notifyCompanyWhatsapp } from '../../whatsapp/notify-company'
import { quoteText } from '../normalize'
import { quoteCompany } from '../paper/company'
import { quoteMessage } from '../paper/message'
import { type QuoteRecord, quoteRecord, quoteRow } from '../records'
import { noteContact, whatsappOf } from './contact'
import { publishedLink, publishQuote } from './publish'

export type SentByWhatsApp = {
  ok: true
  /** The company's own WhatsApp took it; otherwise a person has to press "Enviar". */
  automatic: boolean
  publicUrl: string
  downloadUrl: string
  instruction: string
}

/** Publishes the proposal as it is now and sends the customer its link, in the shop's own words if there are any. */
export async function sendQuoteByWhatsApp(request: {
  id?: unknown
  phone?: unknown
  message?: unknown
}): Promise<SentByWhatsApp> {
  const company = tenantRequestContext()
  // Checked ahead of publishing, so that an unusable number costs no rendering and no upload.
  const phone = whatsappOf(request.phone, quoteRow(request.id))
  // Publishes even where a link exists, unlike the follow-up, which uses a link that is still
  // valid.
  const { publicUrl, downloadUrl } = await publishQuote(request)
  assertTenantRequestContext(company)
  // Read only now, because publishing has written the links and a new `updated_at`, and the
  // automatic message is built from this record.
  const quote = quoteRecord(quoteRow(request.id))
  const words = quoteText(request.message)
  // Own words skip the automatic way altogether, since its message is built from fixed fields and
  // has no room for them.
  const automatic = !words && (await notifyCompanyWhatsapp(automaticMessage(quote, phone))).automaticAccepted
  assertTenantRequestContext(company)
  if (!automatic) {
    const message = words ? withLink(words, quote, publicUrl) : quoteMessage(quote, publicUrl)
    await openContactWhatsApp({ phone, message })
    assertTenantRequestContext(company)
  }
  // An undefined status keeps whatever the quote has at this moment, also a decision made during
  // the waits. The number used becomes the quote's own either way.
  noteContact(quote.id, {
    type: 'whatsapp',
    status: automatic ? 'sent' : undefined,
    note: automatic
      ? `Envio automático aceito para o WhatsApp ${phone}.`
      : `WhatsApp aberto para ${phone}; envio pelo usuário ainda não confirmado.`,
    columns: { customer_phone: phone, ...(automatic && { sent_at: now() }) },
  })
  const instruction = automatic
    ? 'Envio automático aceito pelo WhatsApp profissional.'
    : 'WhatsApp aberto com a proposta e o PDF. Confirme o envio no WhatsApp; o orçamento ainda não foi marcado como enviado.'
  return { ok: true, automatic, publicUrl, downloadUrl, instruction }
}

/** The shop's own words with the link, unless that stands in them, and what every proposal says of itself. */
const withLink = (words: string, { quote_number }: QuoteRecord, link: string): string =>
  [
    words,
    ...(words.includes(link) ? [] : [`Orçamento ${quote_number} em PDF, com logo e dados da empresa:\n${link}`]),
    'Este orçamento não é venda nem comprovante de pagamento.',
  ].join('\n\n')

/**
 * Builds the message for the company's own WhatsApp. The qualifier differs for each `updated_at`,
 * so a changed quote is told from its former state. Characters outside the permitted set become
 * hyphens and the length ends at 79: `2026-07-31T12:00:00.000Z` passes unchanged. The amount goes
 * in cents, 987.65 as 98765.
 */
export function automaticMessage(quote: QuoteRecord, phone: string): CompanyMessage {
  const version = quote.updated_at || quote.quote_number || 'current'
  return {
    event: 'quote_created',
    phone,
    entityId: String(quote.id),
    qualifier: version.replace(/[^A-Za-z0-9_.:-]/g, '-').slice(0, 79),
    customerKey: textOf(quote.customer_id),
    consentGranted: true,
    context: {
      store_name: quoteCompany().name,
      customer_name: quote.customer_name,
      quote_number: quote.quote_number,
      amount: toCents(quote.total),
      valid_until: quote.valid_until,
      quote_url: quote.public_url,
    },
  }
}

/** Asks the customer how things stand. Nothing is charged by it. */
export async function followQuoteUp(request: {
  id?: unknown
  phone?: unknown
  note?: unknown
}): Promise<{ ok: true; publicUrl: string; instruction: string }> {
  const company = tenantRequestContext()
  const row = quoteRow(request.id)
  // After the sale the debt belongs to it, so this refusal comes before the number is even looked
  // at.
  if (row.sale_id) throw new Error('O orçamento já virou venda. Consulte a venda para falar sobre o pagamento.')
  const phone = whatsappOf(request.phone, row)
  const note = quoteText(request.note)
  // The published link serves again unless a change has emptied its time; only then is the
  // proposal published anew.
  const publicUrl = publishedLink(row) || (await publishQuote(request)).publicUrl
  assertTenantRequestContext(company)
  // Read again after the wait, so that name and price in the message are those of now.
  const quote = quoteRow(request.id)
  const message = [
    `Olá, ${quote.customer_name}! Passando para acompanhar o orçamento ${quote.quote_number}, no valor de ${currency(quote.total)}.`,
    `PDF: ${publicUrl}`,
    note || 'Podemos ajustar algum item, confirmar a proposta ou combinar o pagamento?',
  ].join('\n\n')
  await openContactWhatsApp({ phone, message })
  assertTenantRequestContext(company)
  // Somebody may have accepted it while the message was opened.
  const { status, negotiation_at } = quoteRow(quote.id)
  // For these two an undefined status goes on below, which keeps the acceptance. Others, a draft
  // for example, become `negotiation`.
  const accepted = ['approved', 'pending_payment'].includes(status)
  // `negotiation_at` keeps its first time: a second follow-up moves `last_contact_at` but not the
  // start of the negotiation.
  noteContact(quote.id, {
    type: 'follow_up',
    status: accepted ? undefined : 'negotiation',
    note: note || `Contato de negociação aberto no WhatsApp ${phone}; mensagem ainda não confirmada.`,
    columns: { customer_phone: phone, ...(!accepted && { negotiation_at: negotiation_at || now() }) },
  })
  return {
    ok: true,
    publicUrl,
    instruction:
      'WhatsApp aberto com a proposta. Confirme o envio; o orçamento não foi cobrado nem convertido em venda.',
  }
}
