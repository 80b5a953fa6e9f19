import type { Fields } from '../../common/fields'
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
} from '../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../common/fiscal/rejections'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { formatDate } from '../shell/tables/dates'
import { formatDocument } from '../shell/tables/formats'
import { statusLabel } from '../shell/tables/sale/labels'

export async function copyFiscalText(text: unknown, confirmation = 'Informação copiada.'): Promise<void> {
  const copied = readableText(text)
  if (!copied) return notify('Não há conteúdo disponível para copiar.', 'warning')
  try {
    await rendererApi.invoke('clipboard:write', { text: copied })
    notify(confirmation)
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível copiar.'), 'error')
  }
}

/** All that support or an accountant asks about a document that was refused. */
export function fiscalErrorReport(record: Fields, error: unknown = fiscalDocumentError(record)): string {
  const first = (...names: string[]) => names.map(name => readableText(record[name])).find(Boolean) ?? ''
  const optional = (label: string, value: string) => (value ? [`${label}: ${value}`] : [])
  const person = partyDocumentOf(record)
  const issued = issueDateOf(record)
  const said = readableText(error)
  return [
    'ERRO FISCAL — QUORVOONLINE',
    `Documento: ${documentTypeOf(record).toUpperCase() || 'NOTA'} ${first('number', 'sale_number') || 'sem número'} / série ${first('series') || '—'}`,
    ...optional('ID do documento', first('id')),
    ...optional('Venda', first('sale_id', 'saleId') && first('sale_number', 'sale_id', 'saleId')),
    `Status: ${statusLabel(statusOf(record) || 'error')}`,
    ...optional('Código SEFAZ (cStat)', fiscalDocumentCStat(record)),
    ...optional('ID da requisição', fiscalRequestId(record)),
    `Data: ${formatDate(issued)}`,
    `Cliente/fornecedor: ${partyNameOf(record)}${person && ` — ${formatDocument(person)}`}`,
    `Chave: ${accessKeyOf(record) || 'ainda não gerada'}`,
    '',
    `Orientação: ${fiscalRejectionMessage(said)}`,
    '',
    `Erro técnico: ${said || 'Não informado'}`,
  ].join('\n')
}
