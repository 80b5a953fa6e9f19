/*
 * Describes what the hub screen offers, from figures that were fetched elsewhere. One part is a
 * fixed table of destinations, where the last entry of each row is a function that turns the
 * current HubFigures into a badge. The other derives an ordered list of priorities from the same
 * figures. Nothing here fetches or keeps state, so both can be worked out again whenever new
 * figures come. A missing day is expected in both and counts as zero where a number is needed.
 */
import { currency } from '../../../common/money'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { dueIn } from '../links'
import type { HubFigures } from './use-hub'

/**
 * A plain string is a badge without emphasis. The object form carries a notice type, which may be
 * undefined, so a calm badge and an alarming one have the same shape.
 */
type Badge = string | { words: string; type: NoticeType | undefined }
type Area = [route: string, title: string, text: string, badge: (of: HubFigures) => Badge]

const money = (amount: number | undefined, words: string) => `${currency(amount)} ${words}`
/**
 * The words stay whatever the condition says; only the type depends on it. With 0 alerts the badge
 * reads "0 alerta(s)" and has no type, with 3 it reads "3 alerta(s)" as a warning.
 */
const marked = (words: string, is: boolean, type: NoticeType): Badge => ({ words, type: is ? type : undefined })

/** Where a shop is run from, each with what waits there. */
export const areas: readonly Area[] = [
  ['/devolucoes', 'Devoluções', 'Retorno ao estoque, perdas, quarentena e histórico.', () => 'Conferir retornos'],
  ['/custos', 'Despesas e desperdícios', 'Custos, produtos perdidos e destino das sangrias.', () => 'Ver lançamentos'],
  ['/consumos', 'Consumo interno', 'Produtos consumidos, responsáveis e relatórios por período.', () => 'Ver consumo'],
  [
    '/vendas',
    'Vendas e fiscal',
    'Histórico, pagamentos, notas, cancelamentos e devoluções.',
    ({ day }) => `${day?.saleCount ?? 0} hoje`,
  ],
  [
    '/produtos',
    'Produtos e estoque',
    'Cadastro, preço, estoque, combos, importação e movimentações.',
    ({ day }) => {
      const alerts = day?.lowStockAlerts.length ?? 0
      return marked(`${alerts} alerta(s)`, alerts > 0, 'warning')
    },
  ],
  [
    '/clientes',
    'Clientes',
    'Cadastro, compras, fiados, carnês, comprovantes e WhatsApp.',
    ({ customers }) => `${customers} cadastro(s)`,
  ],
  [
    '/fiados',
    'Fiados e carnês',
    'Parcelas, juros, cobranças, recebimentos e quitação.',
    ({ day }) => {
      const credit = day?.management.analytics.credit
      // The amount shown and the alarm come from different fields: 300 open with 0 overdue is
      // shown without a type, while 300 open with 50 overdue shows the same amount as an error.
      return marked(money(credit?.open, 'aberto'), !!credit?.overdue, 'error')
    },
  ],
  [
    '/orcamentos',
    'Orçamentos',
    'Propostas, status, negociação e conversão em venda.',
    ({ openQuotes }) => `${openQuotes} aberto(s)`,
  ],
  [
    '/caixa',
    'Caixas e turnos',
    'Aberturas, fechamentos, suprimentos, sangrias e conferência.',
    ({ day }) => `${day?.management.openCashCount ?? 0} aberto(s)`,
  ],
  [
    '/financeiro',
    'Financeiro',
    'Contas a pagar, receber, despesas, desperdícios e fluxo.',
    ({ day }) => money(day?.payableMonth, 'a pagar'),
  ],
  [
    '/relatorios',
    'Relatórios',
    'Resultado, lucro, custos, operadores, estoque e auditoria.',
    ({ day }) => money(day?.profit, 'lucro'),
  ],
  ['/configuracoes', 'Configurações', 'Empresa, caixas, atalhos, estoque, fiscal e integrações.', () => 'Fiscal ativo'],
]

type Priority = { to: string; title: string; text: string; figure: string; urgent: boolean }

/** What to look at first, whether or not anything waits. */
export function prioritiesOf({ day, openQuotes }: HubFigures): Priority[] {
  // Only day is guarded on the way to credit, so a day that is present must bring its management
  // part. If day or credit is missing, both numbers become 0 and the entry stays in the list, not
  // urgent.
  const { overdue = 0, overdueCount = 0 } = day?.management.analytics.credit ?? {}
  const alerts = day?.lowStockAlerts.length ?? 0
  const payable = day?.payableMonth ?? 0
  return [
    {
      to: '/fiados?status=overdue',
      title: 'Fiados vencidos',
      text: `${overdueCount} parcela(s)`,
      figure: moneyText(overdue),
      urgent: overdue > 0,
    },
    {
      to: '/reposicao',
      title: 'Reposição de estoque',
      text: 'Itens abaixo do mínimo',
      figure: String(alerts),
      urgent: alerts > 0,
    },
    {
      to: '/orcamentos?status=pending_payment',
      title: 'Orçamentos em aberto',
      text: 'Negociar ou receber',
      figure: String(openQuotes),
      urgent: openQuotes > 0,
    },
    {
      to: day ? dueIn('payable', day.selectedDate) : '/financeiro',
      title: 'Contas a pagar no mês',
      text: 'Compromissos financeiros',
      figure: moneyText(payable),
      urgent: payable > 0,
    },
  ]
}
