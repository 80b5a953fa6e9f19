import { byOperator, byRightOrApproval } from '../../access/guards'
import { type CloudRecord, serverRequest } from '../../server/request'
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
export const documentsRefused = 'Entre como operador para consultar os documentos da empresa.'

/** The company's documents in the cloud: to look through, to save for the accountant, to put right. */
export const fiscalDocumentChannels = byOperator(
  {
    'fiscal:search': searchFiscalDocuments,
    'fiscal:documents:hide': byRightOrApproval('fiscal', hideFiscalDocuments),
    'fiscal:document:get': openFiscalDocument,
    'fiscal:document:download': downloadFiscalDocument,
    'fiscal:document:print': printFiscalDocument,
    'fiscal:document:retry': ({ id }: { id: unknown }) => askCloud(documentPath(id, '/retry'), {}, 120_000),
    'fiscal:documents:analyze': (asked: DocumentFilters & { selectedIds: string[] }) =>
      askCloud('/api/fiscal/documents/analyze', asked),
    'fiscal:return:register': (asked: { documentId: string; reason: string }) => askCloud('/api/fiscal/return', asked),
    'fiscal:export': exportFiscalDocuments,
    'sales:fiscal-xml-download': downloadSaleXml,
  },
  documentsRefused,
)
