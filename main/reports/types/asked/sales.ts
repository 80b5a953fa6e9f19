/*
 * Lists the sales that the question selects, one row for each, with their sum as the headline. The
 * query, the period and the hours come from askedSales, and the rows are sorted here after
 * reading.
 */
import type { ReportResult } from '../../../../common/reports/result'
import { money, sumOf } from '../figures'
import { salesRows } from '../net-sales'
import { answerOf, askedSales, hoursFilter, newestFirst, type Question } from './question'

type Sale = { id: number; created_at: string; total: number }

/**
 * The label knows two cases: "completed" in upper or lower case is concluded, and any other status
 * that got through the selection is shown as on credit or not received.
 */
const columns = `s.id, s.number, s.customer_name, s.operator_name, s.created_at, s.business_date, s.business_time,
  s.status, s.total,
  CASE LOWER(s.status) WHEN 'completed' THEN 'Concluída' ELSE 'Fiado / não recebido' END AS status_label`

/** Every sale of the period and its hours, the newest first. */
export function salesAsked(question: Question): ReportResult {
  const sales = salesRows<Sale>(question.scope, askedSales(question, { columns }))
  return answerOf({
    columns: [
      { key: 'number', label: 'Venda' },
      { key: 'created_at', label: 'Data e hora', type: 'date' },
      { key: 'customer_name', label: 'Cliente' },
      { key: 'operator_name', label: 'Operador' },
      { key: 'status_label', label: 'Situação' },
      { key: 'total', label: 'Total vendido', type: 'money' },
    ],
    rows: sales.sort(newestFirst),
    summary: [money('Total das vendas', sumOf(sales, 'total'))],
    selectedFilters: hoursFilter(question),
  })
}
