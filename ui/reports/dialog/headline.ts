import { numberOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { ReportResult, ReportSummaryItem } from '../../../common/reports/result'
import type { ReportQuestion } from '../store'

/** The figure that answers the question, where it isn't what was sold. */
const answers: Record<string, string> = {
  peak_hours: 'Horário de pico',
  cash_movements: 'Sangrias / saídas',
  finance: 'Saldo realizado',
  inventory_balance: 'Valor total de venda',
  orders: 'Total concluído',
}

/** These tell only how many they found. Their lists are never cut, so that what they add up to is the answer. */
const summed: Record<string, string> = {
  smart_product: 'revenue',
  smart_customers: 'total',
  smart_supplier: 'revenue',
  smart_best: 'revenue',
  smart_least: 'revenue',
}

function sumOf(type: string, { columns, rows }: ReportResult): ReportSummaryItem | undefined {
  const column = columns.find(({ key }) => Object.hasOwn(summed, type) && key === summed[type])
  if (!column) return undefined
  const value = roundCurrency(rows.reduce((sum, row) => sum + numberOf(row[column.key]), 0))
  return { label: column.label, value, type: 'money' }
}

/** One indicator answers, a second one says how good that is, the rest can be read beside the table. */
export function headlineOf(type: string, result: ReportResult) {
  const { summary } = result
  const named = (label: string | undefined) => summary.find(item => item.label === label)
  const answer =
    named(Object.hasOwn(answers, type) ? answers[type] : 'Total vendido') ??
    sumOf(type, result) ??
    summary.find(item => item.type === 'money') ??
    summary[0]
  const others = summary.filter(item => item !== answer)
  const beside =
    others.findLast(({ label }) => /lucro/i.test(label)) ??
    others.find(({ label }) => /variação|vencido/i.test(label)) ??
    others[0]
  const rest = others.filter(item => item !== beside)
  // What a shop doesn't have comes last.
  return { answer, beside, others: [...rest.filter(item => item.value), ...rest.filter(item => !item.value)] }
}

/** What a written question asked beside days and people, as it goes on after the name of the figure. */
export function questionWords(question: ReportQuestion | null): string {
  const { type, search, hourFrom, hourTo } = question ?? {}
  const about = type === 'smart_product' || type === 'smart_supplier' ? search : ''
  return [about && ` de ${about}`, hourFrom && ` das ${hourFrom} às ${hourTo}`].filter(Boolean).join('')
}
