/*
 * Builds the printable closing report of one day from two sources that count days differently.
 * Sales come from dailyReportData by their business date, while cash sessions come from closedOn
 * by the shop's date on which they were closed. A shift that crosses midnight can therefore stand
 * beside sales of another day. Everything is turned into rows of HTML and handed to
 * compactPrintHtml; nothing is stored.
 */
import { calendarDay, dayText, shiftDate } from '../../../common/dates'
import { currency, roundCurrency } from '../../../common/money'
import { allSales, paidAsMade } from '../../../common/reports/holds'
import { type CashSession, type CashSessionSummary, isReviewedClosing } from '../../../common/selling/cash'
import { escapeHtml } from '../../../common/text'
import { statement } from '../../database/statements'
import { businessDate, now } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { compactPrintHtml } from '../../reports/compact-print'
import { dailyReportData, saleBusinessDateSql } from '../../reports/daily'
import {
  amountRow,
  bold,
  center,
  companyName,
  countRow,
  grandRow,
  listOr,
  note,
  personRow,
  resultRows,
  section,
  smallRow,
  time,
  timezone,
} from '../../reports/report-rows'
import { cashSessionSummary } from '../summary'

/** A day that the calendar has. */
export function reportDate(requested: unknown): string {
  // Refuses an empty text and a date the calendar lacks, such as 2025-02-30. The callers go on
  // with the returned date, not with what was typed.
  const date = calendarDay(requested)
  if (!date) throw new Error('Escolha uma data válida para o relatório de fechamento.')
  return date
}

/** The day's sales, and the sessions of this computer that were closed on it. */
export function cashDayClosingReportHtml(requested: string): string {
  const date = reportDate(requested)
  // These totals cover the day's sales as a whole and are not worked out from the closings listed
  // further down.
  const { totals, methods, credit } = dailyReportData(date)
  const closings = closedOn(date)
  // Counted by the same business date as the sales above. COUNT gives a row even when nothing
  // fits, so the result is there to be read.
  const { cancelled } = statement<{ cancelled: number }>(
    state.db,
    `SELECT COUNT(*) AS cancelled FROM sales s
     WHERE s.status IN ('cancelled', 'refund_pending') AND ${saleBusinessDateSql} = ?`,
  ).get(date)!
  // Returns a list so that it can be spread into the report: a charge of 0 adds no row at all,
  // where a plain row would print a zero.
  const extra = (label: string, amount: number) => (amount > 0 ? [smallRow(label, `+ ${currency(amount)}`)] : [])

  // The order of this list is the order on the paper. Parts that may give no row or several are
  // spread into it.
  return compactPrintHtml(
    'FECHAMENTO DO DIA',
    [
      center(
        bold(companyName()),
        `${dayText(date)} • ${escapeHtml(timezone())}`,
        `<small>Dados registrados neste PDV • emissão ${time(now())}</small>`,
      ),
      section('VENDAS DO DIA'),
      countRow('Vendas concluídas', totals.sales),
      countRow('Canceladas / reembolso pendente', cancelled),
      amountRow('Faturamento bruto', totals.gross),
      amountRow('Acréscimos', totals.surcharges, '+ '),
      ...extra('↳ Frete / entrega', totals.freightCharges),
      ...extra('↳ Embalagem', totals.packagingCharges),
      ...extra('↳ Taxa de serviço', totals.serviceCharges),
      ...extra('↳ Outras taxas', totals.otherCharges),
      amountRow('Descontos', totals.discounts, '- '),
      grandRow('TOTAL VENDIDO', totals.revenue, allSales),
      section('FORMAS DE PAGAMENTO'),
      listOr(
        methods.map(row => amountRow(row.method_name || 'Outro', row.total, '', `${row.sales} venda(s)`)),
        'Sem recebimentos',
      ),
      section('FIADO / CONVÊNIO'),
      countRow('Novas contas', credit.count),
      amountRow('Total a receber', credit.totalDue),
      section('CAIXAS FECHADOS NESTA DATA'),
      ...(closings.length ? [note(`Vendas ${paidAsMade}`)] : []),
      listOr(closings.map(closingRows), 'Nenhum caixa fechado nesta data'),
      ...sums(closings),
      section('RESULTADO DAS VENDAS'),
      ...resultRows(totals),
      center(
        '<small>Os totais de venda usam a data comercial; os caixas acima usam a data do fechamento. Turnos podem atravessar a meia-noite.</small>',
      ),
    ].join('\n'),
  )
}

/** Closing times are in UTC, so a closing of the shop's day may carry the date beside it. */
function closedOn(date: string): CashSessionSummary[] {
  // Works in two steps. The query takes the day before, the day and the day after by their UTC
  // date, and the filter then keeps what the shop's own date confirms. A closing at 01:30 UTC on
  // 10 March, with the shop three hours behind, is fetched for both days but kept only for 9
  // March.
  return statement<CashSession>(
    state.db,
    `SELECT * FROM cash_sessions WHERE device_fingerprint = ? AND status = 'closed'
       AND SUBSTR(closed_at, 1, 10) BETWEEN ? AND ? ORDER BY closed_at, id`,
  )
    .all(deviceFingerprint(), shiftDate(date, -1), shiftDate(date, 1))
    .filter(({ closed_at }) => closed_at && businessDate(closed_at) === date)
    .map(({ id }) => cashSessionSummary(id)!)
}

function closingRows(summary: CashSessionSummary): string {
  const { session } = summary
  const row = personRow(
    session.operator_name || 'Operador',
    session.register_code || `Caixa #${session.id}`,
    summary.salesTotal,
    `${time(session.opened_at)} → ${time(session.closed_at)}`,
    `${summary.saleCount} venda(s) • ${reviewWords(session.review_status)}`,
  )
  // Falls back to the closing amount only when no reported cash is known. A reported 0 is a real
  // count and stays 0.
  const counted = summary.operatorReportedCash ?? session.closing_amount
  const drawer = `Gaveta: esperado ${currency(summary.drawerExpected)} • contado ${currency(counted)}`
  return `${row}\n${smallRow(drawer, `Dif. ${currency(summary.difference)}`)}`
}

function reviewWords(status: string | null): string {
  // Decides first, so a session without a status or still waiting for review does not get as far
  // as the wording for a finished one.
  if (!isReviewedClosing(status)) return 'aguardando conferência'
  return status?.toLowerCase() === 'divergent' ? 'conferido com divergência' : 'conferido'
}

/**
 * The figures of a summary that may be added up across sessions.
 */
type Summed =
  'openingAmount' | 'cashSupplies' | 'cashWithdrawals' | 'drawerExpected' | 'operatorReportedCash' | 'difference'

function sums(closings: CashSessionSummary[]): string[] {
  // A figure that is missing counts as 0, and each step is rounded to keep cents exact:
  // differences of -10.00 and 2.50 give -7.50. Without closings the sum is 0.
  const sum = (figure: Summed) => closings.reduce((total, summary) => roundCurrency(total + (summary[figure] ?? 0)), 0)
  // These rows are printed even on a day without closings, and then show zeros.
  return [
    countRow('Turnos encerrados', closings.length),
    amountRow('Fundo inicial dos turnos', sum('openingAmount')),
    amountRow('Suprimentos em dinheiro', sum('cashSupplies')),
    amountRow('Sangrias em dinheiro', sum('cashWithdrawals'), '- '),
    amountRow('Dinheiro esperado nas gavetas', sum('drawerExpected')),
    amountRow('Dinheiro informado no fechamento', sum('operatorReportedCash')),
    grandRow('DIFERENÇA DOS CAIXAS', sum('difference')),
  ]
}
