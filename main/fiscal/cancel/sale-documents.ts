import { textOf } from '../../../common/fields'
import { bareAccessKey } from '../../../common/fiscal/access-key'
import { documentsOfSale, isNote } from '../issue/documents'
import { hasUnconfirmedNote, isNoteInDoubt } from '../issue/doubt'
import type { FiscalDocumentRow } from '../types'

/* What a sale's cancellation asks of the sale's notes before anything is given back. */

export function assertKnownStatus(documents: Parameters<typeof hasUnconfirmedNote>[0]): void {
  if (hasUnconfirmedNote(documents))
    throw new Error(
      'Há uma nota com chave e situação fiscal ainda não confirmada. Consulte a mesma chave no Fiscal antes de cancelar a venda. O estoque e o financeiro foram preservados.',
    )
}

/** Refuses to give anything back while a note of the sale may exist. */
export function assertNoteKnown(saleId: number): void {
  assertKnownStatus(documentsOfSale(saleId).filter(isNote))
  if (isNoteInDoubt(saleId))
    throw new Error(
      'A nota desta venda foi enviada e a resposta não chegou: ela pode estar autorizada. O PDV a consultou agora, sem sucesso. Tente cancelar de novo em alguns minutos. O estoque e o financeiro foram preservados.',
    )
}

/** The notes that go with the sale, as its cancellation shows them beforehand. */
export const preview = (documents: readonly FiscalDocumentRow[]) =>
  documents.map(({ id, number, model, status, access_key }) => {
    const key = bareAccessKey(access_key)
    const modelInKey = key.slice(20, 22)
    return {
      id,
      number,
      model: textOf(model) || modelInKey,
      status,
      /** São Paulo takes a consumer's note back within 30 minutes only. */
      spNfce: key.startsWith('35') && modelInKey === '65',
    }
  })
