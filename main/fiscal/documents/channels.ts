import { byOperator, byRightOrApproval } from '../../access/guards'
import { type CloudRecord, serverRequest } from '../../server/request'
import { assertFiscalHistoryAccess504 } from '../queue/requests'
import { withoutSecrets } from '../setup/without-secrets'
import { documentPath } from './cloud-document'
import { printFiscalDocument } from './consultation-copy'
import { exportFiscalDocuments } from './export'
import { hideFiscalDocuments } from './hidden'
import { type DocumentFilters, openFiscalDocument, searchFiscalDocuments } from './search'
import { downloadFiscalDocument, downloadSaleXml } from './xml'

/** What the cloud itself does with documents: the page shows its answer. */
const askCloud = async (path: string, body: object, timeout = 60_000): Promise<CloudRecord> =>
  withoutSecrets(await serverRequest(path, { method: 'POST', body, timeout, retries: 0 }))

/** Documents tell who bought what: nothing of them goes out before somebody is logged in. */
function toOperators<H extends (payload: never) => unknown>(handler: H): H {
  const guarded = (payload: never) => {
    assertFiscalHistoryAccess504()
    return handler(payload)
  }
  return guarded as H
}

/** The company's documents in the cloud: to look through, to save for the accountant, to put right. */
export const fiscalDocumentChannels = byOperator({
  'fiscal:search': toOperators(searchFiscalDocuments),
  'fiscal:documents:hide': byRightOrApproval('fiscal', hideFiscalDocuments),
  'fiscal:document:get': toOperators(openFiscalDocument),
  'fiscal:document:download': toOperators(downloadFiscalDocument),
  'fiscal:document:print': toOperators(printFiscalDocument),
  'fiscal:document:retry': toOperators(({ id }: { id: unknown }) => askCloud(documentPath(id, '/retry'), {}, 120_000)),
  'fiscal:documents:analyze': toOperators((asked: DocumentFilters & { selectedIds: string[] }) =>
    askCloud('/api/fiscal/documents/analyze', asked),
  ),
  'fiscal:return:register': toOperators((asked: { documentId: string; reason: string }) =>
    askCloud('/api/fiscal/return', asked),
  ),
  'fiscal:export': toOperators(exportFiscalDocuments),
  'sales:fiscal-xml-download': toOperators(downloadSaleXml),
})
