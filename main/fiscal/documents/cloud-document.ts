import { type Fields, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { type CloudRecord, serverRequest } from '../../server/request'

/** Where the cloud keeps one document. An id of nothing but dots would lead out of its folder. */
export function documentPath(id: unknown, action = ''): string {
  const text = textOf(id)
  if (!text || /^\.+$/.test(text)) throw new Error('Escolha um documento fiscal da lista.')
  return `/api/fiscal/documents/${encodeURIComponent(text)}${action}`
}

/** Asked each time: it may have been authorized or cancelled a moment ago. */
export const askForDocument = (id: unknown): Promise<CloudRecord> =>
  serverRequest(documentPath(id), { timeout: 60_000, retries: 0, cacheTtl: 0 })

/** Some answers are the document, others carry it. */
export const documentIn = (answer: CloudRecord): Fields => (isRecord(answer.document) ? answer.document : answer)
