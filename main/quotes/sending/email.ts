import { textOf } from '../../../common/fields'
import { openContactEmail } from '../../customers/contact'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { quoteCompany } from '../paper/company'
import { quoteMessage } from '../paper/message'
import { quoteRecord, quoteRow } from '../records'
import { noteContact } from './contact'
import { publishedLink, publishQuote } from './publish'

/** `sent` is true only when the cloud has sent it; `fallback` when the person's own mail program has to. */
export type QuoteMail = { ok: true; sent: boolean; fallback: boolean; instruction: string }

/** Sends the proposal by the cloud; where that cannot be reached, the person's own mail program opens with it. */
export async function emailQuote({ id }: { id?: unknown }): Promise<QuoteMail> {
  const company = tenantRequestContext()
  const address = textOf(quoteRow(id).customer_email)
  if (!address) throw new Error('Cadastre o e-mail do cliente.')
  let sent: boolean
  try {
    sent = await sendByCloud(id)
  } catch (error) {
    // Whatever the cloud lacks, the customer gets an answer today.
    assertTenantRequestContext(company)
    appendRuntimeLog(`Orçamento por e-mail: ${messageOf(error)}`)
    return await openMailProgram(id, address)
  }
  assertTenantRequestContext(company)
  noteContact(quoteRow(id).id, {
    type: 'email',
    status: sent ? 'sent' : undefined,
    note: sent
      ? `Orçamento enviado ao e-mail ${address}.`
      : `Orçamento colocado na fila de e-mail para ${address}; envio ainda não confirmado.`,
    columns: sent ? { sent_at: now() } : {},
  })
  const instruction = sent
    ? 'Orçamento enviado por e-mail com o PDF completo.'
    : 'E-mail colocado na fila. Ainda não há confirmação do envio.'
  return { ok: true, sent, fallback: false, instruction }
}

/** True when the message left; false when the cloud only took it. */
async function sendByCloud(id: unknown): Promise<boolean> {
  const publicUrl = publishedLink(quoteRow(id)) || (await publishQuote({ id })).publicUrl
  const { logoUrl, ...company } = quoteCompany()
  // Others can load a logo only from the web, and a safe mail only over a safe connection.
  const logo = /^https:\/\//i.test(logoUrl) ? logoUrl : ''
  const answer = await serverRequest('/api/quotes/email', {
    method: 'POST',
    timeout: 60_000,
    retries: 0,
    priority: 'interactive',
    body: { quote: { ...quoteRecord(quoteRow(id)), publicUrl, company: { ...company, logoUrl: logo } } },
  })
  if (answer.ok === false) throw new Error(textOf(answer.error) || 'O e-mail foi recusado.')
  return answer.sent === true
}

async function openMailProgram(id: unknown, email: string): Promise<QuoteMail> {
  const quote = quoteRecord(quoteRow(id))
  await openContactEmail({
    email,
    subject: `Orçamento ${quote.quote_number} - ${quoteCompany().name}`,
    body: quoteMessage(quote, publishedLink(quote), 'email'),
  })
  return {
    ok: true,
    sent: false,
    fallback: true,
    instruction: 'O aplicativo de e-mail foi aberto com a proposta pronta. Confirme o envio nele.',
  }
}
