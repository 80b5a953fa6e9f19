/*
 * Shows the drawers opened in a period with their sales, costs, profit and the result of counting.
 * The sessions are read in full, but only the newest ones are turned into rows, since each row
 * asks for a summary of its own. The money figures are therefore sums of the listed rows, while
 * the two counts of drawers cover the whole period. rowOf decides for each session between the
 * computed summary and the stored closing values.
 */
import { paidAsMade } from '../../../../common/reports/holds'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import type { CashSession } from '../../../../common/selling/cash'
import { cashSessionSummary } from '../../../cash/summary'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { sessionScope, withoutLists } from '../../reading/scope'
import { shiftHours, shiftLabel } from '../../shift-texts'
import { money, shownOf, sumOf } from '../figures'

/**
 * Also bounds how many times cashSessionSummary runs for one report.
 */
const mostSessions = 300

/** Each drawer that was opened in the period, with what went through it and what was counted. */
export function cashReport(scope: ReportScope): ReportResult {
  const { where, values } = sessionScope(withoutLists(scope))
  const opened = statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions cs WHERE cs.opened_at >= @from AND cs.opened_at < @until AND ${where} ORDER BY cs.id DESC`,
  ).all(values)
  // The cut comes before rowOf, so no summary is computed for a drawer that is not listed.
  const rows = opened.slice(0, mostSessions).map(rowOf)
  // Summed ahead because its headline appears only when it is above zero.
  const additionalCosts = sumOf(rows, 'additionalCosts')
  // With 450 drawers opened, "Caixas" says 450 but the sums cover the 300 listed, hence 'shown' in
  // the note at the end. Differences are added with their signs: 5 missing in one drawer and 5 too
  // much in another give 0.
  return {
    summary: [
      { label: 'Caixas', value: opened.length },
      { label: 'Abertos agora', value: opened.filter(({ status }) => status === 'open').length },
      { label: 'Vendas', value: sumOf(rows, 'saleCount') },
      money('Faturamento bruto', sumOf(rows, 'grossTotal')),
      money('Acréscimos', sumOf(rows, 'surcharges')),
      money('Descontos', sumOf(rows, 'discounts')),
      money('Total vendido', sumOf(rows, 'totalSales'), paidAsMade),
      money('Troco entregue', sumOf(rows, 'cashChange')),
      money('Custo dos produtos', sumOf(rows, 'productCost')),
      ...(additionalCosts > 0 ? [money('Custos adicionais dos produtos', additionalCosts)] : []),
      money('Taxas', sumOf(rows, 'paymentFees')),
      money('Impostos', sumOf(rows, 'taxTotal')),
      money('Receita líquida', sumOf(rows, 'netRevenue')),
      money('Lucro líquido', sumOf(rows, 'netProfit')),
      money('Diferenças da gaveta', sumOf(rows, 'difference')),
    ],
    columns: [
      { key: 'operator', label: 'Operador' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'schedule', label: 'Horário' },
      { key: 'opened_at', label: 'Abertura', type: 'date' },
      { key: 'closed_at', label: 'Fechamento', type: 'date' },
      { key: 'grossTotal', label: 'Bruto', type: 'money' },
      { key: 'surcharges', label: 'Acréscimos', type: 'money' },
      { key: 'discounts', label: 'Descontos', type: 'money' },
      { key: 'totalSales', label: 'Total vendido', type: 'money' },
      { key: 'cashSales', label: 'Dinheiro', type: 'money' },
      { key: 'cashChange', label: 'Troco', type: 'money' },
      { key: 'productCost', label: 'Custo', type: 'money' },
      { key: 'paymentFees', label: 'Taxas', type: 'money' },
      { key: 'taxTotal', label: 'Impostos', type: 'money' },
      { key: 'netRevenue', label: 'Receita líquida', type: 'money' },
      { key: 'netProfit', label: 'Lucro líquido', type: 'money' },
      { key: 'expected', label: 'Gaveta esperada', type: 'money' },
      { key: 'closing_amount', label: 'Contado', type: 'money' },
      { key: 'difference', label: 'Diferença', type: 'money' },
      { key: 'review_status', label: 'Conferência', type: 'cash_status' },
    ],
    rows,
    selectedFilters: shownOf(rows.length, opened.length, 'caixas', 'shown'),
  }
}

/**
 * One list serves both the type below and the copying in rowOf, and as const keeps its names as
 * literals for that. A figure added here reaches the rows; it still needs its own column or
 * headline to be seen.
 */
const figures = [
  'grossTotal',
  'surcharges',
  'discounts',
  'totalSales',
  'cashSales',
  'cashChange',
  'productCost',
  'additionalCosts',
  'paymentFees',
  'taxTotal',
  'netRevenue',
  'netProfit',
  'saleCount',
] as const
/**
 * Null means that nothing is known, which is not the same as zero. sumOf counts null as 0, so such
 * a drawer adds nothing to the totals.
 */
type Figures = { [figure in (typeof figures)[number]]: number | null }

function rowOf(session: CashSession) {
  // Of a drawer of another computer only what was stored at its closing is known.
  const summary = cashSessionSummary(session.id)
  // A session without a shift is treated as a morning one. Its own hours are used only if both
  // ends are stored, as in "08:00–14:00"; with one of them missing the usual hours of the shift
  // are shown.
  const { work_shift, shift_start, shift_end } = session
  // For expected and difference the choice depends on whether there is a summary, not on whether
  // its value is null. A null in an existing summary thus stays null and is not replaced by the
  // stored amount.
  return {
    id: session.id,
    operator: session.operator_name,
    work_shift_label: shiftLabel(work_shift || 'morning'),
    schedule: shift_start && shift_end ? `${shift_start}–${shift_end}` : shiftHours(work_shift || 'morning'),
    opened_at: session.opened_at,
    closed_at: session.closed_at,
    ...(Object.fromEntries(figures.map(figure => [figure, summary?.[figure] ?? null])) as Figures),
    expected: summary ? summary.expected : session.expected_amount,
    closing_amount: session.closing_amount,
    difference: summary ? summary.difference : session.difference,
    review_status: session.review_status,
  }
}
