/*
 * Turns the period's figures into short pieces of advice, each with a tone and a place to go.
 * businessInsights runs a fixed list of rules over one overview; a rule looks at its own figures
 * and answers with an insight, or with undefined when it has nothing to say. The order of that
 * list is the order of the result, since nothing sorts by tone. The rules share no state, so one
 * can be changed without touching the others.
 */
import { currency } from '../../../common/money'
import type { StudioOverview } from '../../../common/reports/studio'
import { changeText } from '../../dashboard/words'
import { numberText } from '../../shell/kit/fields/number-text'
import { formatShortDate } from '../../shell/words/dates'
import type { ReportsTab } from '../store'

export type Insight = {
  module: string
  tone: 'critical' | 'warning' | 'positive' | 'info'
  title: string
  text: string
  action: string
  /** A screen, or a part of this one. */
  to: { route: string } | { tab: ReportsTab }
}

/**
 * There are eleven rules, so the cut matters only when all of them speak: then vendors, the last,
 * is dropped.
 */
const mostInsights = 10

/** What the period's figures say to whoever runs the shop, the gravest kinds first. */
export function businessInsights(of: StudioOverview | null): Insight[] {
  // Without an overview the list is empty, so the caller needs no check of its own.
  if (!of) return []
  return [sold, ticket, margin, spent, debts, notes, drawers, slower, concentrated, goal, vendors]
    .map(rule => rule(of))
    .filter(insight => insight !== undefined)
    .slice(0, mostInsights)
}

type Rule = (of: StudioOverview) => Insight | undefined

/**
 * Rounds to one decimal before formatting: 12.34 becomes 123.4, then 123, then 12.3.
 */
const one = (value: number) => numberText(Math.round(value * 10) / 10, 1)
/**
 * The words bring their own "(s)", so nothing is inflected here; the count gets Brazilian
 * separators, 1234 becoming 1.234.
 */
const plural = (count: number, words: string) => `${count.toLocaleString('pt-BR')} ${words}`

/**
 * The one rule that answers in every case, falling or not. The peak is the first of peakHours;
 * with none it is undefined, and the general words take its place.
 */
const sold: Rule = ({ summary: { revenueChangePercent: change }, peakHours: [peak], period }) =>
  change < 0
    ? {
        module: 'Vendas',
        tone: 'critical',
        title: 'Faturamento abaixo do período anterior',
        text: `${changeText(change)}. Concentre oferta no horário ${peak?.hour ?? 'de maior movimento'} e reative clientes que não compraram no período.`,
        action: 'Abrir vendas',
        to: { route: '/vendas' },
      }
    : {
        module: 'Vendas',
        tone: 'positive',
        title: 'Ritmo de vendas em crescimento',
        text: `${changeText(change)} contra ${period.previousFrom ? formatShortDate(period.previousFrom, true) : 'o período anterior'}. Preserve equipe e estoque no pico de ${peak?.hour ?? 'vendas'}.`,
        action: 'Ver evolução',
        to: { tab: 'sales' },
      }

/**
 * Speaks only of a fall. Up to two leading products are joined as "A + B"; without products the
 * join yields nothing and the general words step in.
 */
const ticket: Rule = ({ summary: { averageTicketChangePercent: change }, topProducts }) =>
  change < 0
    ? {
        module: 'Vendas',
        tone: 'warning',
        title: 'Ticket médio pode melhorar',
        text: `${changeText(change)}. Crie kits com ${
          topProducts
            .slice(0, 2)
            .map(({ name }) => name)
            .join(' + ') || 'itens complementares'
        } e ofereça adicionais no caixa.`,
        action: 'Analisar ticket',
        to: { tab: 'sales' },
      }
    : undefined

/**
 * A margin of exactly 15 passes. Without revenue the rule is silent, as there are no sales for a
 * margin to describe.
 */
const margin: Rule = ({ summary: { marginPercent, revenue } }) =>
  marginPercent < 15 && revenue > 0
    ? {
        module: 'Financeiro',
        tone: 'critical',
        title: 'Margem real exige atenção',
        text: `A margem ficou em ${one(marginPercent)}%. Revise preço, custo, taxas e descontos antes de ampliar volume.`,
        action: 'Ver composição',
        to: { tab: 'finance' },
      }
    : undefined

const spent: Rule = ({ summary: { operatingExpenses, waste, revenue } }) => {
  const sum = operatingExpenses + waste
  // Up to 18% of revenue is let pass: with 10,000 of revenue, 1,500 says nothing and 2,000 is
  // reported as 20%. Revenue may still be 0 below, hence the check before the division.
  if (sum <= 0 || sum <= revenue * 0.18) return undefined
  return {
    module: 'Financeiro',
    tone: 'warning',
    title: 'Despesas e perdas estão pressionando o resultado',
    text: `${currency(sum)} consumiram ${revenue ? one((sum / revenue) * 100) : '0'}% do faturamento. Abra os lançamentos para cortar os maiores grupos.`,
    action: 'Gerenciar custos',
    to: { route: '/custos' },
  }
}

/**
 * The overdue amount decides whether this speaks. The number in the title is that of the alerts,
 * or creditOverdueCount when there are no alerts.
 */
const debts: Rule = ({ summary: { creditOverdue, creditOverdueCount }, creditAlerts }) =>
  creditOverdue > 0
    ? {
        module: 'Fiados',
        tone: 'critical',
        title: plural(creditAlerts.length || creditOverdueCount, 'cliente(s) pedem cobrança'),
        text: `${currency(creditOverdue)} vencidos. Priorize os maiores saldos e os atrasos mais antigos listados na central.`,
        action: 'Abrir cobranças',
        to: { route: '/fiados' },
      }
    : undefined

/**
 * A single rejected document makes it critical; pending ones alone are a warning.
 */
const notes: Rule = ({ fiscal: { rejected, pending } }) =>
  rejected + pending > 0
    ? {
        module: 'Fiscal',
        tone: rejected > 0 ? 'critical' : 'warning',
        title: 'Documentos fiscais aguardam tratamento',
        text: `${rejected} rejeitado(s) e ${pending} pendente(s). Corrija antes de acumular a fila fiscal.`,
        action: 'Abrir fiscal',
        to: { route: '/fiscal' },
      }
    : undefined

const drawers: Rule = ({ sessionBalances }) => {
  // A cent is a difference, what is left of a computation isn't.
  const differing = sessionBalances.filter(({ difference }) => Math.abs(difference) >= 0.01)
  if (!differing.length) return undefined
  // Absolute values keep a surplus from hiding a shortage: 10 over and 10 missing give 20, not 0.
  const sum = differing.reduce((sum, { difference }) => sum + Math.abs(difference), 0)
  return {
    module: 'Caixa',
    tone: 'warning',
    title: plural(differing.length, 'fechamento(s) com diferença'),
    text: `A soma absoluta das diferenças é ${currency(sum)}. Confira operador, sangrias e suprimentos.`,
    action: 'Conferir caixas',
    to: { route: '/caixa' },
  }
}

const slower: Rule = ({ skuComparison }) => {
  // What sold nothing before has no pace to lose and is left out. The limit itself counts: from
  // 200 to 170 is −15%, so that row is in.
  const falling = skuComparison.filter(row => row.previous_revenue > 0 && row.revenue_change_percent <= -15)
  if (!falling.length) return undefined
  return {
    module: 'Produtos',
    tone: 'warning',
    title: plural(falling.length, 'SKU(s) perderam ritmo'),
    text: 'A queda é de pelo menos 15% contra o período anterior. Confira preço, exposição, estoque e substitutos.',
    action: 'Comparar SKUs',
    to: { tab: 'products' },
  }
}

const concentrated: Rule = ({ topProducts: [top], summary: { revenue } }) => {
  // Without a product or revenue the share is 0, which avoids the division and ends the rule at
  // the next check. A product with 4,500 of 10,000 has 45 and is reported, as is one with exactly
  // 40.
  const share = top && revenue ? (top.revenue / revenue) * 100 : 0
  if (share < 40) return undefined
  return {
    module: 'Produtos',
    tone: 'info',
    title: 'Faturamento concentrado em um produto',
    text: `${top?.name || 'O produto líder'} representa ${one(share)}% das vendas. Evite ruptura e desenvolva uma segunda linha forte.`,
    action: 'Ver ranking',
    to: { tab: 'products' },
  }
}

const goal: Rule = ({ goals: { store } }) => {
  const monthly = store.find(({ key }) => key === 'monthly')
  // Nothing is said without a monthly goal, with a target of 0 or less, or once it is reached.
  // Otherwise progress under 60% is a warning, and from 60% on just information.
  if (!monthly || monthly.target <= 0 || monthly.reached) return undefined
  return {
    module: 'Metas',
    tone: monthly.progressPercent < 60 ? 'warning' : 'info',
    title: `${one(monthly.progressPercent)}% da meta mensal concluída`,
    text: `Faltam ${currency(monthly.remaining)}. Use os produtos líderes, o melhor horário e o ticket médio desta central para montar a ação comercial da semana.`,
    action: 'Abrir metas',
    to: { tab: 'goals' },
  }
}

const vendors: Rule = ({ goals: { vendorsEnabled, vendors } }) => {
  // With the vendors' goals switched off the list is empty and the rule ends at the next check.
  // Whoever has no goal amount isn't counted as below it.
  const below = vendorsEnabled ? vendors.filter(vendor => vendor.goal_amount > 0 && !vendor.goal_reached) : []
  if (!below.length) return undefined
  // Needs the check above: Math.min without arguments gives Infinity.
  const lowest = Math.min(...below.map(vendor => vendor.goal_progress_percent))
  return {
    module: 'Vendedores',
    tone: 'info',
    title: plural(below.length, 'vendedor(es) ainda abaixo da meta'),
    text: `Acompanhe percentual concluído, comissão e bônus individualmente. O menor progresso atual é ${one(lowest)}%.`,
    action: 'Ver desempenho',
    to: { tab: 'goals' },
  }
}
