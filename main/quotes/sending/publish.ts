import { textOf } from '../../../common/fields'
import { now } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { renderHtmlToPdfBuffer } from '../../printing/page/pdf'
import { serverRequest } from '../../server/request'
import { quoteCompany } from '../paper/company'
import { proposalHtml } from '../paper/proposal'
import { type QuoteRow, quoteRecord, quoteRow } from '../records'
import { writeQuote } from '../write'

export type PublishedQuote = { publicUrl: string; downloadUrl: string }

/** Puts the proposal as it is now where the customer can read it, behind a link of its own. */
export async function publishQuote({ id }: { id?: unknown }): Promise<PublishedQuote> {
  const company = tenantRequestContext()
  const row = quoteRow(id)
  const quote = quoteRecord(row)
  const pdf = await renderHtmlToPdfBuffer(proposalHtml(quote))
  assertTenantRequestContext(company)
  const answer = await serverRequest('/api/quotes/publish', {
    method: 'POST',
    timeout: 90_000,
    retries: 1,
    priority: 'interactive',
    body: {
      fingerprint: deviceFingerprint(),
      // The paper bears no logo, and a picture in the record would only make it heavy.
      quote: { ...quote, company: { ...quoteCompany(), logoUrl: '' } },
      pdfBase64: Buffer.from(pdf).toString('base64'),
      pdfSha256: sha256(pdf),
    },
  })
  assertTenantRequestContext(company)
  const publicUrl = textOf(answer.publicUrl)
  if (!publicUrl) throw new Error(textOf(answer.error) || 'O Cloud não devolveu o link público do orçamento.')
  // Somebody changed the proposal meanwhile: the customer must not read the former price.
  if (JSON.stringify(quoteRow(row.id)) !== JSON.stringify(row)) return publishQuote({ id })

  const downloadUrl = textOf(answer.downloadUrl)
  const stamp = now()
  writeQuote(row.id, {
    cloud_public_url: publicUrl,
    cloud_pdf_url: downloadUrl,
    cloud_synced_at: stamp,
    updated_at: stamp,
  })
  return { publicUrl, downloadUrl }
}

/** The link under which a customer reads this proposal; a change of its sale leaves one that is out of date. */
export const publishedLink = ({ cloud_public_url: link, cloud_synced_at: at }: QuoteRow): string => (at && link) || ''
