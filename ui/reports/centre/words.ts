import { currency } from '../../../common/money'
import { allAsMade, allSales } from '../../../common/reports/holds'
import { thisRegisterOnly } from '../../../common/reports/reach'
import type { StudioOverview } from '../../../common/reports/studio'
import { changeText } from '../../dashboard/words'
import { formatShortDate } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import type { ReportsTab } from '../store'
import type { Answer } from './part'

/** "de 31/10 a 30/11", "em 30/12": the days before, as many as were asked for. */
export function previousWords({
  period: { previousFrom: from, previousTo: to },
}: Pick<StudioOverview, 'period'>): string {
  return from === to ? `em ${formatShortDate(from)}` : `de ${formatShortDate(from)} a ${formatShortDate(to)}`
}

/** What was sold, against the days before. */
export function soldAnswer(of: StudioOverview): Answer {
  const { revenue, previousRevenue, revenueChangePercent, sales, averageTicket } = of.summary
  const more = revenue - previousRevenue
  return {
    amount: revenue,
    change: previousRevenue ? { words: changeText(revenueChangePercent), good: more >= 0 } : undefined,
    words: previousRevenue
      ? `${currency(Math.abs(more))} a ${more < 0 ? 'menos' : 'mais'} que ${previousWords(of)}`
      : `Sem vendas ${previousWords(of)} para comparar`,
    small: `${sales} venda(s) • ticket ${currency(averageTicket)} • ${allSales}`,
  }
}

/** Of the company the cloud adds up payments as they were made, so that they come to more than was sold in the end. */
export const paymentsHold = ({ cloudManaged }: Pick<StudioOverview, 'cloudManaged'>): string =>
  cloudManaged ? allAsMade : allSales

type Reach = Pick<StudioOverview, 'cloudManaged' | 'reportReach'>

/** The cloud adds up what all registers sold. What else they did, such as drawers and store credit, is missing here. */
export const isPartly = ({ cloudManaged, reportReach }: Reach): boolean =>
  cloudManaged && reportReach.own === thisRegisterOnly

const ownFigures: { [tab in ReportsTab]?: string } = {
  overview: 'fornecedores, sangrias e fiados',
  sales: 'balcão e mesas, melhor mês e melhor ano',
  products: 'unidades ao todo, categorias e comparativo de SKU',
  finance: 'despesas, desperdícios, entradas e saídas',
  cash: 'sangrias, suprimentos e conferências',
  fiscal: 'notas fiscais',
  credit: 'fiados e carnês',
}

/** What of a tab is this register's alone, though its question is about the whole shop. */
export const ownFiguresOf = (tab: ReportsTab, of: Reach): string =>
  isPartly(of) && ownFigures[tab] ? `Somente deste caixa: ${ownFigures[tab]}.` : ''

/** In many shops the goods that nobody is known to deliver are the largest group. */
export const bestSupplier = ({ topSuppliers }: Pick<StudioOverview, 'topSuppliers'>) =>
  topSuppliers.find(({ name }) => name !== 'Sem fornecedor')

/** The list of a busy month holds the latest movements alone, and so do the sums beside it. */
export const movementsListed = ({ movements, found }: StudioOverview['stockMovementSummary']): string =>
  movements < found
    ? `${formatQuantity3(movements)} mais recentes de ${formatQuantity3(found)} movimento(s)`
    : `${formatQuantity3(found)} movimento(s)`
