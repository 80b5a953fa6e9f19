import type {
  CustomerDebtFilter,
  CustomerQuery,
  CustomerSort,
  CustomerSummary,
  PurchaseSegment,
} from '../../../main/customers/list/types'
import type { Sort } from '../../shell/kit/lists/Table'

export type StatusFilter = 'all' | 'active' | 'inactive'

/** What the list was asked for. Each choice but a page leads to the first one. */
export type ListQuery = {
  search: string
  status: StatusFilter
  debt: CustomerDebtFilter
  segment: PurchaseSegment
  /** Of the segment "custom", as typed; empty for no end. */
  minDays: string
  maxDays: string
  sort: CustomerSort
  page: number
  pageSize: number
}

export const everybody = {
  status: 'all',
  debt: 'all',
  segment: 'all',
  minDays: '',
  maxDays: '',
} satisfies Partial<ListQuery>

export const firstQuery: ListQuery = { ...everybody, search: '', sort: 'recent', page: 1, pageSize: 20 }

const filterOf = (query: ListQuery) =>
  ({
    search: query.search,
    includeInactive: true,
    statusFilter: query.status,
    debtFilter: query.debt,
    purchaseSegment: query.segment,
    minDays: query.minDays,
    maxDays: query.maxDays,
  }) satisfies CustomerQuery

export const pageRequest = (query: ListQuery, requestId = '') => ({
  ...filterOf(query),
  sort: query.sort,
  page: query.page,
  pageSize: query.pageSize,
  requestId,
})

/** The same customers, all pages of them. */
export const idsRequest = (query: ListQuery) => ({ ...filterOf(query), idsOnly: true })

/** Whether other customers are meant, and not only another page or order of the same. */
export const asksForOthers = (change: Partial<ListQuery>): boolean =>
  Object.keys(change).some(field => field === 'search' || field in everybody)

export const statusChoices: readonly [StatusFilter, string][] = [
  ['all', 'Ativos e inativos'],
  ['active', 'Somente ativos'],
  ['inactive', 'Somente inativos'],
]

type Choice = readonly [CustomerDebtFilter, string]
export const debtChoices: readonly (Choice | { group: string; choices: readonly Choice[] })[] = [
  ['all', 'Todas as situações financeiras'],
  {
    group: 'Carnê',
    choices: [
      ['booklet', 'Somente com carnê'],
      ['booklet_due_soon', 'Carnê vence em até 7 dias'],
      ['booklet_overdue', 'Carnê atrasado'],
    ],
  },
  {
    group: 'Fiado / convênio',
    choices: [
      ['fiado', 'Somente com fiado'],
      ['fiado_due_soon', 'Fiado vence em até 7 dias'],
      ['fiado_overdue', 'Fiado atrasado'],
    ],
  },
  ['with_debt', 'Com dívida'],
  ['overdue', 'Dívida atrasada'],
  ['no_debt', 'Sem dívida'],
  ['credit', 'Com crédito disponível'],
  {
    group: 'Vasilhames',
    choices: [
      ['returnables', 'Com devolução pendente'],
      ['returnables_overdue', 'Prazo de devolução vencido'],
    ],
  },
]

export const sortChoices: readonly [CustomerSort, string][] = [
  ['recent', 'Mais recentes'],
  ['oldest_purchase', 'Há mais tempo sem comprar'],
  ['name_asc', 'Nome A–Z'],
  ['spent_desc', 'Maior total comprado'],
  ['purchases_desc', 'Mais compras'],
  ['debt_desc', 'Maior saldo devedor'],
  ['overdue_desc', 'Maior valor atrasado'],
]

export const segmentChoices: readonly [PurchaseSegment, string][] = [
  ['all', 'Todas as compras'],
  ['30', '30+ dias'],
  ['60', '60+ dias'],
  ['90', '90+ dias'],
  ['due', 'Alerta de recompra'],
  ['never', 'Nunca comprou'],
  ['custom', 'Escolher dias'],
]

/** Whom the shop asks for money or for its containers, with how many of them the filter holds. */
export const collectionChoices: readonly [CustomerDebtFilter, string, keyof CustomerSummary][] = [
  ['booklet', 'Somente carnê', 'booklet_customers'],
  ['booklet_due_soon', 'Carnê • próximos 7 dias', 'booklet_due_soon_customers'],
  ['booklet_overdue', 'Carnê atrasado', 'booklet_overdue_customers'],
  ['fiado', 'Somente fiado', 'fiado_customers'],
  ['returnables', 'Com vasilhames', 'returnable_customers'],
  ['returnables_overdue', 'Devolução atrasada', 'returnable_overdue_customers'],
]

const named = <Code>(choices: readonly (readonly [Code, string])[], code: Code) =>
  choices.find(([known]) => known === code)?.[1] ?? String(code)

const debts = debtChoices.flatMap(choice => ('group' in choice ? choice.choices : [choice]))

/** Each filter that is set, in words, with what takes it away. */
export function activeFilters({ status, debt, segment, minDays, maxDays }: ListQuery) {
  const filters: { words: string; without: Partial<ListQuery> }[] = []
  if (debt !== 'all') filters.push({ words: named(debts, debt), without: { debt: 'all' } })
  if (segment === 'custom' ? minDays || maxDays : segment !== 'all')
    filters.push({
      words: segment === 'custom' ? daysText(minDays, maxDays) : named(segmentChoices, segment),
      without: { segment: 'all', minDays: '', maxDays: '' },
    })
  if (status !== 'all') filters.push({ words: named(statusChoices, status), without: { status: 'all' } })
  return filters
}

const daysText = (from: string, to: string) =>
  !to ? `${from}+ dias` : from ? `${from} a ${to} dias` : `Até ${to} dias`

const columnSorts = { name: ['name_asc'], purchase: ['recent', 'oldest_purchase'], debt: ['debt_desc'] } as const
const descending: readonly CustomerSort[] = ['recent', 'debt_desc']

/** Where an order shows in the head of the table, if one of its columns says it. */
export function columnOf(sort: CustomerSort): Sort | undefined {
  const column = Object.entries(columnSorts).find(([, sorts]) => (sorts as readonly string[]).includes(sort))
  return column && { key: column[0], descending: descending.includes(sort) }
}

/** The order that a press on the head of a column means: the other one, where it has two. */
export function sortOfColumn(key: string, now: CustomerSort): CustomerSort {
  const sorts: readonly CustomerSort[] = columnSorts[key as keyof typeof columnSorts]
  return sorts.find(sort => sort !== now) ?? sorts[0]!
}
