/*
 * Gets an invoice from the server by its access key and hands it to the preview. The answer is
 * checked before anything is written: its size, that it is a whole invoice and not a summary, that
 * the context has not changed, and that its key is the one asked for. After that the XML is kept
 * in the company's folder under a name made from the key, and previewed from there.
 */
import path from 'node:path'
import { textOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import type { InvoiceReviewPayload } from '../../../common/purchasing/review'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { writeWhole } from '../../frame/whole-file'
import { serverRequest } from '../../server/request'
import { holdsInvoice, invoiceIn, invoiceText, largestInvoiceFile } from '../reading/read'
import { previewInvoice } from './preview'

/** Asks the tax office for the whole invoice behind a key, keeps its file and previews it. */
export async function fetchIncomingPurchaseInvoice({
  accessKey,
}: {
  accessKey?: unknown
}): Promise<InvoiceReviewPayload> {
  const key = bareAccessKey(accessKey)
  if (!isAccessKey(key)) throw new Error('Informe a chave completa da NF-e, com 44 dígitos.')
  // One attempt of up to two minutes: with no retries, a refusal goes straight to whoever asked.
  const answer = await serverRequest('/api/fiscal/purchase/fetch-by-key', {
    method: 'POST',
    body: { accessKey: key },
    timeout: 120_000,
    retries: 0,
    priority: 'interactive',
  })
  // Noted before the parsing, during which other work may run, and compared after it. Without this
  // the file could end up in the folder of a company that was switched to meanwhile.
  const context = tenantRequestContext()
  const xml = completeXml(answer.contentBase64)
  const fileName = `NFe-${key}.xml`
  const invoice = await inTurns(invoiceIn(xml, fileName))
  assertTenantRequestContext(context)
  if (invoice.accessKey !== key) throw new Error('A consulta devolveu outra NF-e. Nenhum lançamento foi realizado.')

  const file = path.join(tenantAssetDirectory('incoming-nfe'), fileName)
  writeWhole(file, xml)
  const preview = await previewInvoice(file, invoice)
  return {
    ...preview,
    fetchedByKey: true,
    source: textOf(answer.source) || 'sefaz_dist_dfe',
    sha256: textOf(answer.sha256),
  }
}

function completeXml(contentBase64: unknown): string {
  // Decoding base64 skips signs that do not belong to it instead of throwing, so an empty result
  // has to be refused here.
  const file = Buffer.from(textOf(contentBase64), 'base64')
  if (!file.length || file.length > largestInvoiceFile) throw new Error('A SEFAZ não devolveu um XML de NF-e válido.')
  const xml = invoiceText(file)
  // The tax office first knows no more than a summary of an invoice that nobody has confirmed yet.
  if (!holdsInvoice(xml))
    throw new Error('A consulta não devolveu o XML completo da NF-e. Nenhum lançamento foi realizado.')
  return xml
}
