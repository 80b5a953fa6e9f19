import { type CompanyRoutes, type OpenRoutes, Refusal, record, text } from '../ask'

export const openOfficeRoutes: OpenRoutes = {
  /** For trying things out by hand: "/mail/sent" sends every mail from now on, "/mail/queued" only takes it. */
  'POST /mail/:outcome': ({ state, params }) => {
    state.sendsMail = params[0] === 'sent'
    return { sendsMail: state.sendsMail }
  },
}

/** Notices and quotes. */
export const officeRoutes: CompanyRoutes = {
  'GET /api/system/alerts': ({ state }) => ({ ok: true, rows: state.alerts }),
  'POST /api/quotes/publish': ({ url, body, keepFile }) => {
    const pdf = Buffer.from(text(body.pdfBase64), 'base64')
    if (!pdf.subarray(0, 5).equals(Buffer.from('%PDF-'))) throw new Refusal(422, 'O orçamento não chegou em PDF.')
    const { sha256 } = keepFile(pdf, 'application/pdf')
    if (text(body.pdfSha256).toLowerCase() !== sha256) throw new Refusal(422, 'O PDF do orçamento chegou danificado.')
    // Any browser is to open it, and none knows this service's certificate.
    const link = `${url}/files/${sha256}`
    return { ok: true, publicUrl: link, downloadUrl: link }
  },
  'POST /api/quotes/email': ({ state, body }) => {
    const quote = record(body.quote)
    if (!text(quote.customer_email) || !text(quote.publicUrl))
      throw new Refusal(422, 'O orçamento chegou sem e-mail ou sem link.')
    return { ok: true, sent: state.sendsMail }
  },
}
