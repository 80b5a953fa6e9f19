import type { Fields } from '../../../common/fields'

export type StockFilter = '' | 'low' | 'expired' | 'expiring' | 'duplicates'
export type StatusFilter = 'active' | 'inactive' | 'all'

/** What the list was asked for. Each choice but a page leads to the first one. */
export type ListQuery = {
  page: number
  pageSize: number
  search: string
  category: string
  status: StatusFilter
  stock: StockFilter
  invoiceIds: readonly number[]
  importedFrom: string
  importedTo: string
}

export const firstQuery: ListQuery = {
  page: 1,
  pageSize: 20,
  search: '',
  category: '',
  status: 'active',
  stock: '',
  invoiceIds: [],
  importedFrom: '',
  importedTo: '',
}

const activeOf: Record<StatusFilter, 0 | 1 | ''> = { active: 1, inactive: 0, all: '' }

export const pageRequest = (query: ListQuery) => ({
  table: 'products',
  page: query.page,
  pageSize: query.pageSize,
  search: query.search,
  filters: {
    category: query.category,
    active: activeOf[query.status],
    inventory_status: query.stock,
    invoice_ids: query.invoiceIds,
    invoice_date_from: query.importedFrom,
    invoice_date_to: query.importedTo,
  } satisfies Fields,
})

/** The same products, all pages of them. */
export const selectionRequest = (query: ListQuery) => ({
  search: query.search,
  category: query.category,
  active: activeOf[query.status],
  inventoryStatus: query.stock,
  invoiceIds: query.invoiceIds,
  invoiceDateFrom: query.importedFrom,
  invoiceDateTo: query.importedTo,
})

export const filtersInvoices = ({ invoiceIds, importedFrom, importedTo }: ListQuery): boolean =>
  invoiceIds.length > 0 || importedFrom !== '' || importedTo !== ''

const stockNames: Record<Exclude<StockFilter, ''>, string> = {
  low: 'Estoque baixo',
  expired: 'Vencidos',
  expiring: 'A vencer',
  duplicates: 'Códigos repetidos',
}

/** What is set besides the category, each with what takes it away. */
export function activeFilters(query: ListQuery): { words: string; without: Partial<ListQuery> }[] {
  const filters: { words: string; without: Partial<ListQuery> }[] = []
  if (query.stock) filters.push({ words: stockNames[query.stock], without: { stock: '' } })
  if (query.status !== 'active' && query.stock !== 'duplicates')
    filters.push({
      words: query.status === 'all' ? 'Ativos e desativados' : 'Desativados',
      without: { status: 'active' },
    })
  if (filtersInvoices(query))
    filters.push({ words: 'Por nota', without: { invoiceIds: [], importedFrom: '', importedTo: '' } })
  return filters
}

/** One press on a counter filters by it, the next shows everything again. Only what is sold can be low or expire. */
export const toggledStock = (query: ListQuery, stock: StockFilter): Partial<ListQuery> =>
  query.stock === stock ? { stock: '' } : { stock, status: 'active' }

/** Whatever stands in the way of a repeated code is put aside. */
export const allConflicts: Partial<ListQuery> = {
  stock: 'duplicates',
  status: 'all',
  category: '',
  search: '',
  invoiceIds: [],
  importedFrom: '',
  importedTo: '',
}
