import { type Fields, listOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { type CloudRecord, serverRequest } from '../../server/request'
import { reconcileCancelledFiscal492 } from '../cancel/reconcile'
import { withoutSecrets } from '../setup/without-secrets'
import { askForDocument } from './cloud-document'
import { hiddenDocumentIds } from './hidden'

/** As the fiscal centre asks for documents. */
export type DocumentFilters = {
  /** Days, written yyyy-mm-dd; empty for no limit. */
  dateFrom?: string
  dateTo?: string
  type?: string
  status?: string
  search?: string
  page?: number
  pageSize?: number
}

export type FoundDocuments = CloudRecord & { documents: Fields[]; pagination: Fields & { total: number } }

/** The company's documents as the cloud has them, without those that somebody took off this computer's list. */
export async function searchFiscalDocuments(filters: DocumentFilters = {}): Promise<FoundDocuments> {
  const answer = await serverRequest('/api/fiscal/documents/search', {
    method: 'POST',
    body: filters ?? {},
    timeout: 15_000,
    retries: 0,
    priority: 'realtime',
  })
  reconcileCancelledFiscal492(answer)
  const found = listOf(answer.documents)
  const hidden = new Set(hiddenDocumentIds())
  const documents = found.filter(({ id }) => !hidden.has(textOf(id)))
  const pagination = recordOf(answer.pagination)
  const total = Number(pagination.total ?? found.length) || 0
  return withoutSecrets({
    ...answer,
    documents,
    pagination: { ...pagination, total: Math.max(0, total - (found.length - documents.length)) },
  })
}

/** One document with everything that the cloud knows of it. */
export const openFiscalDocument = async ({ id }: { id: unknown }): Promise<CloudRecord> =>
  withoutSecrets(reconcileCancelledFiscal492(await askForDocument(id)))
