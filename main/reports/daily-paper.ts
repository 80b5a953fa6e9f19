/*
 * Lays the figures of one day out as HTML rows for a narrow receipt. The data is read once, then
 * each section turns its part of it into rows, which are joined and wrapped by compactPrintHtml.
 * Company name and reach are escaped here, as center passes its text on unchanged; product names
 * go to the row helpers raw and come out escaped.
 */
import { dayText } from '../../common/dates'
import { currency } from '../../common/money'
import { onFirstUse } from '../../common/on-first-use'
import { allSales } from '../../common/reports/holds'
import { escapeHtml } from '../../common/text'
import { ownReach } from '../computer/register'
import { getSetting } from '../frame/settings'
import { compactPrintHtml } from './compact-print'
import { dailyReportData } from './daily'
import { amountRow, center, countRow, listOr, resultRows, rowOf, section, smallRow } from './report-rows'

/**
 * Shows up to three decimals and no needless zeros: 1 gives 1, and 0.125 gives 0,125.
 */
const amounts = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))

/** How a day went, for the receipt printer. */
export function dailyReportHtml(requested?: string): string {
  const { date, totals, methods, origins, products, hours, credit } = dailyReportData(requested)
  // A list of one row or of none, so that spreading it leaves no gap: freight of 10 gives a row
  // with + R$ 10,00, packaging of 0 gives no row at all.
  const charged = (label: string, amount: number) => (amount > 0 ? [smallRow(label, `+ ${currency(amount)}`)] : [])
  // The hours come with the most sales first, so the first one is the peak. On a day without sales
  // it is undefined, and the row shows a dash.
  const [peak] = hours
  return compactPrintHtml(
    'RELATÓRIO DIÁRIO',
    [
      center(dayText(date), escapeHtml(getSetting('company_name') || 'Minha Empresa'), escapeHtml(ownReach())),
      section('RESUMO FINANCEIRO'),
      countRow('Vendas concluídas', totals.sales),
      amountRow('Faturamento bruto', totals.gross),
      amountRow('Acréscimos cobrados', totals.surcharges, '+ '),
      ...charged('↳ Frete / entrega', totals.freightCharges),
      ...charged('↳ Embalagem', totals.packagingCharges),
      ...charged('↳ Taxa de serviço', totals.serviceCharges),
      ...charged('↳ Outras taxas', totals.otherCharges),
      amountRow('Descontos concedidos', totals.discounts, '- '),
      amountRow('Total vendido', totals.revenue, '', allSales),
      ...resultRows(totals),
      amountRow('Ticket médio', totals.averageTicket),
      section('FORMAS DE PAGAMENTO'),
      listOr(
        methods.map(({ method_name, total }) => amountRow(method_name, total)),
        'Sem vendas',
      ),
      section('ORIGEM DAS VENDAS'),
      listOr(
        origins.map(({ origin, sales, total, net }) =>
          amountRow(
            origin === 'mobile' ? 'Caixa móvel / celular' : 'PDV Windows / computador',
            total,
            '',
            `${sales} venda(s) • líquido ${currency(net)}`,
          ),
        ),
        'Sem vendas',
      ),
      section('PRODUTOS MAIS VENDIDOS'),
      listOr(
        products.map(({ name, quantity, revenue }, at) =>
          amountRow(`${at + 1}. ${name}`, revenue, '', `${amounts().format(quantity)} un.`),
        ),
        'Sem produtos',
      ),
      section('HORÁRIO DE PICO'),
      rowOf('row', 'Faixa com mais vendas', peak ? `${peak.hour}h (${peak.sales})` : '—'),
      section('FIADO / CONVÊNIO'),
      countRow('Novas contas', credit.count),
      amountRow('Total a receber', credit.totalDue),
    ].join('\n'),
  )
}
