import { textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { FISCAL_AUTHORIZED_STATUSES } from '../issue/documents'
import type { FiscalDocumentRow } from '../types'

/* What a sale's cancellation asks of the sale's notes before anything is given back. */

const known = new Set([
  ...FISCAL_AUTHORIZED_STATUSES,
  ...['cancelled', 'canceled', 'denied', 'denegada', 'denegado', 'rejected'],
])

type Keyed = Pick<FiscalDocumentRow, 'id' | 'access_key' | 'status'>

/**
 * Whether a note of the sale may or may not exist. Every attempt left a row: of those with one key the newest says how the
 * note stands.
 */
export function hasUnconfirmedNote(documents: readonly Keyed[]): boolean {
  const latest = new Map<string, Keyed>()
  for (const document of [...documents].sort((one, other) => one.id - other.id))
    if (textOf(document.access_key)) latest.set(textOf(document.access_key), document)
  return [...latest.values()].some(({ status }) => !known.has(textOf(status).toLowerCase()))
}

export function assertKnownStatus(documents: readonly Keyed[]): void {
  if (hasUnconfirmedNote(documents))
    throw new Error(
      'Há uma nota com chave e situação fiscal ainda não confirmada. Consulte a mesma chave no Fiscal antes de cancelar a venda. O estoque e o financeiro foram preservados.',
    )
}

/** The notes that go with the sale, as its cancellation shows them beforehand. */
export const preview = (documents: readonly FiscalDocumentRow[]) =>
  documents.map(({ id, number, model, status, access_key }) => {
    const key = digitsOf(access_key)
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
