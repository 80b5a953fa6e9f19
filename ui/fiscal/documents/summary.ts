import type { Fields } from '../../../common/fields'
import { firstFilled } from '../../../common/fiscal/credentials'
import {
  documentTypeOf,
  fiscalDocumentCStat,
  fiscalDocumentError,
  hasFiscalProblem,
  readableText,
  statusOf,
} from '../../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../../common/fiscal/rejections'
import { currency } from '../../../common/money'
import { formatDate } from '../../shell/words/dates'
import { formatDocument } from '../../shell/words/formats'
import { type Document, figuresOf } from './document'
import type { Filters } from './list/filters'

const mostProblems = 30

/** A page of documents as a text for the accountant. */
export function accountantSummaryText(
  documents: readonly Document[],
  { total, filters, config }: { total: number; filters: Filters; config: Fields },
): string {
  const { dateFrom, dateTo } = filters
  const figures = figuresOf(documents)
  const problems = documents.filter(hasFiscalProblem).slice(0, mostProblems)
  const period =
    dateFrom || dateTo
      ? `${dateFrom ? formatDate(dateFrom) : 'início'} até ${dateTo ? formatDate(dateTo) : 'hoje'}`
      : 'todo o histórico'
  return [
    'RESUMO FISCAL PARA O CONTADOR — QUORVOONLINE',
    `Empresa: ${firstFilled(config, 'legalName', 'tradeName') || 'Empresa não informada'}`,
    `CNPJ: ${formatDocument(firstFilled(config, 'document', 'cnpj'))}`,
    `Período: ${period}`,
    `Total encontrado: ${total}`,
    `Nesta página: ${documents.length} documento(s)`,
    `Autorizados nesta página: ${figures.authorized}`,
    `Cancelados nesta página: ${figures.cancelled}`,
    `Com pendência/erro nesta página: ${figures.problems}`,
    `Valor exibido nesta página: ${currency(figures.value)}`,
    ...(problems.length ? ['', 'PENDÊNCIAS:', ...problems.map(problemLine)] : []),
  ].join('\n')
}

function problemLine(document: Document, at: number): string {
  const code = fiscalDocumentCStat(document)
  const number = readableText(document.number) || 'sem número'
  const reason = fiscalRejectionMessage(fiscalDocumentError(document) || statusOf(document))
  return `${at + 1}. ${documentTypeOf(document).toUpperCase()} ${number}: ${code && `cStat ${code} — `}${reason}`
}
