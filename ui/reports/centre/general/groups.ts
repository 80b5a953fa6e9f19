/*
 * Holds the choices of the consolidated report: the ways to break it down and the groups that can
 * be ticked, with their wording. GeneralFields draws its controls from these lists and
 * buildGeneralReport walks generalGroups for the summary, so a group's place sets the order of
 * both the boxes and the figures. Products and suppliers bring no figures; they add lists to the
 * report's detail.
 */
import type { ReportSummaryItem } from '../../../../common/reports/result'
import type { StudioSummary } from '../../../../common/reports/studio'

/**
 * A new key also needs an entry in generalGroups to be offered; its day columns and detail lists
 * are tied to it separately in build.ts.
 */
export type GeneralGroup = 'sales' | 'profit' | 'cash' | 'credit' | 'products' | 'suppliers'

/**
 * The const assertion keeps the values as literals instead of plain strings.
 */
export const generalModes = [
  { value: 'combined', label: 'Por dia' },
  { value: 'cashflow', label: 'Entradas e saídas' },
  { value: 'cash', label: 'Por caixa' },
  { value: 'operator', label: 'Por funcionário' },
] as const

/**
 * The key has to be a field of the summary, which the compiler checks. Without a type the figure
 * is money: ['Faturamento', 'revenue'] ends as that label, the value of summary.revenue and the
 * type 'money'.
 */
type Figure = [label: string, key: keyof StudioSummary, type?: ReportSummaryItem['type']]

/** What can be put together, in the order in which it is shown, each with the figures that it brings. */
export const generalGroups: { key: GeneralGroup; label: string; hint: string; figures: Figure[] }[] = [
  {
    key: 'sales',
    label: 'Vendas',
    hint: 'Faturamento, ticket e quantidade',
    figures: [
      ['Vendas concluídas', 'sales', 'number'],
      ['Faturamento', 'revenue'],
      ['Ticket médio', 'averageTicket'],
      ['Comparação com período anterior', 'revenueChangePercent', 'percent'],
    ],
  },
  {
    key: 'profit',
    label: 'Custos e lucro',
    hint: 'Custo, taxas, impostos e margem',
    figures: [
      ['Custo dos produtos', 'productCost'],
      ['Taxas de pagamento', 'paymentFees'],
      ['Impostos', 'taxes'],
      ['Despesas', 'operatingExpenses'],
      ['Desperdícios', 'waste'],
      ['Lucro líquido estimado', 'realProfit'],
      ['Margem líquida', 'marginPercent', 'percent'],
    ],
  },
  {
    key: 'cash',
    label: 'Caixa',
    hint: 'Sangrias, suprimentos e saldos',
    figures: [
      ['Sangrias', 'withdrawals'],
      ['Suprimentos', 'supplies'],
      ['Total de entradas', 'totalIn'],
      ['Total de saídas', 'totalOut'],
      ['Saldo das movimentações', 'balance'],
    ],
  },
  {
    key: 'credit',
    label: 'Fiados e carnês',
    hint: 'Gerado, recebido, aberto e vencido',
    figures: [
      ['Fiado/carnê gerado', 'creditIssued'],
      ['Fiado/carnê recebido', 'creditReceived'],
      ['Saldo em aberto', 'creditOpen'],
      ['Saldo vencido', 'creditOverdue'],
    ],
  },
  { key: 'products', label: 'Produtos', hint: 'Mais vendidos e mais lucrativos', figures: [] },
  { key: 'suppliers', label: 'Fornecedores', hint: 'Faturamento e lucro por fornecedor', figures: [] },
]
