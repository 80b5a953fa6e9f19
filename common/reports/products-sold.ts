import type { ReportFilters, ReportPeriod } from './request'

export const productGroupings = [
  'product',
  'date',
  'hour',
  'category',
  'subcategory',
  'supplier',
  'collection',
  'gender',
  'size',
  'color',
] as const
export type ProductGrouping = (typeof productGroupings)[number]

/** What "reports:products-sold" is asked. Every field may be missing or nonsense; an empty list leaves nothing out. */
export type ProductsSoldRequest = ReportPeriod &
  ReportFilters & {
    hourFrom?: string
    hourTo?: string
    operatorId?: number
    workShift?: string
    cashDevice?: string
    productIds?: readonly number[]
    supplierIds?: readonly number[]
    categories?: readonly string[]
    subcategories?: readonly string[]
    collections?: readonly string[]
    genders?: readonly string[]
    sizes?: readonly string[]
    colors?: readonly string[]
    /** A part of the category's name. */
    category?: string
    search?: string
    groupBy?: ProductGrouping | (string & {})
    page?: number
    pageSize?: number
    /** Every row in one page, for a file. */
    exportAll?: boolean
    requestId?: string
  }

/** What was sold of one product, on one day, of one category ... */
export type ProductsSoldRow = {
  group_key: string
  /** 0 where the row is no product. */
  product_id: number
  product_name: string
  category: string
  subcategory: string
  supplier_id: number
  supplier_name: string
  sales_count: number
  product_count: number
  latest_sale_id: number
  latest_sale_number: string
  latest_sale_date: string
  quantity: number
  avg_unit_price: number
  avg_cost: number
  revenue: number
  cost: number
  gross_profit: number
  margin_percent: number
}

export type ProductsSoldPage = {
  ok: true
  groupBy: ProductGrouping
  page: number
  pageSize: number
  pages: number
  /** How many rows there are on all pages, and which of them these are. */
  total: number
  from: number
  to: number
  requestId: string
  /** Of all pages. */
  totals: Pick<
    ProductsSoldRow,
    'quantity' | 'revenue' | 'cost' | 'gross_profit' | 'sales_count' | 'avg_unit_price' | 'avg_cost' | 'margin_percent'
  >
  rows: ProductsSoldRow[]
  /** Of all pages, those that brought most. */
  greatest: Pick<ProductsSoldRow, 'group_key' | 'product_id' | 'product_name' | 'revenue'>[]
  /** How far they reach, in words. */
  dataScopeLabel: string
}

export type ReportCategory = {
  id: number | string
  name: string
  parent_id: number | null
  parent_name: string
  /** How many products are in it. */
  products: number
  /** Products name it, and nobody has registered it. */
  legacy?: 1
}
