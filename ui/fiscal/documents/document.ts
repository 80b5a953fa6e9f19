import { numberOf, textOf } from '../../../common/fields'
import {
  accessKeyOf,
  documentTypeOf,
  type FiscalDocumentSummary,
  fiscalDocumentError,
  hasFiscalProblem,
  isAuthorizedDocument,
  isCancelledDocument,
  isRemovableDocument,
  statusOf,
} from '../../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../../common/fiscal/rejections'
import { noteStanding } from '../../../common/fiscal/standing'
import { roundCurrency } from '../../../common/money'
import type { NoticeType } from '../../shell/kit/notices/Notice'

/* A fiscal document as the list and its dialogs show it. */

export type Document = FiscalDocumentSummary

export const idOf = ({ id }: Document): string => textOf(id)
export const modelOf = (document: Document): string =>
  textOf(document.model) || (documentTypeOf(document) === 'nfe' ? '55' : '65')
export const isSuperseded = (document: Document): boolean => statusOf(document) === 'superseded'

const kinds: Record<string, string> = { nfe: 'NF-e', purchase: 'NOTA DE COMPRA' }
export const kindOf = (document: Document): string => kinds[documentTypeOf(document)] ?? 'NFC-e'
export const nameOf = ({ number, series }: Document): string =>
  `Nota ${textOf(number) || '—'} / Série ${textOf(series) || '—'}`

type Look = 'cancelled' | 'superseded' | 'error' | 'waiting' | 'authorized'

/** How it stands; what was resolved counts before what once went wrong. */
export function lookOf(document: Document): Look {
  const standing = noteStanding(statusOf(document))
  if (standing === 'cancelled') return standing
  if (isSuperseded(document)) return 'superseded'
  if (fiscalDocumentError(document) || standing === 'refused') return 'error'
  return standing === 'authorized' ? standing : 'waiting'
}

export const toneOf = (document: Document): NoticeType | undefined =>
  ({ authorized: 'success', error: 'error', waiting: 'warning', cancelled: undefined, superseded: undefined })[
    lookOf(document)
  ] as NoticeType | undefined

/** What this program itself says of a product that cannot stand on a note: already a sentence for people. */
const namesProduct = /^Produto '.+': /

/** What to do about an error. The technical text that some of these sentences end with has a place of its own. */
export const guidanceOf = (error: string): string =>
  namesProduct.test(error) ? error : fiscalRejectionMessage(error).split(' Detalhe: ')[0]!

/** Why it is as it is and what comes next, in a sentence; an authorized one is told by its key. */
export function reasonOf(document: Document): string {
  const look = lookOf(document)
  const error = fiscalDocumentError(document)
  if (look === 'superseded') return 'Pendência resolvida por uma nova nota autorizada'
  if (error) return guidanceOf(error)
  if (look === 'waiting')
    return `${statusOf(document) === 'retrying' ? 'Documento em reprocessamento' : 'Documento aguardando autorização'}. Atualize a lista para consultar o retorno da SEFAZ.`
  if (look === 'authorized' && !accessKeyOf(document)) return 'Aguardando disponibilização da chave/XML pelo servidor.'
  return ''
}

/** In place of a key. */
export function noKeyReasonOf(document: Document): string {
  const look = lookOf(document)
  if (look === 'superseded') return 'Registro anterior preservado somente para auditoria'
  return look === 'error' ? 'Não gerada porque o documento não foi autorizado' : 'Aguardando autorização'
}

const isOwn = (document: Document) => ['nfe', 'nfce'].includes(documentTypeOf(document))

/** What can be done with it. */
export function possible(document: Document) {
  const own = isOwn(document)
  const issuedHere = own && isAuthorizedDocument(document) && document.direction !== 'incoming'
  const retry = own && ['error', 'rejected', 'pending', 'numbering_conflict'].includes(statusOf(document))
  return {
    xml: accessKeyOf(document) !== '',
    retry,
    /** Whoever has read what went wrong may also try the rarer cases. */
    retryOpened: retry || (own && hasFiscalProblem(document) && !isSuperseded(document)),
    return: issuedHere,
    cancel: issuedHere,
    hide: isRemovableDocument(document),
  }
}

/** A page of documents in figures. */
export const figuresOf = (documents: readonly Document[]) => ({
  authorized: documents.filter(isAuthorizedDocument).length,
  withKey: documents.filter(document => isAuthorizedDocument(document) && accessKeyOf(document)).length,
  problems: documents.filter(hasFiscalProblem).length,
  cancelled: documents.filter(isCancelledDocument).length,
  value: roundCurrency(documents.reduce((sum, { total }) => sum + numberOf(total), 0)),
})
