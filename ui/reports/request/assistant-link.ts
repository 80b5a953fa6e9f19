import type { Fields } from '../../../common/fields'
import { isRecord, parsed } from '../../../common/json'
import type { ReportChoice } from '../../../common/reports/catalogue'
import { isCalendarDate } from '../../shell/words/dates'
import type { ReportQuestion } from '../store'

const longestLink = 2000
const groupings = ['product', 'supplier', 'size', 'collection']

/** What a link of the assistant asks for. It may have been written by anybody: everything in it is checked. */
export function parseAssistantReportLink(text: unknown, catalog: readonly ReportChoice[]): ReportQuestion {
  const link: unknown = typeof text === 'string' && text.length <= longestLink ? parsed(text) : undefined
  if (!isRecord(link)) throw new Error('Link de relatório inválido.')
  const { type, dateFrom, dateTo, search, entityId, groupBy } = link as Fields
  if (
    typeof type !== 'string' ||
    !catalog.some(entry => entry.type === type) ||
    !isCalendarDate(dateFrom) ||
    !isCalendarDate(dateTo) ||
    String(dateFrom) > String(dateTo)
  )
    throw new Error('Relatório ou período indisponível nesta operação.')
  return {
    type,
    dateFrom: String(dateFrom),
    dateTo: String(dateTo),
    search: typeof search === 'string' ? search.slice(0, 160) : '',
    entityId: Number.isSafeInteger(entityId) && Number(entityId) > 0 ? Number(entityId) : 0,
    groupBy: groupings.find(grouping => grouping === groupBy) ?? 'product',
    hourFrom: '',
    hourTo: '',
  }
}
