/*
 * Checks a report plan against the calendar, the clock and the catalogue, and returns a copy that
 * carries its errors and warnings. An error keeps the plan from being opened, while a warning is
 * shown beside it and blocks nothing. The set of reports with hours serves twice: here to refuse
 * hours, and on a change of type to clear them.
 */
import { isShiftTime } from '../../../common/people/work-shifts'
import type { ReportChoice } from '../../../common/reports/catalogue'
import { isCurrent } from '../../../common/reports/types'
import { isCalendarDate } from '../../shell/words/dates'
import type { ReportRequestPlan } from './plan'

const withHours = new Set([
  'smart_sales',
  'smart_best',
  'smart_least',
  'smart_product',
  'smart_customers',
  'smart_supplier',
  'products_sold_advanced',
  'suppliers_sold',
  'fashion_grade_sales',
  'fashion_collection_sales',
])
export const takesHours = (type: string): boolean => withHours.has(type)

/** The product or the supplier that a report is about has to be known. */
export const needsRecord = (type: string): boolean => type === 'smart_product' || type === 'smart_supplier'

/**
 * Several may come at once, in this order; the date checks give one at most, and so do the two on
 * the form and order of the hours.
 */
function* errorsOf(plan: ReportRequestPlan, catalog: readonly ReportChoice[]): Generator<string> {
  const { type, dateFrom, dateTo, hourFrom, hourTo, today } = plan
  if (!isCalendarDate(dateFrom) || !isCalendarDate(dateTo)) yield 'Informe datas válidas.'
  else if (dateFrom > dateTo) yield 'A data inicial deve vir antes da data final.'
  // One hour alone is enough to be checked, since a range needs both ends. They compare as text:
  // 14:00 to 14:00 passes, 22:00 to 02:00 doesn't.
  if (hourFrom || hourTo) {
    if (!isShiftTime(hourFrom) || !isShiftTime(hourTo)) yield 'Informe início e fim entre 00:00 e 23:59.'
    else if (hourFrom > hourTo) yield 'Divida horários que atravessam a meia-noite em duas consultas.'
    if (type && !takesHours(type))
      yield 'Este relatório não oferece recorte por horário. Remova os horários ou escolha vendas por data e horário.'
  }
  if (type && !catalog.some(entry => entry.type === type)) yield 'Relatório indisponível nesta conta.'
  // Skipped while the shop's day is unknown, as there is nothing yet to compare with.
  if (type === 'inventory_balance' && today && (dateFrom !== today || dateTo !== today))
    yield 'O balanço mostra o estoque atual. Não há posição histórica completa garantida. Ajuste as datas para hoje ou consulte a ficha do produto e suas movimentações.'
}

/** The plan with what speaks against it, and what one should know. */
export function validateReportRequest(plan: ReportRequestPlan, catalog: readonly ReportChoice[]): ReportRequestPlan {
  const notes = isCurrent(plan.type)
    ? ['Este relatório consulta a situação atual dos cadastros. As datas não representam uma posição histórica.']
    : []
  // The Set drops a sentence that the plan already carries, so validating a plan twice doesn't
  // repeat its notes.
  return {
    ...plan,
    errors: [...new Set([...plan.errors, ...errorsOf(plan, catalog)])],
    warnings: [...new Set([...plan.warnings, ...notes])],
  }
}
