/*
 * Gathers what sold best, the busiest hour, overdue credit and goods to restock, and puts them
 * into short Portuguese sentences. `performanceInsights` reads the figures, two of its queries
 * sharing one span and one condition, and hands them to `insightsOf`, which reads nothing itself
 * and only words what is there. The figures are returned beside the sentences.
 */
import { shiftDate } from '../../../common/dates'
import { currency } from '../../../common/money'
import type { Insight, PerformanceInsights } from '../../../common/reports/dashboard'
import { creditFigures } from '../../credit/summary/summary'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { purchaseFigures } from '../../stock/purchase-list/list'
import { saleSql } from '../reading/scope'
import { orderSql } from '../recognition'
import { sumOf } from './figures'

const daysBack = 30
/**
 * Needs the alias `s` and both named days in any query that uses it.
 */
const completed = `s.status = 'completed' AND ${saleSql.day} BETWEEN @from AND @to`

/** What the last 30 days tell whoever plans the next ones. Sales count as they were made, whatever came back since. */
export function performanceInsights(_request: object = {}): PerformanceInsights {
  const to = businessDate()
  // BETWEEN takes in both ends: on 31 March the span opens on 1 March.
  const days = { from: shiftDate(to, -daysBack), to }
  // The receipt of a debt lists what was paid of the goods: a third of a packet, which nobody bought on that day.
  const top = statement<PerformanceInsights['top'][number]>(
    state.db,
    `SELECT i.product_id, i.description AS name, SUM(i.quantity) AS quantity,
       ROUND(SUM(i.total / (1 + MAX(0, COALESCE(s.surcharge_percent, 0)) / 100)), 2) AS revenue
     FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${completed} AND ${orderSql()}
     GROUP BY i.product_id, i.description ORDER BY SUM(i.quantity) DESC, revenue DESC LIMIT 5`,
  ).all(days)
  // The first row is the peak: most sales, then most revenue. All hours are read because their
  // sums also give the count and revenue of the whole span.
  const hours = statement<Required<PerformanceInsights['peak']>>(
    state.db,
    `SELECT substr(${saleSql.time}, 1, 2) AS hour, COUNT(*) AS sales, ROUND(SUM(s.total), 2) AS revenue
     FROM sales s WHERE ${completed} GROUP BY 1 ORDER BY sales DESC, revenue DESC`,
  ).all(days)
  const count = sumOf(hours, 'sales')
  const revenue = sumOf(hours, 'revenue')
  const { totalItems, estimatedCost } = purchaseFigures()
  // Without sales `peak` is an empty object and the average 0, not NaN.
  const known = {
    top,
    peak: hours[0] ?? {},
    sales: { count, revenue, averageTicket: count && revenue / count },
    credits: creditFigures().totals,
    lowStock: totalItems,
  }
  return { ...known, insights: insightsOf(known, estimatedCost) }
}

/**
 * A sentence is added only where there is something to tell, in this fixed order. The cost comes
 * separately because it isn't part of what is returned.
 */
function insightsOf(
  { top: [best], peak, credits, lowStock }: Omit<PerformanceInsights, 'insights'>,
  estimatedCost: number,
): Insight[] {
  const insights: Insight[] = []
  if (best)
    insights.push({
      type: 'top',
      title: `${best.name} lidera as vendas`,
      text: `${amount(best.quantity)} unidade(s) vendidas nos últimos 30 dias, gerando ${currency(best.revenue)}.`,
    })
  // Hours are text, so midnight's '00' passes and only a missing hour is left out.
  if (peak.hour)
    insights.push({
      type: 'peak',
      title: `Pico de vendas por volta das ${peak.hour}h`,
      text: 'Concentre operadores, reposição e ações promocionais perto deste horário.',
    })
  if (lowStock)
    insights.push({
      type: 'stock',
      title: `${lowStock} produto(s) na lista de reposição`,
      text: `Custo estimado de ${currency(estimatedCost)} para recompor os níveis configurados.`,
    })
  if (credits.overdueCount)
    insights.push({
      type: 'credit',
      title: `${credits.overdueCount} parcela(s) de fiado vencida(s)`,
      text: `Há ${currency(credits.overdue)} aguardando cobrança. Abra Fiados / convênio para enviar lembretes pelo WhatsApp.`,
    })
  return insights
}

/**
 * Goods sold in fractions keep up to three decimals, with a comma: 0.25 becomes "0,25".
 */
const amount = (quantity: number) => quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })
