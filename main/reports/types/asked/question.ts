import { calendarDay, wholeDate } from '../../../../common/dates'
import { textOf } from '../../../../common/fields'
import { isShiftTime } from '../../../../common/people/work-shifts'
import type { ReportRequest, ReportScope } from '../../../../common/reports/request'
import type { ReportFilterItem, ReportResult } from '../../../../common/reports/result'
import { saleSql } from '../../reading/scope'
import type { SalesQuery } from '../net-sales'

type Hours = { hourFrom: string; hourTo: string }

/** A question as it holds. */
export type Question = {
  scope: ReportScope
  request: ReportRequest
  /** On each day of the period; null for all of it. */
  hours: Hours | null
}

/** Somebody wrote these days and hours: they are refused where they make no sense, never replaced. */
export function questionOf(scope: ReportScope, request: ReportRequest): Question {
  const written = [request.dateFrom, request.dateTo].map(wholeDate).filter(Boolean)
  if (!written.every(calendarDay) || scope.start > scope.end) throw new Error('Período inválido.')
  return { scope, request, hours: hoursOf(request) }
}

function hoursOf(request: ReportRequest): Hours | null {
  const [hourFrom, hourTo] = [textOf(request.hourFrom), textOf(request.hourTo)]
  if (!hourFrom && !hourTo) return null
  if (!isShiftTime(hourFrom) || !isShiftTime(hourTo)) throw new Error('Horário inválido.')
  if (hourFrom > hourTo)
    throw new Error(
      `Horário inválido. Para atravessar a meia-noite, faça duas consultas: das ${hourFrom} às 23:59 e, no dia seguinte, das 00:00 às ${hourTo}.`,
    )
  return { hourFrom, hourTo }
}

/** What stands below the figures of every answer begins with the hours. */
export const hoursFilter = ({ hours }: Question): ReportFilterItem[] =>
  hours ? [{ label: 'Horário em cada dia', value: `${hours.hourFrom} até ${hours.hourTo}` }] : []

/** Its sales are those of its hours. */
export const askedSales = ({ hours }: Question, query: SalesQuery): SalesQuery =>
  hours
    ? {
        ...query,
        where: `${query.where ?? 'TRUE'} AND SUBSTR(${saleSql.time}, 1, 5) BETWEEN @hourFrom AND @hourTo`,
        values: { ...query.values, ...hours },
      }
    : query

type Sold = { created_at: string; id: number }

export const newestFirst = (one: Sold, other: Sold): number =>
  Number(one.created_at < other.created_at) - Number(one.created_at > other.created_at) || other.id - one.id

export const mostRecords = 30_000

/** Such an answer is never cut: who asks for all gets all, or hears that it is too much. */
export function refuseTooMany(records: number, otherwise = 'Reduza o período para consultar sem cortar resultados.') {
  if (records > mostRecords) throw new Error(`Mais de 30.000 registros. ${otherwise}`)
}

type Answer = Pick<ReportResult, 'columns' | 'rows' | 'sections' | 'selectedFilters'> & Partial<ReportResult>

export function answerOf({ summary = [], sections = [], ...answer }: Answer): ReportResult {
  const { rows } = answer
  refuseTooMany(sections.reduce((sum, section) => sum + section.rows.length, rows.length))
  return {
    ...answer,
    summary: [{ label: 'Registros', value: rows.length, type: 'number' }, ...summary],
    sections,
    printable: true,
  }
}
