import { mondayOf, shiftDate } from '../../../common/dates'
import { presetDays } from '../frame/period'
import type { PeriodPreset } from '../store'

/** By which words a report is recognised; the first that fits wins. Each may begin a word, and go on in it. */
export const reportKeywords: readonly (readonly [type: string, ...words: string[]])[] = [
  ['general_complete', 'relatorio geral', 'semanal de tudo', 'tudo da semana', 'completo da loja', 'geral da semana'],
  ['smart_employees', 'funcionarios ativos', 'funcionarios inativos', 'equipe ativa', 'funcionarios cadastrados'],
  ['smart_customers', 'clientes que mais compr', 'melhores clientes', 'ranking de clientes', 'clientes mais compr'],
  ['smart_dormant', 'sem vender', 'sem venda', 'nao vendem', 'nao vende', 'parados', 'encalhados'],
  ['smart_least', 'menos vende', 'menos vendido', 'baixo giro'],
  ['smart_best', 'mais vende', 'mais vendido'],
  ['smart_supplier', 'produtos do fornecedor', 'produtos de fornecedor', 'produtos por fornecedor'],
  ['smart_product', 'ficha do produto', 'ficha completa', 'relatorio do produto', 'completo do produto'],
  ['inventory_balance', 'estoque', 'balanco'],
  ['suppliers_sold', 'fornecedor vendido', 'vendas por fornecedor'],
  ['credit', 'fiado', 'divida', 'acordo', 'carne', 'devendo', 'me deve'],
  // Not the beginning of a name, nor the middle of Andreia's.
  ['finance', 'financeiro', 'dre\\b', 'despesas', 'contas a'],
  ['sales', 'vendas', 'lucratividade', 'quanto vend', 'faturamento', 'lucro'],
  ['cash_movements', 'sangria', 'movimentacoes'],
  ['cash', 'pagamentos', 'fechamento'],
  ['shifts', 'turnos'],
  ['operators', 'desempenho dos funcionarios', 'operadores'],
  ['vendors', 'comissoes', 'vendedores'],
  ['customers', 'clientes', 'relacionamento'],
  ['orders', 'pedidos', 'atendimentos'],
  ['daily', 'resumo operacional', 'resumo do dia'],
  ['performance_compare', 'comparativos', 'melhores caixas'],
  ['peak_hours', 'horarios de pico'],
  ['purchase_list', 'lista de compras', 'reposicao'],
  ['expiry', 'validade', 'vencidos por lote', 'produtos vencid'],
  ['returns', 'devolucoes', 'vasilhames'],
  ['products_sold_advanced', 'produtos vendidos'],
  ['fashion_grade_sales', 'tamanho e cor', 'grade de vendas'],
  ['fashion_collection_sales', 'colecoes', 'colecao'],
]

export type ReadPeriod = { preset: PeriodPreset; dateFrom: string; dateTo: string }

const preset =
  (name: Exclude<PeriodPreset, 'custom'>) =>
  (today: string): ReadPeriod => ({ preset: name, ...presetDays(name, today) })

const between =
  (first: (today: string) => string, last: (today: string) => string) =>
  (today: string): ReadPeriod => ({ preset: 'custom', dateFrom: first(today), dateTo: last(today) })

const monthOf = (day: string) => `${day.slice(0, 8)}01`
const lastMonthEnd = (today: string) => shiftDate(monthOf(today), -1)
const lastYear = (today: string) => String(Number(today.slice(0, 4)) - 1)
const beforeYesterday = (today: string) => shiftDate(today, -2)

const weekdays = ['segunda', 'terca', 'quarta', 'quinta', 'sexta', 'sabado', 'domingo']
/** The last one before today. */
const last = (weekday: number) => (today: string) => shiftDate(mondayOf(shiftDate(today, -1 - weekday)), weekday)

/** The days that a sentence names; the first that fits wins. */
export const periodWords: readonly (readonly [words: RegExp, days: (today: string) => ReadPeriod])[] = [
  [/anteontem/, between(beforeYesterday, beforeYesterday)],
  [/ontem/, preset('yesterday')],
  [
    /semana passada|ultima semana/,
    between(
      today => shiftDate(mondayOf(today), -7),
      today => shiftDate(mondayOf(today), -1),
    ),
  ],
  [/semana/, preset('week')],
  [/mes passado|ultimo mes/, between(today => monthOf(lastMonthEnd(today)), lastMonthEnd)],
  [/mensal|es[st]e mes|[dn]o mes/, preset('month')],
  [
    /ano passado|ultimo ano/,
    between(
      today => `${lastYear(today)}-01-01`,
      today => `${lastYear(today)}-12-31`,
    ),
  ],
  [/anual|es[st]e ano|[dn]o ano/, preset('year')],
  ...weekdays.map((name, at) => [new RegExp(`\\b${name}\\b`), between(last(at), last(at))] as const),
  [/\b(?:hoje|do dia)\b/, preset('today')],
]
