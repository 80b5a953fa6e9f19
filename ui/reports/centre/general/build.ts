/*
 * Turns the shop's overview into the consolidated report: summary figures, a table, chart rows and
 * detail lists. The ticked groups decide the figures and the lists, while the mode decides which
 * rows tableOf puts in the table; only the day-by-day table heeds the groups as well. Nothing is
 * fetched here, so the overview must already hold the ledger rows that the mode needs.
 */
import type { ReportColumn, ReportFilterItem, ReportResult, ReportValueType } from '../../../../common/reports/result'
import type { StudioOverview } from '../../../../common/reports/studio'
import type { ReportsState } from '../../store'
import { isPartly } from '../words'
import { type GeneralGroup, generalGroups } from './groups'

/**
 * Narrowed to two fields, so askGeneralReport can pass the whole state and another caller a plain
 * object.
 */
type Chosen = Pick<ReportsState, 'generalMode' | 'generalGroups'>

/** What stands above the table of the consolidated report. */
export type GeneralDetail = Pick<
  StudioOverview,
  'topProducts' | 'topSuppliers' | 'payments' | 'peakHours' | 'ledger' | 'sessionBalances'
>
/**
 * The mode travels with the result, so it still tells how the rows were broken down after the
 * choice in the store has changed.
 */
export type GeneralResult = ReportResult & { generalMode: Chosen['generalMode']; detail: GeneralDetail }

const column = (key: string, label: string, type?: ReportValueType): ReportColumn => ({ key, label, type })

const earned = [
  column('revenue', 'Faturamento', 'money'),
  column('cost', 'Custo', 'money'),
  column('profit', 'Lucro', 'money'),
]

/**
 * A list of pairs fixes the order of the columns, whatever order the groups were ticked in.
 * Products and suppliers have no entry: with those alone the daily table has just its date column.
 */
const dayColumns: [GeneralGroup, ReportColumn[]][] = [
  ['sales', [column('sales', 'Vendas', 'number'), column('revenue', 'Faturamento', 'money')]],
  [
    'profit',
    [
      column('productCost', 'Custo', 'money'),
      column('fees', 'Taxas', 'money'),
      column('taxes', 'Impostos', 'money'),
      column('profit', 'Lucro', 'money'),
    ],
  ],
  ['cash', [column('withdrawals', 'Sangrias', 'money'), column('supplies', 'Suprimentos', 'money')]],
  ['credit', [column('creditIssued', 'Fiado gerado', 'money'), column('creditReceived', 'Fiado recebido', 'money')]],
]

const statement = [
  column('occurred_at', 'Data e hora', 'date'),
  // In sight, however long the words beside it are.
  column('amount', 'Valor', 'money'),
  column('direction_label', 'Movimento'),
  column('category', 'Categoria / motivo'),
  column('description', 'Descrição'),
  column('counterparty', 'Destino / cliente'),
  column('payment_method', 'Pagamento'),
  column('cash_label', 'Caixa'),
  column('operator', 'Responsável'),
]

/**
 * Whatever isn't 'entry' counts as money going out.
 */
const directionText = (direction: string): string => (direction === 'entry' ? 'ENTRADA' : 'SAÍDA')

function tableOf(overview: StudioOverview, { generalMode, generalGroups }: Chosen): Pick<ReportResult, 'columns' | 'rows'> {
  switch (generalMode) {
    // The statement has a column for direction_label, which the entries lack, so each is copied
    // with that key added and the overview's own entries stay unchanged.
    case 'cashflow':
      return {
        columns: statement,
        rows: overview.ledger.map(entry => ({ ...entry, direction_label: directionText(entry.direction) })),
      }
    case 'cash':
      return {
        columns: [column('name', 'Caixa'), column('sessions', 'Sessões', 'number'), column('sales', 'Vendas', 'number'), ...earned],
        rows: overview.cashGroups,
      }
    case 'operator':
      return {
        columns: [column('name', 'Funcionário'), column('sales', 'Vendas', 'number'), ...earned],
        rows: overview.operatorGroups,
      }
    // Serves 'combined'. With 'sales' and 'cash' ticked the columns are date, sales, revenue,
    // withdrawals and supplies; the rows are passed whole.
    default:
      return {
        columns: [
          column('date', 'Data', 'date'),
          ...dayColumns.flatMap(([group, columns]) => (generalGroups.includes(group) ? columns : [])),
        ],
        rows: overview.trend,
      }
  }
}

function ofThisRegister(overview: StudioOverview, chosen: readonly string[]): ReportFilterItem[] {
  if (!isPartly(overview)) return []
  // An unticked group leaves false in this list, which the flatMap below drops.
  const figures = [chosen.includes('cash') && 'Sangrias e suprimentos', chosen.includes('credit') && 'Fiados']
  return figures.flatMap(label => (label ? [{ label, value: 'Somente o registrado neste caixa.' }] : []))
}

/** The groups that are ticked, as one report. */
export function buildGeneralReport(overview: StudioOverview, chosen: Chosen): GeneralResult {
  const has = (group: GeneralGroup) => chosen.generalGroups.includes(group)
  // An unticked group gives an empty list, not a missing field, so detail has the same shape
  // whatever is chosen.
  const only = <Row>(group: GeneralGroup, rows: Row[]): Row[] => (has(group) ? rows : [])
  const { summary, dataScopeLabel } = overview
  // A figure without a type is money, and one that is missing or not a number becomes 0. The chart
  // gets the daily trend in every mode.
  return {
    summary: generalGroups
      .filter(({ key }) => has(key))
      .flatMap(({ figures }) => figures)
      .map(([label, key, type = 'money']) => ({ label, value: Number(summary[key]) || 0, type })),
    ...tableOf(overview, chosen),
    chartSeries: overview.trend,
    dataScopeLabel,
    selectedFilters: ofThisRegister(overview, chosen.generalGroups),
    generalMode: chosen.generalMode,
    detail: {
      topProducts: only('products', overview.topProducts),
      topSuppliers: only('suppliers', overview.topSuppliers),
      payments: only('sales', overview.payments),
      peakHours: only('sales', overview.peakHours),
      ledger: only('cash', overview.ledger),
      sessionBalances: only('cash', overview.sessionBalances),
    },
  }
}
