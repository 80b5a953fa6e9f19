/*
 * Gathers what is known of a fiscal document into a plain text report, and puts such texts on the
 * clipboard with a notice of how it went. The report is built from the shared readers, so it copes
 * with records whose fields have different names, and it touches neither clipboard nor screen
 * itself.
 */
import { type Fields, textOf } from '../../../common/fields'
import {
  accessKeyOf,
  documentTypeOf,
  fiscalDocumentCStat,
  fiscalDocumentError,
  fiscalRequestId,
  issueDateOf,
  partyDocumentOf,
  partyNameOf,
  readableText,
  statusOf,
} from '../../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../../common/fiscal/rejections'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { formatDate } from '../../shell/words/dates'
import { formatDocument } from '../../shell/words/formats'
import { statusLabel } from '../../shell/words/sale/labels'

/** Puts a key, a code or a whole report on the clipboard, and says so. */
export async function copyFiscalText(value: unknown, confirmation = 'Informação copiada.'): Promise<void> {
  const text = readableText(value)
  // Blank content stops here, so the clipboard keeps what it had.
  if (!text) return notify('Não há conteúdo disponível para copiar.', 'warning')
  try {
    await rendererApi.invoke('clipboard:write', { text })
    // Stands after the await so that success is told only once the write has gone through.
    notify(confirmation)
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível copiar.'), 'error')
  }
}

/** All that somebody who is called to help must know about a document. */
export function fiscalErrorReport(record: Fields, error = fiscalDocumentError(record)): string {
  // Unlike a plain ?? chain this also skips blank texts, so an empty number gives way to
  // sale_number.
  const first = (...names: string[]) => names.map(name => textOf(record[name])).find(Boolean)
  // An array, so that spreading it leaves out the whole line when there is no value.
  const optional = (label: string, value: string | undefined) => (value ? [`${label}: ${value}`] : [])
  const party = partyDocumentOf(record)
  // A sale number alone does not make a sale line: without a sale id it can appear only in the
  // document line.
  const isOfSale = first('sale_id', 'saleId')
  return [
    'ERRO FISCAL — QUORVOONLINE',
    `Documento: ${documentTypeOf(record).toUpperCase() || 'NOTA'} ${first('number', 'sale_number') ?? 'sem número'} / série ${first('series') ?? '—'}`,
    ...optional('ID do documento', first('id')),
    ...optional('Venda', isOfSale && first('sale_number', 'sale_id', 'saleId')),
    `Status: ${statusLabel(statusOf(record) || 'error')}`,
    ...optional('Código SEFAZ (cStat)', fiscalDocumentCStat(record)),
    ...optional('ID da requisição', fiscalRequestId(record)),
    `Data: ${formatDate(issueDateOf(record))}`,
    `Cliente/fornecedor: ${partyNameOf(record)}${party && ` — ${formatDocument(party)}`}`,
    `Chave: ${accessKeyOf(record) || 'ainda não gerada'}`,
    '',
    `Orientação: ${fiscalRejectionMessage(error)}`,
    '',
    `Erro técnico: ${error || 'Não informado'}`,
  ].join('\n')
}
