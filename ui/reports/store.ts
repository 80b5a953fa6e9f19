import { create } from 'zustand'
import type { Fields } from '../../common/fields'
import type { CostRepairPlan } from '../../common/reports/cost-repair'
import type { ReportRequest } from '../../common/reports/request'
import type { ReportResult } from '../../common/reports/result'
import type { StudioCashOption, StudioOverview } from '../../common/reports/studio'
import type { ReportRequestPlan } from './request/plan'

/** "all" is what counts until a period is named: every debt that is open, and today for any other question. */
export type PeriodPreset =
  'all' | 'today' | 'yesterday' | 'week' | 'last7' | 'last10' | 'last20' | 'month' | 'last30' | 'year' | 'custom'

export type ReportsTab =
  'overview' | 'sales' | 'goals' | 'products' | 'finance' | 'cash' | 'fiscal' | 'credit' | 'library'

/** What a written question or a link asks for. */
export type ReportQuestion = ReportRequest & {
  type: string
  dateFrom: string
  dateTo: string
  /** How its period was named; without it the days are what was asked for. */
  preset?: PeriodPreset
  search?: string
  groupBy?: string
  /** It came by a link of the assistant: it opens its result at once. */
  assistant469?: true
}

export type OpenReport = { type: string; title: string }

export type OperatorOption = Fields & {
  id: number | string
  name: string
  value?: string
  cloud?: boolean
  workShift?: string | null
}

/** What a report about products is put together from. */
export type ProductSelection = {
  search: string
  categories: string[]
  subcategories: string[]
  collections: string[]
  genders: string[]
  sizes: string[]
  colors: string[]
  hourFrom: string
  hourTo: string
  groupBy: string
  productIds: number[]
  supplierIds: number[]
  /** The first is 1. */
  page: number
  pageSize: number
  sortBy: 'name_asc' | 'name_desc' | 'stock_desc' | 'stock_asc' | 'attention'
  stockStatus: 'all' | 'available' | 'low' | 'zero' | 'negative'
  unit: string
}

export const emptySelection: ProductSelection = {
  search: '',
  categories: [],
  subcategories: [],
  collections: [],
  genders: [],
  sizes: [],
  colors: [],
  hourFrom: '',
  hourTo: '',
  groupBy: 'product',
  productIds: [],
  supplierIds: [],
  page: 1,
  pageSize: 20,
  sortBy: 'name_asc',
  stockStatus: 'all',
  unit: '',
}

/** How the open report looks: another report begins with the first of these. */
export type ReportView = {
  search: string
  /** The keys of the columns, in their order; none before there is a result. */
  columns: string[]
  columnsOpen: boolean
  summaryOpen: boolean
  /** "", or a column's key with ":asc" or ":desc". */
  sort: string
  page: number
  pageSize: number
}

export const firstView: ReportView = {
  search: '',
  columns: [],
  columnsOpen: false,
  summaryOpen: false,
  sort: '',
  page: 1,
  pageSize: 20,
}

export type ReportsState = {
  /** The shop's today, once it is known. */
  today: string
  timezone: string
  preset: PeriodPreset
  dateFrom: string
  dateTo: string
  /** Nothing chosen is everything. */
  operatorNames: string[]
  workShifts: string[]
  cashDevices: string[]
  operatorOptions: OperatorOption[]
  cashOptions: StudioCashOption[]
  includeExpenses: boolean
  includeWaste: boolean

  /** With the mark by which the next answer may be "unchanged". */
  overview: (StudioOverview & { mark?: string }) | null
  overviewLoading: boolean
  overviewAt: Date | null
  tab: ReportsTab
  /** The list of all reports. */
  librarySearch: string
  libraryCategory: string

  /** What somebody writes, and what was understood of it. Period and filters are those of the whole screen. */
  sentence: string
  plan: ReportRequestPlan | null
  /** Why nothing was understood. */
  planError: string
  /** The last question that was asked: reports that answer one need it. */
  question: ReportQuestion | null
  /** A question that is still to be opened. */
  pendingQuestion: ReportQuestion | null

  open: OpenReport | null
  result: ReportResult | null
  /** The first answer is on its way. */
  running: boolean
  /** Another answer is on its way, and the last one stays on the screen. */
  refreshing: boolean
  error: string
  generatedAt: string
  view: ReportView
  selection: ProductSelection
  /** The channel of the export that is running. Nothing closes meanwhile. */
  exporting: string

  generalMode: 'combined' | 'cashflow' | 'cash' | 'operator'
  generalGroups: string[]
  costPlan: CostRepairPlan | null
}

const fresh = (): ReportsState => ({
  today: '',
  timezone: '',
  preset: 'all',
  dateFrom: '',
  dateTo: '',
  operatorNames: [],
  workShifts: [],
  cashDevices: [],
  operatorOptions: [],
  cashOptions: [],
  includeExpenses: true,
  includeWaste: true,
  overview: null,
  overviewLoading: false,
  overviewAt: null,
  tab: 'library',
  librarySearch: '',
  libraryCategory: 'Todos',
  sentence: '',
  plan: null,
  planError: '',
  question: null,
  pendingQuestion: null,
  open: null,
  result: null,
  running: false,
  refreshing: false,
  error: '',
  generatedAt: '',
  view: firstView,
  selection: emptySelection,
  exporting: '',
  generalMode: 'combined',
  generalGroups: ['sales', 'profit', 'cash', 'credit', 'products', 'suppliers'],
  costPlan: null,
})

/** The one state of the reports screen: read it with `useReports(state => …)`, or with `reports()` where no screen is. */
export const useReports = create<ReportsState>(fresh)
export const reports = useReports.getState
export const setReports = useReports.setState

export const setView = (view: Partial<ReportView>): void => setReports(now => ({ view: { ...now.view, ...view } }))
export const setSelection = (selection: Partial<ProductSelection>): void =>
  setReports(now => ({ selection: { ...now.selection, ...selection } }))

const turns = { overview: 0, report: 0, products: 0 }

/**
 * The latest question wins. Whoever asks takes a turn, and uses the answer only while `isLatest()`; taking one without
 * asking drops what is on its way.
 */
export function takeTurn(of: keyof typeof turns): () => boolean {
  const turn = ++turns[of]
  return () => turn === turns[of]
}

/** The screen is left: nothing of it is kept, and no answer arrives any more. */
export function leaveReports(): void {
  takeTurn('overview')
  takeTurn('report')
  takeTurn('products')
  setReports(fresh(), true)
}
