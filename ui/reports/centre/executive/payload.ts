/*
 * Turns an overview into the payload of the executive report: summary figures, a table of the top
 * products, insights and a list of titled sections. Small helpers describe the columns by row key,
 * heading and type, and rows pass with all their fields, reworded only where a code would
 * otherwise be printed. Every section the overview allows is built, and the choice of the user
 * travels beside them as selectedSections.
 */
import type { Fields } from '../../../../common/fields'
import { allSales } from '../../../../common/reports/holds'
import type {
  ReportColumn,
  ReportExportPayload,
  ReportSection,
  ReportSummaryItem,
  ReportValueType,
} from '../../../../common/reports/result'
import type { StudioOverview } from '../../../../common/reports/studio'
import { changeText } from '../../../dashboard/words'
import { documentStatuses } from '../../../fiscal/documents/list/filters'
import { businessInsights } from '../insights'
import { monthlyLedger, monthText } from '../months'
import { isPartly } from '../words'

/**
 * These limits keep the long tables printable. The cut takes rows from the front, so the order in
 * which a list arrives decides what stays: of 700 entries the first 200 are shown. The summary by
 * month is made from the uncut ledger and so may add up to more than the entries listed.
 */
const mostSkus = 20
const mostEntries = 200
const mostMovements = 500

/**
 * Each of these helpers takes pairs of row key and heading: money(['target', 'Objetivo']) gives
 * one column with that key, that label and the type 'money'. They return lists, which the sections
 * spread one after another, so columns of different types stand in the order written. A misspelt
 * key is not caught by the types here.
 */
const money = (...columns: [key: string, label: string][]): ReportColumn[] => typed('money', columns)
const number = (...columns: [key: string, label: string][]): ReportColumn[] => typed('number', columns)
const percent = (...columns: [key: string, label: string][]): ReportColumn[] => typed('percent', columns)
const date = (...columns: [key: string, label: string][]): ReportColumn[] => typed('date', columns)
/**
 * Without a type the value is not declared as a number, a date or money. Some quantities and
 * counts go through here on purpose of their column, such as the stock before and after a
 * movement.
 */
const text = (...columns: [key: string, label: string][]): ReportColumn[] => typed(undefined, columns)
/**
 * Defined after the helpers that call it. That works because they reach for it only when called,
 * and no column is made while the module is still loading.
 */
const typed = (type: ReportValueType | undefined, columns: [string, string][]): ReportColumn[] =>
  columns.map(([key, label]) => ({ key, label, type }))

/**
 * The list is copied, so the section can be cut or sorted without disturbing the overview; the
 * rows in it are still the same objects.
 */
const section = (title: string, columns: ReportColumn[], rows: readonly Fields[]): ReportSection => ({
  title,
  columns,
  rows: [...rows],
})

/** Many shops know their goods by the barcode alone. */
const coded = <Row extends { sku: string; barcode: string }>(rows: readonly Row[]): Row[] =>
  rows.map(row => ({ ...row, sku: row.sku || row.barcode }))

/**
 * Anything but 'entry' is written as money going out.
 */
const direction = (value: string) => (value === 'entry' ? 'Entrada' : 'Saída')

/**
 * The order here is the order of the sections in the payload. A title is also the section's
 * identity: the dialog uses it as key and keeps it as the choice, so no two may be alike. Table
 * orders and sellers' goals are left out whole when the shop does not use them, while the other
 * sections stay even without rows.
 */
function sectionsOf(of: StudioOverview, timezone: string): ReportSection[] {
  // The three channel rows are read only once available is true; an overview without them carries
  // just that flag.
  const { orderChannels: channels, goals } = of
  return [
    ...(channels.available
      ? [
          section(
            'Vendas normais x mesas / comandas',
            [
              ...text(['label', 'Operação']),
              ...number(['orders', 'Pedidos']),
              ...money(['gross', 'Bruto'], ['revenue', 'Vendido'], ['averageTicket', 'Ticket'], ['profit', 'Lucro']),
            ],
            [channels.normal, channels.tables, channels.combined],
          ),
        ]
      : []),
    section(
      'Metas da loja',
      [
        ...text(['label', 'Meta']),
        ...money(['target', 'Objetivo'], ['actual', 'Realizado'], ['remaining', 'Falta']),
        ...percent(['progressPercent', '% concluída']),
        ...text(['reached', 'Batida']),
      ],
      goals.store.map(goal => ({ ...goal, reached: goal.reached ? 'Sim' : 'Não' })),
    ),
    ...(goals.vendorsEnabled
      ? [
          section(
            'Metas e bônus de vendedores',
            [
              ...text(['name', 'Vendedor']),
              ...number(['sale_count', 'Pedidos']),
              ...money(['total_sales', 'Vendido'], ['goal_amount', 'Meta']),
              ...percent(['goal_progress_percent', '% concluída']),
              ...money(['goal_bonus_due', 'Bônus']),
            ],
            goals.vendors,
          ),
        ]
      : []),
    section(
      'Formas de pagamento',
      [...text(['name', 'Forma'], ['sales', 'Pedidos']), ...money(['amount', 'Valor'], ['fees', 'Taxas'])],
      of.payments,
    ),
    section(
      'Comparativo de SKUs',
      [
        ...text(['name', 'Produto'], ['sku', 'SKU'], ['current_quantity', 'Qtd. atual']),
        ...money(['current_revenue', 'Atual'], ['previous_revenue', 'Anterior']),
        ...percent(['revenue_change_percent', 'Variação']),
      ],
      coded(of.skuComparison.slice(0, mostSkus)),
    ),
    section(
      'Clientes em alerta',
      [
        ...text(['customer_name', 'Cliente'], ['overdue_installments', 'Parcelas'], ['overdue_days', 'Dias em atraso']),
        ...money(['overdue_total', 'Vencido']),
      ],
      of.creditAlerts,
    ),
    section(
      'Documentos fiscais',
      [
        ...text(['document_type', 'Documento'], ['status', 'Status']),
        ...number(['count', 'Quantidade']),
        ...money(['total', 'Valor das vendas']),
      ],
      of.fiscal.rows.map(row => ({
        ...row,
        document_type: noteKind(row.document_type),
        status: noteStatus(row.status),
      })),
    ),
    section(
      'Contas a pagar e receber',
      [
        ...text(['type', 'Tipo'], ['description', 'Descrição'], ['person', 'Pessoa'], ['category', 'Categoria']),
        ...date(['due_date', 'Vencimento']),
        ...money(['open_balance', 'Saldo aberto']),
      ],
      of.accounts.rows.map(row => ({ ...row, type: accountType(row.type) })),
    ),
    section(
      'Resumo mensal de entradas e saídas',
      [
        ...text(['month', 'Mês']),
        ...number(['movements', 'Movimentos']),
        ...money(['entries', 'Entradas'], ['exits', 'Saídas'], ['balance', 'Saldo']),
      ],
      monthlyLedger(of.ledger, timezone).map(row => ({ ...row, month: monthText(row.month) })),
    ),
    section(
      'Entradas e saídas',
      [
        ...date(['occurred_at', 'Data']),
        ...text(
          ['direction', 'Movimento'],
          ['category', 'Categoria'],
          ['description', 'Motivo'],
          ['counterparty', 'Destino / cliente'],
        ),
        ...money(['amount', 'Valor']),
      ],
      of.ledger.slice(0, mostEntries).map(entry => ({ ...entry, direction: direction(entry.direction) })),
    ),
    section(
      'Lançamentos de estoque',
      [
        ...date(['created_at', 'Data']),
        ...text(
          ['product_name', 'Produto'],
          ['sku', 'SKU'],
          ['source_label', 'Origem'],
          ['quantity', 'Quantidade'],
          ['previous_stock', 'Antes'],
          ['new_stock', 'Depois'],
          ['reason', 'Motivo'],
          ['operator', 'Responsável'],
        ),
      ],
      coded(of.stockMovements.slice(0, mostMovements)),
    ),
  ]
}

/** What a bill is, in the words of a person. */
export const accountType = (type: string): string =>
  ({ payable: 'A pagar', receivable: 'A receber' })[type] ?? (type || 'Conta')

/** As far as a note has come; what is neither issued nor refused is still under way. */
export const noteStatus = (status: string): string =>
  documentStatuses.find(([known]) => known && known === status.toLowerCase())?.[1] ?? 'Pendente'

/**
 * Looks for the mark anywhere in the text, in capitals or not: '65' and 'NFCe' become 'NFC-e',
 * '55' and 'nfe' become 'NF-e'. A text with neither comes back unchanged, and so does one already
 * written with its hyphen.
 */
export const noteKind = (type: string): string =>
  /65|nfce/i.test(type) ? 'NFC-e' : /55|nfe/i.test(type) ? 'NF-e' : type

/**
 * The value stays a bare number and the type says how to read it. Money is the default, so counts
 * and percentages must name theirs.
 */
const figure = (
  label: string,
  value: number,
  type: ReportSummaryItem['type'] = 'money',
  hint?: string,
): ReportSummaryItem => ({ label, value, type, hint })

/** The whole of the business on a few pages: the summary and what sells most, then whatever was chosen of the rest. */
export function executiveReport(
  of: StudioOverview,
  selectedSections: string[] | undefined,
  timezone: string,
): ReportExportPayload {
  // The choice of sections goes out just as it came: undefined for all, an empty list for the
  // summary alone. Filtering the sections here would leave the dialog without the titles it takes
  // from this same payload. The note on this register's figures is the only filter set at this
  // point; the export puts the chosen filters before it.
  const { summary, fiscal, accounts, inventory } = of
  // Used as a hint under revenue and average ticket, the two figures that come with a change
  // against the period before.
  const against = (percent: number) => `${changeText(percent)} vs. período anterior`
  return {
    type: 'executive_intelligence',
    reportKind: 'executive',
    title: 'Central de inteligência do negócio',
    dateFrom: of.period.dateFrom,
    dateTo: of.period.dateTo,
    dataScopeLabel: of.dataScopeLabel,
    selectedFilters: isPartly(of)
      ? [{ label: 'Somente deste caixa', value: 'fiados, notas, despesas, desperdícios, entradas e saídas' }]
      : [],
    selectedSections,
    summary: [
      figure('Faturamento', summary.revenue, 'money', `${allSales} • ${against(summary.revenueChangePercent)}`),
      figure('Ticket médio', summary.averageTicket, 'money', against(summary.averageTicketChangePercent)),
      figure('Vendas / pedidos', summary.sales, 'number'),
      figure('Lucro real', summary.realProfit),
      figure('Margem real', summary.marginPercent, 'percent'),
      figure('Fiado gerado', summary.creditIssued),
      figure('Fiado recebido', summary.creditReceived),
      figure('Fiado vencido', summary.creditOverdue),
      figure('NF autorizadas', fiscal.authorized, 'number'),
      figure('Impostos', summary.taxes),
      figure('Despesas', summary.operatingExpenses),
      figure('Desperdícios', summary.waste),
      figure('Contas a pagar', accounts.payableOpen),
      figure('Contas a receber', accounts.receivableOpen),
      figure('SKUs ativos', inventory.skuCount, 'number'),
    ],
    columns: [
      ...text(['name', 'Produto / SKU'], ['sku', 'SKU']),
      ...number(['quantity', 'Quantidade']),
      ...money(['revenue', 'Faturamento'], ['profit', 'Lucro']),
    ],
    rows: coded(of.topProducts),
    insights: businessInsights(of).map(({ title, text }) => ({ title, text })),
    sections: sectionsOf(of, timezone),
  }
}
